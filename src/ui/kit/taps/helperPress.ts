/*
 * TalkBack, Voice Access and Switch Access press like a mouse, but without pressure: `pointerdown`, `mousedown`, `pointerup`, `mouseup` and a
 * `click` with a count of 1. Controls that follow the finger would take this for a touch. So they get only a click, with a count of 0 as from
 * a key.
 */

/** They get the focus from the press, and some of them open something. */
const FIELDS = 'input, select, textarea, label'

let isByHelper = false

function turnIntoClick(event: PointerEvent | MouseEvent): void {
  if (!event.isTrusted) return
  const { pointerType, pressure } = event as PointerEvent
  if (event.type === 'pointerdown') isByHelper = pointerType === 'mouse' && pressure === 0
  const target = event.target as Element
  if (!isByHelper || target.matches(FIELDS)) return
  event.stopPropagation()
  if (event.type !== 'click') return
  isByHelper = false
  event.preventDefault()
  // Not `click()`, which browsers ignore during such a press.
  target.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, composed: true }))
}

if (typeof document !== 'undefined')
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const)
    addEventListener(type, turnIntoClick, { capture: true })
