import { type RefObject, use, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { InFrontContext } from '#/core/device/inFront'
import { findLastFocused } from '#/ui/navigation/findLastFocused'

const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]'

interface Trap {
  dialog: HTMLElement
  onEscape: () => void
  /** Whether the dialog's page is in front. */
  holds: boolean
}
/** All open dialogs. Keys and screen readers belong to the last one whose page is in front. */
const open: Trap[] = []
const getActiveTrap = () => open.findLast(({ holds }) => holds)
/** The last focused element in each dialog. A dialog that made way for another one restores this focus when it returns. */
const lastFocusedIn = new WeakMap<HTMLElement, Element>()
/** The elements that are hidden from screen readers only while a dialog is open. */
let silenced: Element[] = []

/** Hides everything from screen readers except for the last dialog and announcements (`data-heard`). */
function hideOthersFromReaders(): void {
  for (const element of silenced) element.removeAttribute('aria-hidden')
  silenced = []
  const last = getActiveTrap()?.dialog
  if (!last) return
  const audible = [last.closest('[data-layer]') ?? last, ...document.querySelectorAll('[data-heard]')]
  function hideFromReaders(parent: Element): void {
    for (const child of parent.children) {
      if (audible.includes(child) || child.hasAttribute('aria-hidden')) continue
      if (audible.some((element) => child.contains(element))) hideFromReaders(child)
      else {
        child.setAttribute('aria-hidden', 'true')
        silenced.push(child)
      }
    }
  }
  hideFromReaders(document.body)
}

/** For taking the user to another page. A dialog with a question or a running operation may stay open. */
export function closeDialogs(): void {
  for (const { holds, onEscape } of open.toReversed()) if (holds) onEscape()
}

const isWritable = (element: Element) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement || (element as HTMLElement).isContentEditable

/** Gives the focus to the last focused element in the dialog, unless it is there already. */
function focusDialog(dialog: HTMLElement): void {
  for (const stop of [lastFocusedIn.get(dialog), dialog])
    if (stop instanceof HTMLElement && !isWritable(stop) && !dialog.contains(document.activeElement)) stop.focus({ preventScroll: true })
}

/** Keeps the focus in the dialog, and hides the page behind it from screen readers. Returns a function that stops this. */
function activateTrap(trap: Trap): () => void {
  const { dialog, onEscape } = trap
  trap.holds = true
  // A dialog that returns with its page may have another one over it.
  if (getActiveTrap() === trap) focusDialog(dialog)
  hideOthersFromReaders()

  function handleKey(event: KeyboardEvent): void {
    if (getActiveTrap() !== trap) return
    if (event.key === 'Escape') {
      event.preventDefault()
      onEscape()
    }
    if (event.key !== 'Tab') return
    const here = document.activeElement
    const stops = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
      // A button that was disabled by its press still has the focus.
      (stop) => stop === here || (stop.tabIndex !== -1 && !stop.matches(':disabled') && stop.checkVisibility({ visibilityProperty: true })),
    )
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
    if (!to || (here !== from && here !== dialog)) return
    if (here === dialog && !event.shiftKey) return
    event.preventDefault()
    to.focus()
  }

  const rememberFocus = ({ target }: FocusEvent) => void lastFocusedIn.set(dialog, target as Element)
  dialog.addEventListener('focusin', rememberFocus)
  document.addEventListener('keydown', handleKey)
  return () => {
    document.removeEventListener('keydown', handleKey)
    dialog.removeEventListener('focusin', rememberFocus)
    trap.holds = false
    hideOthersFromReaders()
  }
}

/** Hides the dialog together with its page, because it may be rendered outside of it. */
function showWithPage(dialog: HTMLElement, isInFront: boolean): void {
  const layer = dialog.closest<HTMLElement>('[data-layer]') ?? dialog
  layer.inert = !isInFront
  layer.style.visibility = isInFront ? '' : 'hidden'
}

function endTrap(trap: Trap, before: Element | null): void {
  open.splice(open.indexOf(trap), 1)
  // The user is already on another page and stays there.
  if (!trap.holds) return
  hideOthersFromReaders()
  const next = getActiveTrap()
  if (next) {
    focusDialog(next.dialog)
    return
  }
  // The page may have been rendered anew, or without the pressed button.
  const to = before?.isConnected && before !== document.body ? before : findLastFocused()
  if (to instanceof HTMLElement && !isWritable(to)) to.focus({ preventScroll: true })
}

interface FocusTrap {
  isOpen?: boolean
  onEscape?: () => void
  /**
   * Gets the focus when the dialog closes. By default, this is the currently focused element. `null`: the last focused element on the page.
   */
  before?: Element | null
}

/**
 * Keeps the focus in a dialog and hides the page behind it from screen readers, while the dialog is open and its page in front. Then it
 * restores the previous focus, unless it was in a text field, because the keyboard would open again. Why not focus-trap: it doesn't know
 * pages that keep their dialogs while another page is in front.
 */
export function useFocusTrap(dialog: RefObject<HTMLElement | null>, { isOpen = true, onEscape, before }: FocusTrap = {}): void {
  const isInFront = use(InFrontContext)
  const trapRef = useRef<Trap>(null)
  const handleEscape = useEffectEvent(() => onEscape?.())
  const getPreviousFocus = useEffectEvent(() => (before === undefined ? document.activeElement : before))
  useEffect(() => {
    if (!isOpen) return
    const trap = { dialog: dialog.current!, onEscape: () => handleEscape(), holds: false }
    const from = getPreviousFocus()
    trapRef.current = trap
    open.push(trap)
    return () => endTrap(trap, from)
  }, [isOpen, dialog])
  // A separate effect, so that a dialog that returns with its page keeps its place in the order of dialogs.
  useEffect(() => (isOpen && isInFront ? activateTrap(trapRef.current!) : undefined), [isOpen, isInFront])
  // A dialog that closes behind another page, or when its own page returns, shows no exit animation.
  useLayoutEffect(() => {
    if (isOpen) showWithPage(dialog.current!, isInFront)
  }, [isOpen, isInFront, dialog])
}
