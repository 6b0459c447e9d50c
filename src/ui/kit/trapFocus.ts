import { type RefObject, use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { InFront } from '#/core/device/inFront'
import { findLeft } from './findLeft'

const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]'

interface Trap {
  dialog: HTMLElement
  onEscape: () => void
  /** Its page is in front. */
  holds: boolean
}
/** All that are open. Keys and screen readers belong to the last one that holds. */
const open: Trap[] = []
const lastOne = () => open.findLast(({ holds }) => holds)
/** Where somebody was last in each: one that made way for another, and returns, has them there again. */
const wasAt = new WeakMap<HTMLElement, Element>()
/** What lies behind it, and was to be heard before. */
let silenced: Element[] = []

/** Leaves screen readers the last dialog, and what speaks up over everything (`data-heard`). */
function silenceOthers(): void {
  for (const element of silenced) element.removeAttribute('aria-hidden')
  silenced = []
  const last = lastOne()?.dialog
  if (!last) return
  const heard = [last.closest('[data-layer]') ?? last, ...document.querySelectorAll('[data-heard]')]
  function silence(parent: Element): void {
    for (const child of parent.children) {
      if (heard.includes(child) || child.hasAttribute('aria-hidden')) continue
      if (heard.some((element) => child.contains(element))) silence(child)
      else {
        child.setAttribute('aria-hidden', 'true')
        silenced.push(child)
      }
    }
  }
  silence(document.body)
}

/** For who is led to another page. One that asks or is busy may stay. */
export function closeDialogs(): void {
  for (const { holds, onEscape } of open.toReversed()) if (holds) onEscape()
}

const writable = (element: Element) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement || (element as HTMLElement).isContentEditable

/** Keeps the focus in the dialog, and the page behind it from screen readers. Gives what ends it. */
function hold(trap: Trap): () => void {
  const { dialog, onEscape } = trap
  trap.holds = true
  // One that returns with its page may have another over it.
  for (const stop of lastOne() === trap ? [wasAt.get(dialog), dialog] : [])
    if (stop instanceof HTMLElement && !writable(stop) && !dialog.contains(document.activeElement)) stop.focus({ preventScroll: true })
  silenceOthers()

  function press(event: KeyboardEvent): void {
    if (lastOne() !== trap) return
    if (event.key === 'Escape') {
      event.preventDefault()
      onEscape()
    }
    if (event.key !== 'Tab') return
    const stops = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
      (stop) => stop.tabIndex !== -1 && !stop.matches(':disabled') && stop.checkVisibility({ visibilityProperty: true }),
    )
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
    const here = document.activeElement
    if (!to || (here !== from && here !== dialog)) return
    if (here === dialog && !event.shiftKey) return
    event.preventDefault()
    to.focus()
  }

  const note = ({ target }: FocusEvent) => void wasAt.set(dialog, target as Element)
  dialog.addEventListener('focusin', note)
  document.addEventListener('keydown', press)
  return () => {
    document.removeEventListener('keydown', press)
    dialog.removeEventListener('focusin', note)
    trap.holds = false
    silenceOthers()
  }
}

/** What lies outside of its page doesn't go with it. */
function show(dialog: HTMLElement, isInFront: boolean): void {
  const layer = dialog.closest<HTMLElement>('[data-layer]') ?? dialog
  layer.inert = !isInFront
  layer.style.visibility = isInFront ? '' : 'hidden'
}

function end(trap: Trap, before: Element | null): void {
  open.splice(open.indexOf(trap), 1)
  // Whoever is at another page by now stays there.
  if (!trap.holds) return
  silenceOthers()
  // The page may have been drawn anew meanwhile, or without what was pressed.
  const to = before?.isConnected && before !== document.body ? before : findLeft()
  if (to instanceof HTMLElement && !writable(to)) to.focus({ preventScroll: true })
}

interface FocusTrap {
  isOpen?: boolean
  onEscape?: () => void
  /** Where the focus goes afterwards, if not to what has it now. `null`: to where somebody was on the page. */
  before?: Element | null
}

/**
 * Keeps the focus in a dialog, and the page behind it from screen readers, for as long as it is open and its page in front. Then it goes back,
 * unless one writes there: the keyboard would come up again.
 */
export function useFocusTrap(dialog: RefObject<HTMLElement | null>, { isOpen = true, onEscape, before }: FocusTrap = {}): void {
  const isInFront = use(InFront)
  const own = useRef<Trap>(null)
  const leave = useEffectEvent(() => onEscape?.())
  const focused = useEffectEvent(() => (before === undefined ? document.activeElement : before))
  useEffect(() => {
    if (!isOpen) return
    const trap = { dialog: dialog.current!, onEscape: () => leave(), holds: false }
    const from = focused()
    own.current = trap
    open.push(trap)
    return () => end(trap, from)
  }, [isOpen, dialog])
  // Apart from that: what returns with its page lies where it lay among the others.
  useEffect(() => (isOpen && isInFront ? hold(own.current!) : undefined), [isOpen, isInFront])
  // What closes behind another page, or as its own returns, isn't seen leaving.
  useLayoutEffect(() => {
    if (isOpen) show(dialog.current!, isInFront)
  }, [isOpen, isInFront, dialog])
}
