import { type ReactNode, useLayoutEffect, useState, useTransition } from 'react'
import { Router } from 'react-router'
import { IsOpeningContext } from './isOpening'
import { currentVisit, followScreens, screenNavigator } from './screenHistory'

/**
 * The app's router. Why not BrowserRouter: sheets have entries in the history too, so it would render every screen again when one opens or
 * closes.
 */
export function ScreenRouter({ children }: { children: ReactNode }) {
  const [visit, setVisit] = useState(() => currentVisit())
  // As a transition, so that the previous screen stays visible until the next one can render.
  const [isOpening, startOpening] = useTransition()
  useLayoutEffect(() => followScreens((next) => startOpening(() => setVisit(next))), [])
  return (
    <Router {...visit} navigator={screenNavigator}>
      <IsOpeningContext value={isOpening}>{children}</IsOpeningContext>
    </Router>
  )
}
