import { use, useEffect, useEffectEvent, useState } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { InFront } from '#/core/device/inFront'

/**
 * As the `key` of a page's content: whoever is led to the page, though it is open already, is shown it anew, with what the new address asks.
 * That doesn't hold for who steps back to it.
 */
export function useVisit(): string {
  const { key } = useLocation()
  const way = useNavigationType()
  const [visit, setVisit] = useState(key)
  if (way === 'PUSH' && key !== visit) setVisit(key)
  return visit
}

/**
 * For a search or a choosing within a tab's page, which stays mounted: `end` is called when somebody comes to the page anew. Who steps back
 * to it finds it as they left it.
 */
export function useEndOnVisit(active: boolean, end: () => unknown): void {
  const way = useNavigationType()
  const [was, setWas] = useState(active)
  if (was === active) return
  setWas(active)
  if (active && way !== 'POP') end()
}

/** For what a tab's page has told and makes no sense any more when one returns, such as "Sent": `end` is called when another page comes over it. */
export function useEndOnLeave(end: () => unknown): void {
  const isInFront = use(InFront)
  const leave = useEffectEvent(end)
  useEffect(() => {
    if (!isInFront) leave()
  }, [isInFront])
}
