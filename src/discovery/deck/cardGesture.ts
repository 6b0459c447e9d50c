import { haptic } from '#/core/device/haptics'

export type Decision = 'like' | 'pass' | 'gift'

/** In px. */
const LOCK = 10
const DECIDES = 108
const STAMP_FROM = 24
/** In px a second, and how fresh the last move must be, in ms. */
const FLICK = 560
const FLICK_WINDOW_MS = 80
const TILT = 11 / 260
const TAP_GUARD_MS = 50
/** How far the next card has risen when the top one is about to be decided. */
const RISE = 0.7
/** How dark the next card lies, as in the style sheet. */
const VEIL = 0.38

const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)'
const SETTLE = `transform 320ms ${EASE}, opacity 320ms ${EASE}`
const LEAVE = `transform 260ms ${EASE}, opacity 220ms ${EASE}`
/** Where a decided card goes. Right is always a like, whichever way the page is written. */
const AWAY: Record<Decision, string> = {
  like: 'translate(560px, 0) rotate(18deg)',
  pass: 'translate(-560px, 0) rotate(-18deg)',
  gift: 'translate(0, -560px) scale(0.9)',
}

/** A card is under the finger: what moves by itself around it waits. */
let dragging = false
export const isCardDragged = (): boolean => dragging

const share = (px: number) => Math.min(1, Math.max(0, (px - STAMP_FROM) / (DECIDES - STAMP_FROM)))

function stamp(card: HTMLElement, x: number, y: number): void {
  const shown: Record<Decision, number> = { like: share(x), pass: share(-x), gift: share(-y) }
  for (const mark of card.querySelectorAll<HTMLElement>('[data-stamp]')) mark.style.opacity = String(shown[mark.dataset.stamp as Decision])
}

const nextOf = (card: HTMLElement) => card.previousElementSibling as HTMLElement | null

/** The next card comes up as the top one leaves: 0 is its place in the pile, 1 the top. */
function raise(card: HTMLElement, by: number, transition: string): void {
  const next = nextOf(card)
  if (!next) return
  const rest = 1 - by
  next.style.transition = transition
  next.style.transform = by ? `translateY(${14 * rest}px) scale(${1 - 0.045 * rest}) rotate(${-2.5 * rest}deg)` : ''
  const veil = next.querySelector<HTMLElement>('.card-veil')
  if (veil) veil.style.opacity = by ? String(VEIL * rest) : ''
}

export function settleCard(card: HTMLElement): void {
  card.style.transition = SETTLE
  card.style.transform = ''
  stamp(card, 0, 0)
  raise(card, 0, SETTLE)
}

/** Throws a card off the pile. It takes no more touches. */
export function throwCard(card: HTMLElement, decision: Decision): void {
  card.dataset.gone = decision
  card.style.transition = LEAVE
  card.style.transform = AWAY[decision]
  card.style.opacity = '0'
  raise(card, 1, LEAVE)
}

let returning: Animation | undefined
/** A card that was taken back flies in from where it went. */
export function bringBack(card: HTMLElement, from: Decision): void {
  returning = card.animate([{ transform: AWAY[from], opacity: 0 }, { opacity: 1, offset: 0.5 }, { transform: 'none' }], {
    duration: 320,
    easing: EASE,
  })
}

/** Forgets what a finger or a throw has left on a card that has come to the top. */
export function restCard(card: HTMLElement): void {
  delete card.dataset.gone
  card.removeAttribute('style')
  card.querySelector('.card-veil')?.removeAttribute('style')
  stamp(card, 0, 0)
}

interface SwipeActions {
  /** False: it can't be decided now, and the card stays. */
  onDecide: (decision: Decision) => boolean
  /** Sideways, in px, at most once a frame. */
  onPan: (x: number) => void
}

interface Drag {
  pointer: number
  startX: number
  startY: number
  /** On the locked axis only. */
  x: number
  y: number
  rawX: number
  rawY: number
  at: number
  /** In px a second. */
  speedX: number
  speedY: number
  axis: 'x' | 'y' | null
  armed: Decision | null
}

const armedBy = ({ x, y }: Drag): Decision | null => (y < -DECIDES ? 'gift' : x > DECIDES ? 'like' : x < -DECIDES ? 'pass' : null)

function decisionOf(drag: Drag, now: number): Decision | null {
  const fresh = now - drag.at < FLICK_WINDOW_MS
  const speedX = fresh ? drag.speedX : 0
  const speedY = fresh ? drag.speedY : 0
  if (drag.axis === 'y') return drag.y < -DECIDES || speedY < -FLICK ? 'gift' : null
  if (drag.axis !== 'x' || (Math.abs(drag.x) <= DECIDES && Math.abs(speedX) <= FLICK)) return null
  // A quick turn at the end says more than the way that the card has come.
  if (Math.abs(speedX) > FLICK) return speedX > 0 ? 'like' : 'pass'
  return drag.x > 0 ? 'like' : 'pass'
}

/** Lets the top card follow a finger. It is painted directly: nothing renders until it is decided. */
export function followSwipe(card: HTMLElement, { onDecide, onPan }: SwipeActions): () => void {
  const listening = new AbortController()
  const listen = <Name extends 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel'>(
    name: Name,
    run: (event: PointerEvent) => void,
  ) => card.addEventListener(name, run, { passive: true, signal: listening.signal })
  let drag: Drag | null = null
  let frame = 0
  let guard: ReturnType<typeof setTimeout> | undefined

  function pan(x: number): void {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => onPan(x))
  }

  listen('pointerdown', ({ target, pointerId, button, clientX, clientY, timeStamp }) => {
    if (drag || button || card.dataset.gone || (target as Element).closest('[data-still]')) return
    dragging = true
    drag = {
      ...{ pointer: pointerId, startX: clientX, startY: clientY, at: timeStamp },
      ...{ x: 0, y: 0, rawX: 0, rawY: 0, speedX: 0, speedY: 0, axis: null, armed: null },
    }
    clearTimeout(guard)
    delete card.dataset.moved
    card.style.transition = 'none'
    returning?.cancel()
  })

  listen('pointermove', ({ pointerId, clientX, clientY, timeStamp }) => {
    if (drag?.pointer !== pointerId) return
    const dx = clientX - drag.startX
    const dy = clientY - drag.startY
    if (!drag.axis) {
      if (Math.abs(dx) < LOCK && Math.abs(dy) < LOCK) return
      drag.axis = Math.abs(dx) > Math.abs(dy) ? 'x' : 'y'
      // Only now: a captured tap would miss what it is meant for.
      card.setPointerCapture(pointerId)
      card.dataset.moved = ''
    }
    const ms = Math.max(1, timeStamp - drag.at)
    drag.speedX = ((dx - drag.rawX) / ms) * 1000
    drag.speedY = ((dy - drag.rawY) / ms) * 1000
    Object.assign(drag, { rawX: dx, rawY: dy, at: timeStamp, x: drag.axis === 'x' ? dx : 0, y: drag.axis === 'y' ? dy : 0 })

    card.style.transform = `translate(${drag.x}px, ${drag.y}px) rotate(${drag.x * TILT}deg)`
    stamp(card, drag.x, drag.y)
    raise(card, RISE * share(Math.max(Math.abs(drag.x), -drag.y)), 'none')
    const armed = armedBy(drag)
    if (armed !== drag.armed) haptic(armed ? 'detent' : 'light')
    drag.armed = armed
    if (drag.axis === 'x') pan(drag.x)
  })

  function release(event: PointerEvent): void {
    if (drag?.pointer !== event.pointerId) return
    // The system took the finger away: that decides nothing.
    const decision = event.type === 'pointercancel' ? null : decisionOf(drag, event.timeStamp)
    drag = null
    dragging = false
    guard = setTimeout(() => delete card.dataset.moved, TAP_GUARD_MS)
    // A gift is chosen first: until it is sent, the card stays.
    if (decision && onDecide(decision) && decision !== 'gift') throwCard(card, decision)
    else {
      settleCard(card)
      pan(0)
    }
  }
  listen('pointerup', release)
  listen('pointercancel', release)

  return () => {
    listening.abort()
    cancelAnimationFrame(frame)
    clearTimeout(guard)
    if (drag) dragging = false
  }
}
