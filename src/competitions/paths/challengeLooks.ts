import { Flame, Gamepad2, type LucideIcon, Rocket, Sparkles, Target, Trophy } from 'lucide-react'
import type { TextKey } from '#/core/i18n/translate'
import type { Tone } from '#/ui/kit/tones'

interface ChallengeLook {
  icon: LucideIcon
  /** Address of its picture; by default the game's. */
  toy?: string
  tone: Tone
  label: TextKey
}

const CHALLENGE_KINDS: Readonly<Record<string, ChallengeLook | undefined>> = {
  play: { icon: Gamepad2, tone: 'brand', label: 'challenges.kind.play' },
  win: { icon: Trophy, toy: '/toys/trophy.webp', tone: 'diamond', label: 'challenges.kind.win' },
  perfect: { icon: Sparkles, toy: '/toys/star.webp', tone: 'gold', label: 'challenges.kind.perfect' },
  streak: { icon: Flame, toy: '/toys/crown.webp', tone: 'gold', label: 'challenges.kind.streak' },
  comeback: { icon: Rocket, toy: '/gifts/rocket.webp', tone: 'gold', label: 'challenges.kind.comeback' },
}
const OTHER: ChallengeLook = { icon: Target, tone: 'brand', label: 'challenges.kind.play' }

/** Picture and colour of a step, by what it counts: `quiz.win` is a win. */
export const challengeKindOf = (metric: string): ChallengeLook => CHALLENGE_KINDS[metric.split('.')[1] ?? ''] ?? OTHER

const GAME_TOYS: readonly [game: string, toy: string][] = [
  ['ludo', '/toys/ludo.webp'],
  ['football', '/gifts/football.webp'],
  ['quiz', '/toys/quiz.webp'],
]
export const challengeToy = (metric: string): string | undefined =>
  challengeKindOf(metric).toy ?? GAME_TOYS.find(([game]) => metric.startsWith(game))?.[1]
