import { type RefObject, useEffect, useRef } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { currentEntry } from '#/core/device/screenHistory'
import { findLeft, forgetLeft } from '#/ui/kit/findLeft'
import { focusHeading } from '#/ui/kit/focusHeading'

/**
 * A page has come to the front. The focus goes to its heading, and a screen reader tells where one is; whoever comes back is where they
 * were. Who is already at something there, or has just pressed a tab, isn't interrupted, and nobody is asked at the start.
 */
function arrive(page: Element, { isBack, isStart }: { isBack: boolean; isStart: boolean }): void {
  const now = document.activeElement
  const frame = page.closest('[data-tabs]') ?? page
  // What rests on the page before may have had it.
  if (now && !now.closest('[inert]') && (frame.contains(now) || now.closest('[role=dialog]'))) return
  // A sheet that returned with the page came before anything there could take the focus. What lies under another one is silent.
  const sheet = [...page.querySelectorAll<HTMLElement>('[role=dialog]')].find((one) => !one.closest('[inert], [aria-hidden]'))
  if (!isBack) forgetLeft()
  const before = sheet ?? findLeft(page)
  if (before) before.focus({ preventScroll: true })
  else if (!isStart && !focusHeading(page)) page.querySelector('button')?.focus({ preventScroll: true })
}

/** For every page, a screen's and a tab's alike, which is marked with `data-page`: leads the focus there when the page comes to the front. */
export function useArrival(page: RefObject<Element | null>, isInFront = true): void {
  const way = useNavigationType()
  const { key } = useLocation()
  const last = useRef<string>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: one arrives once, whatever goes on there
  useEffect(() => {
    if (!isInFront) return
    // What lay over it for a while may have been no page at all.
    const isBack = way === 'POP' || last.current === key
    arrive(page.current!, { isBack, isStart: last.current === null && currentEntry().layer === 0 })
    last.current = key
  }, [isInFront])
}
