import { onForeground } from '#/lib/foreground'

/** After the last finger has left the screen: whoever taps or swipes goes on. */
const SETTLES_MS = 1200

const TOUCHES = ['touchstart', 'touchmove', 'touchend', 'touchcancel', 'mousedown', 'mouseup', 'keydown'] as const
const NO_TEXT = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit']

const takesText = (element: Element | null) =>
  element instanceof HTMLInputElement
    ? !NO_TEXT.includes(element.type)
    : element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable)

/** Beyond the first rows of a list, in px. */
const READS_FROM = 120
const isScrolled = (element: Element) => element.scrollTop > READS_FROM

/** Whether the page in front was left where somebody reads on. */
export const isPageScrolled = (): boolean =>
  typeof document !== 'undefined' && [...document.querySelectorAll('[data-tab-scroller]')].some(isScrolled)

interface Person {
  onTouch: (touched: boolean) => void
  onWriting: (writing: boolean) => void
  /** Told of the page itself, and not of a list that lies in it. */
  onScroll: (scrolled: boolean) => void
  onAway: (away: boolean) => void
}

/** Tells whether somebody has a finger on the screen, writes, reads on, or has left the app in the background. */
export function watchPerson({ onTouch, onWriting, onScroll, onAway }: Person): void {
  if (typeof document === 'undefined') return

  let writing = false
  function look(): void {
    if (writing === takesText(document.activeElement)) return
    writing = !writing
    onWriting(writing)
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  function settle(): void {
    // A field that went with its page never said that it lost the focus.
    look()
    onTouch(false)
  }
  function touch(event: Event): void {
    const held = event instanceof MouseEvent ? event.buttons > 0 : 'touches' in event && (event as TouchEvent).touches.length > 0
    clearTimeout(timer)
    timer = held ? undefined : setTimeout(settle, SETTLES_MS)
    onTouch(true)
  }
  for (const name of TOUCHES) addEventListener(name, touch, { capture: true, passive: true })
  addEventListener('focusin', look)
  // The next field has the focus only after this one has lost it.
  addEventListener('focusout', () => setTimeout(look))

  function scroll({ target }: Event): void {
    if (target instanceof Element && target.clientHeight > innerHeight / 2 && target.closest('[data-page]:not([inert])'))
      onScroll(isScrolled(target))
  }
  addEventListener('scroll', scroll, { capture: true, passive: true })

  onForeground((isForeground) => onAway(!isForeground))
}
