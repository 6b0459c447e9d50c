import { OUT_OF_REACH } from '#/core/device/outOfReach'
import { findLeft, forgetLeft } from '#/ui/kit/findLeft'
import { focusHeading } from '#/ui/kit/focusHeading'

export interface Arrival {
  isBack: boolean
  isStart: boolean
}

/** Without a heading, the first button says at least something. Tells whether there was one. */
function tellPage(page: Element): boolean {
  if (focusHeading(page)) return true
  page.querySelector('button')?.focus({ preventScroll: true })
  return false
}

/**
 * A page has come to the front. The focus goes to its heading, and a screen reader tells where one is; whoever comes back is where they
 * were. Who is already at something there, or has just pressed a tab, isn't interrupted, and nobody is asked at the start. False: the
 * heading has still to come.
 */
function arrive(page: Element, { isBack, isStart }: Arrival): boolean {
  const now = document.activeElement
  const frame = page.closest('[data-tabs]') ?? page
  // What rests on the page before may have had it.
  if (now && !now.closest(OUT_OF_REACH) && (frame.contains(now) || now.closest('[role=dialog]'))) return true
  // A sheet that returned with the page came before anything there could take the focus. What lies under another one is silent.
  const sheet = [...page.querySelectorAll<HTMLElement>('[role=dialog]')].find((one) => !one.closest('[inert], [aria-hidden]'))
  if (!isBack) forgetLeft()
  const before = sheet ?? findLeft(page)
  before?.focus({ preventScroll: true })
  return before || isStart ? true : tellPage(page)
}

/**
 * Content that takes the place of its placeholders takes the focus away with them, and may bring the page's first heading: the page is told
 * again then, until somebody goes elsewhere. Gives what ends it.
 */
function followContent(page: Element, isTold: boolean): () => void {
  let at = document.activeElement
  const changes = new MutationObserver(() => {
    const now = document.activeElement
    if (now !== at && now !== document.body) return changes.disconnect()
    if (at?.isConnected && (isTold || !page.querySelector('h1'))) return
    isTold = tellPage(page)
    at = document.activeElement
  })
  changes.observe(page, { childList: true, subtree: true })
  return () => changes.disconnect()
}

/** Leads the focus to a page, and to its content when that has come. Gives what ends it. */
export function arriveAt(page: Element, how: Arrival): () => void {
  const isTold = arrive(page, how)
  return how.isStart ? () => {} : followContent(page, isTold)
}
