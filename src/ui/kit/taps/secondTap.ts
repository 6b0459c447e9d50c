/*
 * The second tap of a double tap is meant for the element that the first one touched. If a sheet, a screen, a menu or anything else has
 * appeared under the finger since then, it ignores taps for a moment, so that the tap neither pays nor closes anything. The same applies to
 * elements that the first tap has uncovered by closing what lay over them. If the same icon button is there again, such as "Back", the tap
 * counts. Components need no code for this. Only content that is replaced within a page or sheet needs an attribute, whose value changes
 * when a tap means something else: `data-fresh`, or `data-pays` if a tap costs something or reaches somebody. With `data-pays`, even a user
 * who keeps tapping because nothing happens must look first.
 *
 * The first tap may also be meant for something else: its finger was already on its way when the page moved, or when a sheet opened by
 * itself. Such a tap is ignored, too.
 *
 * Keys, and all other taps, are never delayed.
 */
import { INERT } from '#/core/device/outOfReach'
import { SECOND } from '#/lib/time'
import { hasOpenedByItself } from '#/ui/navigation/guardNavigation'
import './helperPress'
import { movedSince } from './layoutShifts'

/** Taps within this time and distance count as one, in ms and px. */
export const DOUBLE_TAP_MS = 350
const REACH = 40
/** What changes later than this after a tap has changed by itself. */
const PAUSE_MS = SECOND

const CONTROLS = 'a, button, input, textarea, [data-own-touch]'

/** When an element was added to the page, or its attribute was changed. */
const cameAt = new WeakMap<Node, number>()
let lastCameAt = 0
/** When a control was last removed from the page, or moved within it by React. */
let lastGoneAt = 0

function recordChanges(records: MutationRecord[]): void {
  lastCameAt = performance.now()
  for (const { type, target, addedNodes, removedNodes } of records) {
    if (type === 'attributes') cameAt.set(target, lastCameAt)
    for (const node of addedNodes) if (node instanceof Element) cameAt.set(node, lastCameAt)
    for (const node of removedNodes)
      if (node instanceof Element && (node.matches(CONTROLS) || node.querySelector(CONTROLS))) lastGoneAt = lastCameAt
  }
}

const isNew = (element: Element, since: number) => (cameAt.get(element) ?? 0) > since

/**
 * Whether the element belongs to something that has appeared since then, and that covers the page or is marked. Rows and icons added within
 * a page don't count.
 */
function isNewSurface(target: Element, since: number, isQuick = true): boolean {
  if (lastCameAt <= since) return false
  let isGround = false
  for (let element: Element | null = target; element; element = element.parentElement) {
    isGround ||= element.hasAttribute('data-pays') || (isQuick && element.hasAttribute('data-fresh')) || isFixed(element)
    if (isGround && isNew(element, since)) return true
  }
  return false
}

const isFixed = (element: Element) => getComputedStyle(element).position === 'fixed'

/** Whether the element, or the part of the page that it doesn't share with the other one, has appeared since then. */
function isNewBeside(other: Node, target: Element | null, since: number): boolean {
  for (let element = target; element && !element.contains(other); element = element.parentElement) if (isNew(element, since)) return true
  return false
}

/** The layer over the page that contains the element. */
export function layerOf(target: Element): Element | null {
  let element: Element | null = target
  while (element && !isFixed(element)) element = element.parentElement
  return element
}

/**
 * The name of an icon button such as "Back". Buttons with text don't count, because "Delete" may be the question and then the answer. Nor
 * do the backdrop of a sheet, anything that costs something, and a button that acts on something else after each tap: it has its own
 * `data-fresh`.
 */
function getIconName(target: Element): string | null {
  const control = target.closest('button, a')
  // It may be an arrow on one screen and a cross on the one below.
  if (control?.hasAttribute('data-back')) return 'back'
  const isMute = !control || control.textContent || control.matches('[tabindex="-1"], [data-fresh], [data-pays], [data-pays] *')
  return isMute ? null : control.ariaLabel
}

let last = { x: 0, y: 0, at: Number.POSITIVE_INFINITY, layer: null as Element | null, sign: null as string | null }
/** Whether the layer was closed, or is closing and lets touches through. */
const isLayerClosed = ({ layer }: typeof last) => layer !== null && (!layer.isConnected || layer.closest(INERT) !== null)

let byFinger = false
/** The element on which the touch started. */
let pressed: Element | null = null
/** The current touch or click belongs to the previous tap. */
let isStray = false

const controlOf = (element: Element | null) => element?.closest(CONTROLS) ?? null

const isWithin = ({ left, right, top, bottom }: DOMRectReadOnly, x: number, y: number) => x >= left && x < right && y >= top && y < bottom

/**
 * Whether the page has moved since then, so that the finger is over another control than before. If it was over none, the user can only mean
 * this one.
 */
function hasMovedAway({ target, clientX: x, clientY: y }: MouseEvent, since: number, isOwn: boolean): boolean {
  const element = target as Element
  const moved = movedSince(since, isOwn).filter(({ node }) => node.parentElement?.contains(element))
  const own = moved.find(({ node, isLastOfMany }) => {
    const isAfter = (node.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
    return node.contains(element) || (isLastOfMany && isAfter) || isNewBeside(node, element, since)
  })
  if (!own) return false
  const former = moved.find(({ from }) => isWithin(from, x, y)) ?? (own.isLastOfMany ? own : null)
  const there = former && document.elementFromPoint(x + former.right, y + former.down)
  if (!there) return lastGoneAt > since
  const control = controlOf(there)
  return control !== null && control !== controlOf(element)
}

/** Whether a sheet that has opened by itself, or something with another price or effect, now lies under the finger. */
function hasComeByItself(target: Element, at: number, since: number): boolean {
  if (at - last.at <= PAUSE_MS) return false
  const paid = target.closest('[data-pays]')
  return (paid !== null && isNew(paid, since)) || (hasOpenedByItself() && isNewSurface(target, since, false))
}

/** `since`: elements that have appeared after this time ignore the tap. */
function judgeTap(event: MouseEvent, isAgain: boolean, since: number): void {
  const { target, clientX: x, clientY: y, timeStamp: at } = event
  const isQuick = last.at > since
  const sign = getIconName(target as Element)
  const isMeant = !isAgain || (sign !== null && sign === last.sign)
  isStray = !isMeant && ((isQuick && isLayerClosed(last)) || isNewSurface(target as Element, Math.max(last.at, since), isQuick))
  if (byFinger)
    isStray ||= hasMovedAway(event, isAgain ? Math.max(last.at, since) : since, isAgain) || hasComeByItself(target as Element, at, since)
  // A third tap belongs to the first one too.
  if (!isStray) last = { x, y, at, layer: layerOf(target as Element), sign }
}

/**
 * A touch that has already acted, such as on a message, is followed by a click. It must reach neither what has appeared under the finger since
 * then, nor what was under a layer that the touch has closed. If the page was only rendered anew, the click counts.
 */
function isClickAstray(target: Element): boolean {
  if (isLayerClosed(last) && !last.layer?.contains(target)) return true
  if (!pressed?.isConnected) return false
  return isNewSurface(target, last.at) || isNewBeside(pressed, target.closest('button, a'), last.at)
}

function blockStrayEvents(event: MouseEvent): void {
  if (event.type === 'pointerdown') {
    const { pointerType, isPrimary, clientX, clientY, timeStamp } = event as PointerEvent
    // Touches redirected by `nearTap` have already been handled.
    if (!isPrimary || !event.isTrusted) return
    byFinger = pointerType === 'touch'
    pressed = event.target as Element
    isStray = false
    if (byFinger) judgeTap(event, Math.hypot(clientX - last.x, clientY - last.y) < REACH, timeStamp - DOUBLE_TAP_MS)
  } else if (byFinger && !isStray && event.detail > 0) isStray = isClickAstray(event.target as Element)
  // The browser itself counts the clicks of a mouse.
  if (!byFinger && event.type === 'mousedown') judgeTap(event, event.detail > 1, 0)
  if (event.type === 'click') pressed = null
  // A click with a count of 0 comes from a key or from the app itself.
  if (!isStray || (event.type === 'click' && event.detail === 0)) return
  event.stopPropagation()
  // The element doesn't get the focus either.
  event.preventDefault()
}

if (typeof document !== 'undefined') {
  for (const type of ['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'click'] as const)
    addEventListener(type, blockStrayEvents, { capture: true })
  const observeChanges = () =>
    new MutationObserver(recordChanges).observe(document.documentElement, {
      childList: true,
      subtree: true,
      attributeFilter: ['data-fresh', 'data-pays'],
    })
  // Before the first touch, nothing can have appeared under the finger.
  addEventListener('pointerdown', observeChanges, { capture: true, once: true })
}
