import { use, useEffect, useEffectEvent, useState } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { InFrontContext } from '#/core/device/inFront'

/**
 * For the `key` of a page's content: if the user is taken to a page that is already open, its content starts anew with the new address.
 * When the user goes back to it, it doesn't.
 */
export function useVisit(): string {
  const { key } = useLocation()
  const way = useNavigationType()
  const [shownKey, setVisit] = useState(key)
  if (way === 'PUSH' && key !== shownKey) setVisit(key)
  return shownKey
}

/**
 * For a search or a selection on a tab's page, which stays mounted: calls `end` when the user opens the page again. When the user goes back
 * to it, it stays as it was.
 */
export function useEndOnVisit(active: boolean, end: () => unknown): void {
  const way = useNavigationType()
  const [was, setWas] = useState(active)
  if (was === active) return
  setWas(active)
  if (active && way !== 'POP') end()
}

/** For a message on a tab's page that is outdated when the user returns, such as "Sent": calls `end` when another page covers it. */
export function useEndOnLeave(end: () => unknown): void {
  const isInFront = use(InFrontContext)
  const leave = useEffectEvent(end)
  useEffect(() => {
    if (!isInFront) leave()
  }, [isInFront])
}
