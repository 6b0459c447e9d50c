import { INERT } from '#/core/device/outOfReach'
import { onVisibilityChange } from '#/lib/foreground'

/** Pause after the last touch, because users often tap or swipe again. */
const SETTLES_MS = 1200

const TOUCHES = ['touchstart', 'touchmove', 'touchend', 'touchcancel', 'mousedown', 'mouseup', 'keydown'] as const
const NO_TEXT = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit']

const isTextField = (element: Element | null) =>
  element instanceof HTMLInputElement
    ? !NO_TEXT.includes(element.type)
    : element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable)

/** Scrolled beyond the first rows of a list, in px. */
const READS_FROM = 120
const isScrolled = (element: Element) => element.scrollTop > READS_FROM

/** Whether the visible page is scrolled, so that the user is reading. */
export const isPageScrolled = (): boolean =>
  typeof document !== 'undefined' && [...document.querySelectorAll('[data-tab-scroller]')].some(isScrolled)

interface Person {
  onTouch: (touched: boolean) => void
  onWriting: (writing: boolean) => void
  /** Called for the page itself, not for lists inside it. */
  onScroll: (scrolled: boolean) => void
  onAway: (away: boolean) => void
}

/** Reports whether the user is touching the screen, typing or reading, or has left the app. */
export function watchUser({ onTouch, onWriting, onScroll, onAway }: Person): void {
  if (typeof document === 'undefined') return

  let writing = false
  function checkWriting(): void {
    // While the emoji panel is open, the text field has no focus.
    const isWriting = isTextField(document.activeElement) || document.documentElement.hasAttribute('data-emoji')
    if (writing === isWriting) return
    writing = !writing
    onWriting(writing)
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  function endTouch(): void {
    // A field that was removed with its page fires no focus event.
    checkWriting()
    onTouch(false)
  }
  function handleTouch(event: Event): void {
    const isPressed = event instanceof MouseEvent ? event.buttons > 0 : 'touches' in event && (event as TouchEvent).touches.length > 0
    clearTimeout(timer)
    timer = isPressed ? undefined : setTimeout(endTouch, SETTLES_MS)
    onTouch(true)
  }
  for (const name of TOUCHES) addEventListener(name, handleTouch, { capture: true, passive: true })
  addEventListener('focusin', checkWriting)
  // The next field gets the focus only after this one has lost it.
  addEventListener('focusout', () => setTimeout(checkWriting))
  // The emoji panel opens and closes without a change of focus.
  addEventListener('kv:keyboard', checkWriting)

  function handleScroll({ target }: Event): void {
    if (target instanceof Element && target.clientHeight > innerHeight / 2 && target.closest('[data-page]') && !target.closest(INERT))
      onScroll(isScrolled(target))
  }
  addEventListener('scroll', handleScroll, { capture: true, passive: true })

  onVisibilityChange((isForeground) => onAway(!isForeground))
}
