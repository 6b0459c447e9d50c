import { dayKey } from '#/core/net/dayKey'
import { MINUTE } from '#/lib/time'
import type { ChatMessage } from '#/messages/records'

/** The language of touches on a message, in ms. */
export const BUBBLE_GESTURE_MS = {
  /** A longer press is no tap. */
  tap: 500,
  /** A second tap within this time likes the message, so a single one waits as long. */
  doubleTap: 340,
  /** Held still for so long, the message opens its menu. */
  hold: 320,
} as const

/** What the list leaves out: deleted messages, and games that it doesn't know. */
export const isShown = ({ deleted, kind, game }: ChatMessage): boolean => !deleted && !(kind === 'game' && !game)

/** Of those that are shown, the first of each day. */
export function firstOfDays(messages: readonly ChatMessage[]): ChatMessage[] {
  const shown = messages.filter(isShown)
  return shown.filter(({ at }, k) => k === 0 || dayKey(shown[k - 1]!.at) !== dayKey(at))
}

const RUN_GAP_MS = 15 * MINUTE

/** Whether two messages that follow each other stand together, with one tail and one time. */
export const isSameRun = (one: Pick<ChatMessage, 'mine' | 'at'>, next: Pick<ChatMessage, 'mine' | 'at'>): boolean =>
  one.mine === next.mine && Math.abs(next.at - one.at) < RUN_GAP_MS && dayKey(one.at) === dayKey(next.at)

/** A swipe from this near to the edge where the way back is, in px, leaves the conversation beyond this share of the width. */
export const EDGE_SWIPE_START = 22
export const EDGE_SWIPE_COMMIT = 0.32

/** How far from the edge where the way back is: the left one, and the right one where one reads from there. */
export const fromBackEdge = (x: number): number => (document.documentElement.dir === 'rtl' ? innerWidth - x : x)
