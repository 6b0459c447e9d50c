import { Flame, Gamepad2, type LucideIcon, Rocket, Sparkles, Target, Trophy } from 'lucide-react'
import type { TextKey } from '#/ui/i18n/translate'
import type { Tone } from '#/ui/kit/tones'

interface ChallengeLook {
  icon: LucideIcon
  tone: Tone
  label: TextKey
}

const CHALLENGE_KINDS: Readonly<Record<string, ChallengeLook | undefined>> = {
  play: { icon: Gamepad2, tone: 'brand', label: 'challenges.kind.play' },
  win: { icon: Trophy, tone: 'diamond', label: 'challenges.kind.win' },
  perfect: { icon: Sparkles, tone: 'gold', label: 'challenges.kind.perfect' },
  streak: { icon: Flame, tone: 'gold', label: 'challenges.kind.streak' },
  comeback: { icon: Rocket, tone: 'gold', label: 'challenges.kind.comeback' },
}
const OTHER: ChallengeLook = { icon: Target, tone: 'brand', label: 'challenges.kind.play' }

/** How a step looks, by what it counts: `quiz.win` is a win. */
export const challengeKindOf = (metric: string): ChallengeLook => CHALLENGE_KINDS[metric.split('.')[1] ?? ''] ?? OTHER
