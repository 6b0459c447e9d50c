import { INERT } from '#/core/device/outOfReach'
import { findLastFocused, forgetLastFocused } from '#/ui/navigation/findLastFocused'
import { focusHeading } from '#/ui/navigation/focusHeading'

interface Arrival {
  isBack: boolean
  isStart: boolean
}

/**
 * Focuses the page's heading. If there is none, focuses the first button, so that screen readers say at least something. Returns whether
 * there was a heading.
 */
function focusPageStart(page: Element): boolean {
  if (focusHeading(page)) return true
  page.querySelector('button')?.focus({ preventScroll: true })
  return false
}

/**
 * Sets the focus on a page that has come to the front: on its heading, so that screen readers announce the page, or, if the user returns to
 * it, on the element that had the focus before. Nothing changes if the user is already using something there or has just pressed a tab, or
 * when the app starts. Returns false if the heading is still missing.
 */
function restorePageFocus(page: Element, { isBack, isStart }: Arrival): boolean {
  const now = document.activeElement
  const frame = page.closest('[data-tabs]') ?? page
  // The focus is already on this page, or in a sheet above it.
  if (now && !now.closest(INERT) && (frame.contains(now) || now.closest('[role=dialog]'))) return true
  // A sheet that was left open on the page gets the focus first. A sheet below another one is hidden from screen readers, and skipped.
  const sheet = [...page.querySelectorAll<HTMLElement>('[role=dialog]')].find((dialog) => !dialog.closest('[inert], [aria-hidden]'))
  if (!isBack) forgetLastFocused()
  const before = sheet ?? findLastFocused(page)
  before?.focus({ preventScroll: true })
  return before || isStart ? true : focusPageStart(page)
}

/**
 * Content that replaces placeholders removes the focused element, and may contain the page's first heading. In both cases the page is
 * announced again, until the user moves the focus. Returns a function that ends this.
 */
function followContent(page: Element, isTold: boolean): () => void {
  let at = document.activeElement
  const changes = new MutationObserver(() => {
    const now = document.activeElement
    if (now !== at && now !== document.body) return changes.disconnect()
    if (at?.isConnected && (isTold || !page.querySelector('h1'))) return
    isTold = focusPageStart(page)
    at = document.activeElement
  })
  changes.observe(page, { childList: true, subtree: true })
  return () => changes.disconnect()
}

/** Moves the focus to a page, and to its content when that arrives. Returns a function that ends this. */
export function arriveAt(page: Element, how: Arrival): () => void {
  const isTold = restorePageFocus(page, how)
  return how.isStart ? () => {} : followContent(page, isTold)
}
