import {
  Dices,
  HeartHandshake,
  type LucideIcon,
  MapPin,
  MessageCircleQuestion,
  Radar,
  ShieldBan,
  ShieldCheck,
  Sparkles,
} from 'lucide-react'
import type { TextKey } from '#/core/i18n/translate'
import type { SystemLine } from '#/messages/records'

type Look = [key: TextKey, icon: LucideIcon]

const MEETINGS: Record<NonNullable<SystemLine['where']>, Look> = {
  around: ['chat.sys.metAround', MapPin],
  radar: ['chat.sys.metRadar', Radar],
  quiz: ['chat.sys.metQuiz', MessageCircleQuestion],
  ludo: ['chat.sys.metLudo', Dices],
  explore: ['chat.sys.metExplore', Sparkles],
}
const EVENTS: Record<Exclude<SystemLine['event'], 'met'>, Look> = {
  connected: ['chat.sys.connected', HeartHandshake],
  blocked: ['chat.sys.blocked', ShieldBan],
  unblocked: ['chat.sys.unblocked', ShieldCheck],
}

const lookOf = ({ event, where = 'around' }: SystemLine): Look =>
  event === 'met' ? (MEETINGS[where] ?? MEETINGS.around) : (EVENTS[event] ?? EVENTS.unblocked)

/** The text and icon of a system line. */
export const systemLineKey = (line: SystemLine): TextKey => lookOf(line)[0]
export const systemLineIcon = (line: SystemLine): LucideIcon => lookOf(line)[1]
