import { type ReactNode, startTransition, useLayoutEffect, useState } from 'react'
import { Router } from 'react-router'
import { currentVisit, followScreens, screenNavigator } from './screenHistory'

/**
 * The app's router. Why not BrowserRouter: sheets have entries in the history too, so it would render every screen again when one opens or
 * closes.
 */
export function ScreenRouter({ children }: { children: ReactNode }) {
  const [visit, setVisit] = useState(() => currentVisit())
  // As a transition, so that the previous screen stays visible until the next one can render.
  useLayoutEffect(() => followScreens((next) => startTransition(() => setVisit(next))), [])
  return (
    <Router {...visit} navigator={screenNavigator}>
      {children}
    </Router>
  )
}
