/*
 * The second tap of a double tap was meant for what the first one has touched. Where a sheet, a screen, a menu or anything else has come
 * under the finger meanwhile, that takes no tap in its first moment: it neither pays nor closes again. Nor does what the first one has
 * uncovered, by closing what lay over it. Where the same sign lies there again, such as "Back", the tap is meant. Nobody has to ask for it.
 * What is exchanged within a page or sheet says so by an attribute, whose value is another one when a tap means something else:
 * `data-fresh`, or `data-pays` where a tap costs something, and where even somebody who taps on because nothing happens is asked to look
 * first.
 *
 * Keys, and taps anywhere else, are never held up.
 */

/** Taps that are no farther apart are one, in ms and px. */
const DOUBLE_TAP_MS = 350
const REACH = 40

/** When something has come into the page, or has changed its attribute. */
const cameAt = new WeakMap<Node, number>()
let lastCameAt = 0

function note(records: MutationRecord[]): void {
  lastCameAt = performance.now()
  for (const { type, target, addedNodes } of records) {
    if (type === 'attributes') cameAt.set(target, lastCameAt)
    else for (const node of addedNodes) if (node instanceof Element) cameAt.set(node, lastCameAt)
  }
}

/** Is it a part of what has come since then, and lies over the page or is marked? Rows and signs that come within a page aren't meant. */
function isNewGround(target: Element, since: number, isQuick = true): boolean {
  if (lastCameAt <= since) return false
  let isGround = false
  for (let element: Element | null = target; element; element = element.parentElement) {
    isGround ||= element.hasAttribute('data-pays') || (isQuick && element.hasAttribute('data-fresh')) || isOver(element)
    if (isGround && (cameAt.get(element) ?? 0) > since) return true
  }
  return false
}

const isOver = (element: Element) => getComputedStyle(element).position === 'fixed'

/** What lies over the page, and has this in it. */
export function layerOf(target: Element): Element | null {
  let element: Element | null = target
  while (element && !isOver(element)) element = element.parentElement
  return element
}

/**
 * What a sign such as "Back" is called. Buttons with words aren't meant: "Delete" may be the question, and then the answer. Nor is what lies
 * around a sheet, and costs never.
 */
function signOf(target: Element): string | null {
  const control = target.closest('button, a')
  // It may be an arrow on one screen, and a cross on the one below.
  if (control?.hasAttribute('data-back')) return 'back'
  const isMute = !control || control.textContent || control.matches('[tabindex="-1"], [data-pays], [data-pays] *')
  return isMute ? null : control.ariaLabel
}

let last = { x: 0, y: 0, at: Number.POSITIVE_INFINITY, layer: null as Element | null, sign: null as string | null }
/** It was closed, or is on its way out and lets touches through. */
const hasLeft = ({ layer }: typeof last) => layer !== null && (!layer.isConnected || layer.closest('[inert]') !== null)

let byFinger = false
/** What the finger went down on. */
let pressed: Element | null = null
/** What the finger or the mouse does now belongs to the tap before. */
let isStray = false

/** `since`: how new something must be to take no tap. */
function press({ target, clientX: x, clientY: y, timeStamp: at }: MouseEvent, isAgain: boolean, since: number): void {
  const isQuick = last.at > since
  const sign = signOf(target as Element)
  const isMeant = !isAgain || (sign !== null && sign === last.sign)
  isStray = !isMeant && ((isQuick && hasLeft(last)) || isNewGround(target as Element, Math.max(last.at, since), isQuick))
  // A third tap belongs to the first one, too.
  if (!isStray) last = { x, y, at, layer: layerOf(target as Element), sign }
}

function hold(event: MouseEvent): void {
  if (event.type === 'pointerdown') {
    const { pointerType, isPrimary, clientX, clientY, timeStamp } = event as PointerEvent
    // What `nearTap` hands over has been heard already.
    if (!isPrimary || !event.isTrusted) return
    byFinger = pointerType === 'touch'
    pressed = event.target as Element
    isStray = false
    if (byFinger) press(event, Math.hypot(clientX - last.x, clientY - last.y) < REACH, timeStamp - DOUBLE_TAP_MS)
  }
  if (event.type === 'mousedown' && !isStray) {
    // What has come over that since would get its click. A page that was only drawn anew takes it.
    if (byFinger) isStray = pressed?.isConnected === true && isNewGround(event.target as Element, last.at)
    // The browser itself counts the clicks of a mouse.
    else press(event, event.detail > 1, 0)
  }
  if (event.type === 'click') pressed = null
  // A click without any is a key's, or the app's own.
  if (!isStray || (event.type === 'click' && event.detail === 0)) return
  event.stopPropagation()
  // It doesn't take the focus either.
  event.preventDefault()
}

if (typeof document !== 'undefined') {
  for (const type of ['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'click'] as const) addEventListener(type, hold, { capture: true })
  const watch = () =>
    new MutationObserver(note).observe(document.documentElement, {
      childList: true,
      subtree: true,
      attributeFilter: ['data-fresh', 'data-pays'],
    })
  // Before the first finger, nothing can have come under it.
  addEventListener('pointerdown', watch, { capture: true, once: true })
}
