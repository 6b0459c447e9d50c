import { findLeft } from './findLeft'

const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]'

/** The dialogs that hold the focus, and what Escape does there; keys and screen readers belong to the last one. */
const open: { dialog: HTMLElement; onEscape: () => void }[] = []
/** Where somebody was last in each: one that made way for another, and returns, has them there again. */
const wasAt = new WeakMap<HTMLElement, Element>()
/** What lies behind it, and was to be heard before. */
let silenced: Element[] = []

/** Leaves screen readers the last dialog, and what speaks up over everything (`data-heard`). */
function silenceOthers(): void {
  for (const element of silenced) element.removeAttribute('aria-hidden')
  silenced = []
  const last = open.at(-1)?.dialog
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
  for (const { onEscape } of open.toReversed()) onEscape()
}

const writable = (element: Element) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement || (element as HTMLElement).isContentEditable

/**
 * Keeps the focus in a dialog, and the page behind it from screen readers, until the returned function is called. Then it goes back to `before`, unless one writes
 * there: the keyboard would come up again.
 */
export function trapFocus(dialog: HTMLElement, before: Element | null, onEscape: () => void): () => void {
  const entry = { dialog, onEscape }
  open.push(entry)
  for (const stop of [wasAt.get(dialog), dialog])
    if (stop instanceof HTMLElement && !writable(stop) && !dialog.contains(document.activeElement)) stop.focus({ preventScroll: true })
  silenceOthers()

  function press(event: KeyboardEvent): void {
    if (open.at(-1) !== entry) return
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
    open.splice(open.indexOf(entry), 1)
    silenceOthers()
    // The page may have been drawn anew meanwhile, or without what was pressed.
    const to = before?.isConnected && before !== document.body ? before : findLeft()
    if (to instanceof HTMLElement && !writable(to)) to.focus({ preventScroll: true })
  }
}
