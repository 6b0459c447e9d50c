import type { PointerEvent as ReactPointerEvent } from 'react'
import { haptic } from '#/core/device/haptics'
import { clamp } from '#/lib/clamp'
import type { ChatMessage } from '#/messages/records'
import { canWriteIn } from '#/messages/store/change/messageActions'
import { useMessages } from '#/messages/store/messagesStore'
import { threadById } from '#/messages/store/threads'
import { runningMatch } from './answerGame'
import { BUBBLE_GESTURE_MS, EDGE_SWIPE_START, fromBackEdge } from './gestures'
import { DOUBLE_TAP_REACTION } from './reactionCatalogue'
import type { ThreadTools } from './threadTools'

const MOVED_PX = 8
const SWIPE_FROM_PX = 6
const SWIPE_SHARE = 0.55
const MAX_SWIPE = 56
const REPLY_AT = 48

/** Single taps that wait for a possible second one, by row. */
const pending = new WeakMap<HTMLElement, { at: number; timer: ReturnType<typeof setTimeout> }>()
/** Returns whether a tap at this time is the second of a double tap. On a busy page, the timer of the first may be late. */
function cancelPendingTap(row: HTMLElement, now = 0): boolean {
  const tap = pending.get(row)
  clearTimeout(tap?.timer)
  pending.delete(row)
  return tap !== undefined && now - tap.at <= BUBBLE_GESTURE_MS.doubleTap
}

let isHolding = false
/** Keeps the list from scrolling while a finger slides from a held message to a reaction. */
export const preventListScroll = (event: TouchEvent): void => {
  if (isHolding && event.cancelable) event.preventDefault()
}

/** The reaction of the open menu under the finger, with some tolerance. */
function faceAt(x: number, y: number): HTMLElement | null {
  for (const face of document.querySelectorAll<HTMLElement>('[data-faces] [data-react]')) {
    const { left, right, top, bottom } = face.getBoundingClientRect()
    if (x >= left - 6 && x <= right + 6 && y >= top - 10 && y <= bottom + 10) return face
  }
  return null
}

interface Pressed {
  message: ChatMessage
  /** The message is the newest invitation or the answer to it. A tap accepts the invitation or opens its match. */
  openGame: boolean
  tools: ThreadTools
  onLove: () => void
}

/** Opens the menu next to the message. */
export function openMenu({ message, tools }: Pressed, bubble: HTMLElement): void {
  if (!message.deleted) tools.view.setState({ menu: { message, box: bubble.getBoundingClientRect() } })
}

/** Handles a single tap. */
export function tapBubble(pressed: Pressed, bubble: HTMLElement): void {
  const { message, openGame, tools } = pressed
  const { kind, game, mine, post, photo } = message
  if (kind === 'game') {
    const match = game && openGame && runningMatch(game, tools.person)
    if (match) tools.openMatch(match)
    else if (openGame && game?.state === 'invite' && !mine) tools.answerGame(message, 'accept')
  } else if (post && tools.social) tools.openPost(post)
  else if (photo?.src) tools.view.setState({ photo: { ...photo, from: (bubble.querySelector('img') ?? bubble).getBoundingClientRect() } })
  else openMenu(pressed, bubble)
}

/**
 * Handles the touch gestures on a message: a tap opens it, a double tap likes it, a long press opens the menu and may slide onto a
 * reaction, and a swipe to the left replies. CSS variables on the row do the movement.
 */
export function pressBubble(event: ReactPointerEvent<HTMLElement>, pressed: Pressed): void {
  const { message, tools, onLove } = pressed
  const { view, id: threadId } = tools
  const row = event.currentTarget
  const bubble = row.querySelector<HTMLElement>('[data-bubble]')
  if (event.button || !event.isPrimary || message.deleted) return
  // Keeps the keyboard open.
  if (document.documentElement.hasAttribute('data-kb') && document.activeElement?.closest('[data-composer]')) event.preventDefault()
  if (!bubble || fromBackEdge(event.clientX) <= EDGE_SWIPE_START) return

  const target = event.target as Element
  const claims = target.closest('[data-claims]')?.getAttribute('data-claims')
  const inside = bubble.contains(target)
  // Uses the event's time stamps, because a busy page receives events late.
  const [startX, startY, startedAt] = [event.clientX, event.clientY, event.timeStamp]
  let [moved, held, swipe] = [false, false, 0]
  let hot: HTMLElement | null = null

  if (inside && !claims) bubble.dataset.pressed = ''
  const hold = setTimeout(() => {
    if (!inside || moved) return
    held = isHolding = true
    cancelPendingTap(row)
    haptic('medium')
    openMenu(pressed, bubble)
  }, BUBBLE_GESTURE_MS.hold)

  const highlightReaction = (face: HTMLElement | null) => {
    if (face === hot) return
    hot?.removeAttribute('data-hot')
    face?.setAttribute('data-hot', '')
    if (face) haptic('select')
    hot = face
  }

  const slideBubble = (offset: number) => {
    if (offset >= REPLY_AT && swipe < REPLY_AT) haptic('select')
    swipe = offset
    row.style.setProperty('--swipe', `${-offset}px`)
    row.style.setProperty('--reply', String(Math.min(1, offset / REPLY_AT)))
  }

  const handlePointerMove = ({ pointerId, clientX, clientY }: PointerEvent) => {
    if (pointerId !== event.pointerId) return
    if (held) return highlightReaction(faceAt(clientX, clientY))
    const [dx, dy] = [clientX - startX, clientY - startY]
    if (Math.abs(dx) > MOVED_PX || Math.abs(dy) > MOVED_PX) {
      moved = true
      clearTimeout(hold)
      delete bubble.dataset.pressed
    }
    if (!swipe && Math.abs(dy) > Math.abs(dx) && moved) return endPress()
    if (claims === 'drag' || message.refused || !canWriteIn(threadById(threadId)) || (!swipe && dx > -SWIPE_FROM_PX)) return
    row.dataset.swiping = ''
    slideBubble(clamp(-dx * SWIPE_SHARE, 0, MAX_SWIPE))
  }

  const endPress = () => {
    clearTimeout(hold)
    isHolding = false
    hot?.removeAttribute('data-hot')
    delete bubble.dataset.pressed
    delete row.dataset.swiping
    row.style.removeProperty('--swipe')
    row.style.removeProperty('--reply')
    removeEventListener('pointermove', handlePointerMove)
    removeEventListener('pointerup', handlePointerUp)
    removeEventListener('pointercancel', handlePointerCancel)
  }
  const handlePointerCancel = ({ pointerId }: PointerEvent) => {
    if (pointerId === event.pointerId) endPress()
  }

  const handlePointerUp = ({ pointerId, timeStamp }: PointerEvent) => {
    if (pointerId !== event.pointerId) return
    endPress()
    if (hot) {
      haptic('medium')
      useMessages.getState().react(threadId, message.id, hot.dataset.react!)
      view.setState({ menu: null })
      return
    }
    if (swipe >= REPLY_AT) return view.getState().startReply(message)
    if (held || moved || !inside || timeStamp - startedAt >= BUBBLE_GESTURE_MS.tap) return
    if (view.getState().menu?.message.id === message.id) return view.setState({ menu: null })
    if (claims) return
    if (cancelPendingTap(row, timeStamp)) {
      if (message.kind === 'game' || message.state || threadById(threadId)?.blocked) return
      haptic('medium')
      if (!message.reactions?.some(({ mine, emoji }) => mine && emoji === DOUBLE_TAP_REACTION)) onLove()
      useMessages.getState().react(threadId, message.id, DOUBLE_TAP_REACTION)
      return view.setState({ menu: null })
    }
    haptic('select')
    const timer = setTimeout(() => {
      pending.delete(row)
      tapBubble(pressed, bubble)
    }, BUBBLE_GESTURE_MS.doubleTap)
    pending.set(row, { at: timeStamp, timer })
  }
  addEventListener('pointermove', handlePointerMove)
  addEventListener('pointerup', handlePointerUp)
  addEventListener('pointercancel', handlePointerCancel)
}
