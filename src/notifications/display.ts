import { Bell, Gamepad2, Gift, ImageIcon, type LucideIcon, ShieldCheck, UsersRound } from 'lucide-react'
import type { TextKey } from '#/core/i18n/translate'
import type { Tone } from '#/ui/kit/tones'
import type { ChannelId } from './channels'

export type FilterId = 'all' | 'people' | 'posts' | 'games' | 'rewards' | 'system'

/** The filters above the list. */
export const NOTIF_FILTERS: readonly { id: FilterId; label: TextKey; icon: LucideIcon }[] = [
  { id: 'all', label: 'notifications.filter.all', icon: Bell },
  { id: 'people', label: 'notifications.filter.people', icon: UsersRound },
  { id: 'posts', label: 'notifications.filter.posts', icon: ImageIcon },
  { id: 'games', label: 'notifications.filter.games', icon: Gamepad2 },
  { id: 'rewards', label: 'notifications.filter.rewards', icon: Gift },
  { id: 'system', label: 'notifications.filter.system', icon: ShieldCheck },
]

export const NOTIF_CHANNEL_FILTER: Record<ChannelId, FilterId> = {
  messages: 'people',
  matches: 'people',
  people: 'people',
  turns: 'games',
  content: 'posts',
  rewards: 'rewards',
  promos: 'rewards',
  billing: 'system',
  system: 'system',
}

/** The colour of diamonds looks too much like the brand colour, so such rows use the brand colour. */
export const rowTone = (tone: Tone): Tone => (tone === 'diamond' ? 'brand' : tone)

/** Formats minutes after midnight as a time: 30 becomes 00:30. `digits` writes the numbers. */
export const clockOfMinutes = (minutes: number, digits: (value: number) => string): string =>
  [Math.floor(minutes / 60), minutes % 60].map((part) => digits(part).padStart(2, digits(0))).join(':')
