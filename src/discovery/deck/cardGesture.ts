import { haptic } from '#/core/device/haptics'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { clamp } from '#/lib/clamp'
import { type PointerSample, speedFrom } from '#/lib/speedFrom'

export type Decision = 'like' | 'pass' | 'gift'

const LOCK_PX = 10
const DECISION_PX = 108
const STAMP_FROM_PX = 24
/** In px per second. A swipe at this speed decides, however short. */
const FLICK_SPEED = 560
/** The maximum age of the last move. */
const FLICK_WINDOW_MS = 80
const TAP_GUARD_MS = 50
/** A card moves along one axis, and follows this share of the movement across it. */
const CROSS_SHARE = 0.3
/** How far the next card has moved up when the swipe reaches the threshold, from 0 to 1. */
const RISE = 0.7
/** Opacity of the next card's shade. Must match the style sheet. */
const VEIL = 0.38

/** Degrees per px of horizontal movement. */
const TILT = 11 / 260
/** The card hangs from the pointer like a pendulum: it lags behind a fast movement, and swings out when the pointer rests. */
const SWING = { pull: 260, brake: 20, speed: 0.005, most: 16 }
/** A card that is held in its lower part tilts the other way, and a little less. */
const UPSIDE = { from: 0.15, lean: -0.8 }
/** Time constant in s for a card that is caught in motion to reach the pointer. */
const CATCHES_S = 0.07
/** Longest simulated step in s. After a slow frame, the movement continues from there instead of jumping ahead. */
const MAX_STEP_S = 1 / 30

const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)'
const SETTLES_MS = 360
/** Overshoots a little, like something heavy. */
const SETTLE = `transform ${SETTLES_MS}ms cubic-bezier(0.3, 1.3, 0.5, 1), opacity 200ms`
const RISES_MS = 260
const RISES = `transform ${RISES_MS}ms ${EASE}, opacity ${RISES_MS}ms ${EASE}`
const LEAVES_MS = 240
/** In px and degrees. Likes go to the right, whatever the text direction. */
const AWAY = { far: 560, turn: 18, drift: 160 }

const cardTransform = (x: number, y: number, turn: number) =>
  `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px) rotate(${turn.toFixed(2)}deg)`

/** The card that is being dragged. Automatic animations around it wait. */
let draggedCard: HTMLElement | null = null
export const isCardDragged = (): boolean => draggedCard !== null
/** Until this time, a card that was released or moves up may still be in motion. */
let movesUntil = 0

const decisionShare = (px: number) => clamp((px - STAMP_FROM_PX) / (DECISION_PX - STAMP_FROM_PX), 0, 1)

/** Shows the card's stamp, which gets clearer as the swipe gets longer. */
function drawStamps(card: HTMLElement, x: number, y: number): void {
  const shown: Record<Decision, number> = { like: decisionShare(x), pass: decisionShare(-x), gift: decisionShare(-y) }
  for (const mark of card.querySelectorAll<HTMLElement>('[data-stamp]')) {
    const much = shown[mark.dataset.stamp as Decision]
    mark.style.opacity = String(much)
    mark.style.scale = much ? String(0.7 + 0.3 * much) : ''
  }
}

/** Moves the next card up as the top one leaves. 0 is its place in the pile, 1 the top. */
function raiseNextCard(card: HTMLElement, by: number, transition: string): void {
  const next = card.parentElement?.querySelector<HTMLElement>('[data-depth="1"]')
  if (!next || next === draggedCard) return
  const rest = 1 - by
  next.style.transition = transition
  next.style.transform = by ? `translateY(${14 * rest}px) scale(${1 - 0.045 * rest}) rotate(${-2.5 * rest}deg)` : ''
  const veil = next.querySelector<HTMLElement>('.card-veil')
  if (!veil) return
  veil.style.transition = transition
  veil.style.opacity = by ? String(VEIL * rest) : ''
}

/** Moves the next card back down, because a special card was dealt before it. */
export const lowerCard = (top: HTMLElement): void => raiseNextCard(top, 0, RISES)

function settleCard(card: HTMLElement): void {
  movesUntil = performance.now() + SETTLES_MS
  card.style.transition = SETTLE
  card.style.transform = ''
  drawStamps(card, 0, 0)
  raiseNextCard(card, 0, RISES)
}

interface Throw {
  /** In px per second. */
  speedX: number
  speedY: number
  /** Offset across the direction of the throw, in px. */
  across: number
  /** Direction of the tilt: negative if the card was held in its lower part. */
  lean: number
}

/** For buttons: the card starts without speed. */
const PUSHED: Throw = { speedX: 0, speedY: 0, across: 0, lean: 1 }

function flightTransform(decision: Decision, { speedY, across, lean }: Throw): string {
  if (decision === 'gift') return cardTransform(0, -AWAY.far, 0)
  const side = decision === 'like' ? 1 : -1
  return cardTransform(side * AWAY.far, clamp(across + speedY * 0.12, -AWAY.drift, AWAY.drift), side * AWAY.turn * Math.sign(lean))
}

/** Throws a card off the pile at the speed of the swipe. After that, it ignores touches. */
export function throwCard(card: HTMLElement, decision: Decision, thrown = PUSHED): void {
  movesUntil = performance.now() + RISES_MS
  const speed = Math.abs(decision === 'gift' ? thrown.speedY : thrown.speedX)
  // The initial slope of the easing curve sets the initial speed.
  const start = clamp((speed * LEAVES_MS) / 1000 / (AWAY.far - DECISION_PX), 0.9, 3.4)
  card.dataset.gone = decision
  // Fades out late, so that it is opaque while it is visible.
  card.style.transition = `transform ${LEAVES_MS}ms cubic-bezier(0.25, ${(start * 0.25).toFixed(2)}, 0.6, 1), opacity 90ms linear 130ms`
  card.style.transform = flightTransform(decision, thrown)
  card.style.opacity = '0'
  const mark = card.querySelector<HTMLElement>(`[data-stamp=${decision}]`)
  if (mark) Object.assign(mark.style, { opacity: '1', scale: '' })
  raiseNextCard(card, 1, RISES)
}

let returning: Animation | undefined
/** Lets a card whose decision was undone fly back in. */
export function returnCard(card: HTMLElement, from: Decision): void {
  const away = prefersReducedMotion() ? 'none' : flightTransform(from, PUSHED)
  movesUntil = performance.now() + SETTLES_MS
  // The next card may have moved up meanwhile, so all cards return to their places.
  for (const other of card.parentElement!.querySelectorAll<HTMLElement>('.deck-card')) resetCard(other)
  returning = card.animate([{ transform: away, opacity: 0 }, { opacity: 1, offset: 0.4 }, { transform: 'none' }], {
    duration: SETTLES_MS,
    easing: EASE,
  })
}

/** Marks the decision that a release would make now. The buttons below the pile show it, too. */
function markArmedDecision(card: HTMLElement, decision: Decision | null): void {
  const pile = card.closest<HTMLElement>('.deck-cards')
  if (!pile) return
  if (decision) pile.dataset.armed = decision
  else delete pile.dataset.armed
}

/** Removes the styles of a swipe or throw from a card that is back in the pile. A card that is being dragged stays as it is. */
export function resetCard(card: HTMLElement): void {
  if (card === draggedCard) return
  delete card.dataset.gone
  markArmedDecision(card, null)
  for (const part of [card, ...card.querySelectorAll('.card-veil, [data-stamp]')]) part.removeAttribute('style')
}

interface SwipeActions {
  /** Returns false if the card stays. */
  onDecide: (decision: Decision) => boolean
  /** Horizontal offset in px, at most once per frame. */
  onPan: (x: number) => void
}

interface Drag {
  pointer: number
  startX: number
  startY: number
  /** Only along the locked axis. */
  x: number
  y: number
  rawX: number
  rawY: number
  /** The last pointer event. */
  last: PointerSample
  /** In px per second. */
  speedX: number
  speedY: number
  axis: 'x' | 'y' | null
  armed: Decision | null
}

const armedDecision = ({ x, y }: Drag): Decision | null =>
  y < -DECISION_PX ? 'gift' : x > DECISION_PX ? 'like' : x < -DECISION_PX ? 'pass' : null

function finalDecision({ axis, x, y, speedX, speedY }: Drag): Decision | null {
  if (axis === 'y') return y < -DECISION_PX || speedY < -FLICK_SPEED ? 'gift' : null
  if (axis !== 'x' || (Math.abs(x) <= DECISION_PX && Math.abs(speedX) <= FLICK_SPEED)) return null
  // A fast movement at the end counts more than the distance.
  if (Math.abs(speedX) > FLICK_SPEED) return speedX > 0 ? 'like' : 'pass'
  return x > 0 ? 'like' : 'pass'
}

/** Positions a dragged card in each frame. */
function createCardPhysics(card: HTMLElement, { startX, startY }: Drag) {
  const still = prefersReducedMotion()
  const box = card.getBoundingClientRect()
  /** The held point, relative to the card's middle. */
  const grip = { x: startX - box.x - box.width / 2, y: startY - box.y - box.height / 2 }
  const lean = grip.y < box.height * UPSIDE.from ? 1 : UPSIDE.lean
  /** The card's offset when it was caught in motion. */
  const rest = performance.now() < movesUntil ? new DOMMatrix(getComputedStyle(card).transform) : null
  const caught = { x: rest?.e ?? 0, y: rest?.f ?? 0 }
  let turn = rest ? (Math.atan2(rest.b, rest.a) * 180) / Math.PI : 0
  let turning = 0
  let last = { x: 0, at: 0 }

  return {
    lean,
    /** Draws the next frame. Returns false once the card is at rest. */
    draw({ axis, rawX, rawY }: Drag, now: number): boolean {
      const seconds = clamp((now - (last.at || now - 16)) / 1000, 0.001, MAX_STEP_S)
      const x = axis === 'x' ? rawX : rawX * CROSS_SHARE
      const y = axis === 'x' ? rawY * CROSS_SHARE : rawY
      const speed = (x - last.x) / seconds
      last = { x, at: now }
      const wanted = still ? 0 : clamp((x * TILT + speed * SWING.speed) * lean, -SWING.most, SWING.most)
      turning += (SWING.pull * (wanted - turn) - SWING.brake * turning) * seconds
      turn += turning * seconds
      const left = Math.exp(-seconds / CATCHES_S)
      caught.x *= left
      caught.y *= left
      // The card rotates around the held point, which stays under the pointer.
      const radians = (turn * Math.PI) / 180
      card.style.transform = cardTransform(x + caught.x + grip.y * radians, y + caught.y - grip.x * radians, turn)
      return Math.abs(speed) > 1 || Math.abs(turning) > 1 || Math.abs(wanted - turn) > 0.1 || Math.abs(caught.x) + Math.abs(caught.y) > 0.5
    },
  }
}

/** A fast user may grab the next card while the last one is still leaving. */
function canHold(card: HTMLElement): boolean {
  const top = card.parentElement?.querySelector<HTMLElement>('[data-depth="0"]')
  return top === card ? !card.dataset.gone : card.dataset.depth === '1' && !!top?.dataset.gone
}

/** Lets the user drag a card when it is on top. Changes the styles directly, so nothing renders until the decision. */
export function followSwipe(card: HTMLElement, { onDecide, onPan }: SwipeActions): () => void {
  const listening = new AbortController()
  const listen = <Name extends 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel'>(
    name: Name,
    run: (event: PointerEvent) => void,
  ) => card.addEventListener(name, run, { passive: true, signal: listening.signal })
  let drag: Drag | null = null
  let hung: ReturnType<typeof createCardPhysics> | undefined
  let frame = 0
  let guard: ReturnType<typeof setTimeout> | undefined

  function drawFrame(now: number): void {
    frame = 0
    if (!drag || !hung) return
    if (hung.draw(drag, now)) frame = requestAnimationFrame(drawFrame)
    drawStamps(card, drag.x, drag.y)
    raiseNextCard(card, RISE * decisionShare(Math.max(Math.abs(drag.x), -drag.y)), 'none')
    if (drag.axis === 'x') onPan(drag.x)
  }

  listen('pointerdown', ({ target, pointerId, button, clientX, clientY, timeStamp }) => {
    if (drag || button || !canHold(card) || (target as Element).closest('[data-still]')) return
    draggedCard = card
    drag = {
      pointer: pointerId,
      startX: clientX,
      startY: clientY,
      last: { clientX, clientY, timeStamp },
      x: 0,
      y: 0,
      rawX: 0,
      rawY: 0,
      speedX: 0,
      speedY: 0,
      axis: null,
      armed: null,
    }
    clearTimeout(guard)
    delete card.dataset.moved
  })

  listen('pointermove', (event) => {
    const { pointerId, clientX, clientY, timeStamp, buttons } = event
    if (drag?.pointer !== pointerId) return
    // The mouse button was released outside of the card.
    if (!buttons) return endSwipe(event)
    const dx = clientX - drag.startX
    const dy = clientY - drag.startY
    if (!drag.axis) {
      if (Math.abs(dx) < LOCK_PX && Math.abs(dy) < LOCK_PX) return
      drag.axis = Math.abs(dx) > Math.abs(dy) ? 'x' : 'y'
      // Not earlier, because a captured pointer would redirect taps from the buttons on the card.
      card.setPointerCapture(pointerId)
      card.dataset.moved = ''
      hung = createCardPhysics(card, drag)
      card.style.transition = 'none'
      returning?.cancel()
    }
    const from = speedFrom(event, drag.last)
    const ms = Math.max(1, timeStamp - from.timeStamp)
    drag.speedX = ((clientX - from.clientX) / ms) * 1000
    drag.speedY = ((clientY - from.clientY) / ms) * 1000
    Object.assign(drag, { rawX: dx, rawY: dy, last: event, x: drag.axis === 'x' ? dx : 0, y: drag.axis === 'y' ? dy : 0 })
    const armed = armedDecision(drag)
    if (armed !== drag.armed) {
      haptic(armed ? 'detent' : 'light')
      markArmedDecision(card, armed)
      drag.armed = armed
    }
    frame ||= requestAnimationFrame(drawFrame)
  })

  function endSwipe(event: PointerEvent): void {
    if (drag?.pointer !== event.pointerId) return
    // If the pointer has rested before the release, the card isn't thrown.
    if (event.timeStamp - drag.last.timeStamp >= FLICK_WINDOW_MS) Object.assign(drag, { speedX: 0, speedY: 0 })
    // Only a release decides. If the system cancels the touch, the card returns.
    const decision = event.type === 'pointerup' ? finalDecision(drag) : null
    const { speedX, speedY, rawY } = drag
    drag = null
    draggedCard = null
    cancelAnimationFrame(frame)
    frame = 0
    guard = setTimeout(() => delete card.dataset.moved, TAP_GUARD_MS)
    markArmedDecision(card, null)
    if (decision && onDecide(decision)) throwCard(card, decision, { speedX, speedY, across: rawY * CROSS_SHARE, lean: hung?.lean ?? 1 })
    else if (hung) {
      settleCard(card)
      onPan(0)
    }
    hung = undefined
  }
  listen('pointerup', endSwipe)
  listen('pointercancel', endSwipe)

  return () => {
    listening.abort()
    cancelAnimationFrame(frame)
    clearTimeout(guard)
    if (drag) draggedCard = null
  }
}
