import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { type NavigateFunction, useLocation, useNavigationType } from 'react-router'
import { leaveScreen, pushBackHandler } from './backStack'
import { useNavigate } from './useNavigate'

let covers = 0
const coverListeners = new Set<() => void>()

function changeCovers(by: 1 | -1): void {
  covers += by
  for (const listener of coverListeners) listener()
}

/** Tells the tab shell that this screen covers it, so that it can pause. */
export function useCoverShell(active = true): void {
  // A layout effect, so that the tabs are visible in the frame in which the screen has gone.
  useLayoutEffect(() => {
    if (!active) return
    changeCovers(1)
    return () => changeCovers(-1)
  }, [active])
}

/** Calls the listener when something covers the tabs, and when they are visible again. Returns a function that removes the listener. */
export function subscribeToCovers(listener: () => void): () => void {
  coverListeners.add(listener)
  return () => coverListeners.delete(listener)
}

export const useShellCovered = (): boolean =>
  useSyncExternalStore(
    subscribeToCovers,
    () => covers > 0,
    () => false,
  )

/** Leaves a screen: one step back, or to `path` if it was the first one. Sheets on the screen can be closed at the same time. */
export function leaveTo(navigate: NavigateFunction, path: string): void {
  leaveScreen(() => navigate(path, { replace: true }))
}

export const isAtPath = (path: string): boolean => typeof window !== 'undefined' && window.location.pathname === path

/** Whether the user is still at this place in the history. */
export function isAtKey(key: string): boolean {
  const now = window.history.state?.key
  return now === undefined || now === key
}

/**
 * `const replace = useReplace()`: for a page that handles parameters in its address and then removes them. If the user has followed a newer
 * link by then, it returns false, and that link's address stays as it is. List it among an effect's dependencies, because the newer link
 * may have the same parameters.
 */
export function useReplace(): (path: string) => boolean {
  const navigate = useNavigate()
  const { key } = useLocation()
  return (path) => {
    if (!isAtKey(key)) return false
    void navigate(path, { replace: true })
    return true
  }
}

/** For an address that only redirects to another one. */
export function Redirect({ to }: { to: string }): null {
  const replace = useReplace()
  useEffect(() => void replace(to), [replace, to])
  return null
}

/** Lets the user go back from a screen that was opened directly: by a link, a notification or a reload. */
export function useBackFallback(path: string): void {
  const navigate = useNavigate()
  const [isFirst] = useState(() => !window.history.state?.idx)
  const goToPath = useEffectEvent(() => navigate(path, { replace: true }))
  // In a layout effect, as soon as the screen is visible. Before that, the phone's back button closes the app.
  useLayoutEffect(() => (isFirst ? pushBackHandler(() => goToPath()) : undefined), [isFirst])
}

/**
 * For a sheet of the whole app: closes it when the user opens a screen, such as from a notice, because the sheet would cover it. This may
 * also be the screen under the sheet.
 */
export function useCloseOnLeave(open: boolean, close: () => unknown): void {
  const { pathname, search, key } = useLocation()
  const way = useNavigationType()
  const last = useRef({ pathname, search, key })
  const closeAfterPush = useEffectEvent(() => {
    // A sheet that the new screen has just opened stays open.
    if (open && way === 'PUSH') close()
  })
  useEffect(() => {
    const before = last.current
    last.current = { pathname, search, key }
    // A page may store in its address what it shows.
    const stays = before.pathname === pathname && before.search !== search
    if (before.key !== key && !stays) closeAfterPush()
  }, [pathname, search, key])
}
