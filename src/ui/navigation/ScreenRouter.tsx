import { type ReactNode, useLayoutEffect, useState, useTransition } from 'react'
import { Router } from 'react-router'
import { IsOpeningContext } from './isOpening'
import { currentVisit, followScreens, screenNavigator } from './screenHistory'

interface ScreenRouterProps {
  /** Whether an address opens a page that renders without waiting for anything, such as a tab. */
  opensAtOnce?: (path: string) => boolean
  children: ReactNode
}

/**
 * The app's router. Why not BrowserRouter: sheets have entries in the history too, so it would render every screen again when one opens or
 * closes.
 */
export function ScreenRouter({ opensAtOnce, children }: ScreenRouterProps) {
  const [visit, setVisit] = useState(() => currentVisit())
  // As a transition, so that the previous screen stays visible until the next one can render. On a busy phone, a transition takes seconds,
  // so pages that needn't wait open without one.
  const [isOpening, startOpening] = useTransition()
  useLayoutEffect(
    () => followScreens((next) => (opensAtOnce?.(next.location.pathname) ? setVisit(next) : startOpening(() => setVisit(next)))),
    [opensAtOnce],
  )
  return (
    <Router {...visit} navigator={screenNavigator}>
      <IsOpeningContext value={isOpening}>{children}</IsOpeningContext>
    </Router>
  )
}
