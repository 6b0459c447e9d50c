import { dayKey } from '#/core/clock/dayKey'
import { MINUTE } from '#/lib/time'
import type { ChatMessage } from '#/messages/records'

/** Timing of the gestures on a message, in ms. */
export const BUBBLE_GESTURE_MS = {
  /** A longer press isn't a tap. */
  tap: 500,
  /** A second tap within this time likes the message. So a single tap takes effect only after it. */
  doubleTap: 340,
  /** A message held still for this long opens its menu. */
  hold: 320,
} as const

/** Whether the list shows a message. Deleted messages and games without data are left out. */
export const isShown = ({ deleted, kind, game }: ChatMessage): boolean => !deleted && !(kind === 'game' && !game)

/** The first visible message of each day. */
export function firstOfDays(messages: readonly ChatMessage[]): ChatMessage[] {
  const shown = messages.filter(isShown)
  return shown.filter(({ at }, k) => k === 0 || dayKey(shown[k - 1]!.at) !== dayKey(at))
}

const RUN_GAP_MS = 15 * MINUTE

/** Whether two consecutive messages belong to the same run, which has one tail and one time. */
export const isSameRun = (one: Pick<ChatMessage, 'mine' | 'at'>, next: Pick<ChatMessage, 'mine' | 'at'>): boolean =>
  one.mine === next.mine && Math.abs(next.at - one.at) < RUN_GAP_MS && dayKey(one.at) === dayKey(next.at)

/** A swipe that starts this near to the back edge, in px, leaves the conversation once it has covered this share of the width. */
export const EDGE_SWIPE_START = 22
export const EDGE_SWIPE_COMMIT = 0.32

/** Distance from the back edge: the left one, or the right one in right-to-left languages. */
export const fromBackEdge = (x: number): number => (document.documentElement.dir === 'rtl' ? innerWidth - x : x)
