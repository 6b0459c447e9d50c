import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { type NavigateFunction, useLocation, useNavigate, useNavigationType } from 'react-router'
import { leaveScreen, pushBackHandler } from '#/core/device/backStack'

let covers = 0
const coverListeners = new Set<() => void>()

function changeCovers(by: 1 | -1): void {
  covers += by
  for (const listener of coverListeners) listener()
}

/** Tells the tab shell that this screen lies over it, so that it may rest. */
export function useCoverShell(active = true): void {
  useEffect(() => {
    if (!active) return
    changeCovers(1)
    return () => changeCovers(-1)
  }, [active])
}

function subscribeToCovers(listener: () => void): () => void {
  coverListeners.add(listener)
  return () => coverListeners.delete(listener)
}

export const useShellCovered = (): boolean =>
  useSyncExternalStore(
    subscribeToCovers,
    () => covers > 0,
    () => false,
  )

/** Leaves a screen: one step back, or to `path` when it was the first. What is open on it may be closed in the same breath. */
export function leaveTo(navigate: NavigateFunction, path: string): void {
  leaveScreen(() => navigate(path, { replace: true }))
}

export const isAtPath = (path: string): boolean => typeof window !== 'undefined' && window.location.pathname === path

/** Whether the person is still at this place of the history. */
export function isAtKey(key: string): boolean {
  const now = window.history.state?.key
  return now === undefined || now === key
}

/**
 * `const replace = useReplace()`: for a page that answers what its address asks, and then takes that away. It may come to that late, when the
 * person has followed a newer link: false, and that one's address stays as it is. Name it among what an effect depends on, since the newer
 * link may ask for the same.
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

/** For an address that only leads on to another one. */
export function LeadOn({ to }: { to: string }): null {
  const replace = useReplace()
  useEffect(() => void replace(to), [replace, to])
  return null
}

/** Gives a screen that was opened directly (by a link, a notification, a reload) a way back. */
export function useBackFallback(path: string): void {
  const navigate = useNavigate()
  const [isFirst] = useState(() => !window.history.state?.idx)
  const goToPath = useEffectEvent(() => navigate(path, { replace: true }))
  // As soon as the screen can be seen: before that, the phone's back button ends the app.
  useLayoutEffect(() => (isFirst ? pushBackHandler(() => goToPath()) : undefined), [isFirst])
}

/**
 * For a sheet of the whole app: closes it when the person goes on to a screen, as from a notice, which it would cover. That may be the very
 * screen that it lies on.
 */
export function useCloseOnLeave(open: boolean, close: () => unknown): void {
  const { pathname, search, key } = useLocation()
  const way = useNavigationType()
  const last = useRef({ pathname, search, key })
  const leave = useEffectEvent(() => {
    // What the new screen has just opened stays.
    if (open && way === 'PUSH') close()
  })
  useEffect(() => {
    const before = last.current
    last.current = { pathname, search, key }
    // A page may write into its address what it shows.
    const stays = before.pathname === pathname && before.search !== search
    if (before.key !== key && !stays) leave()
  }, [pathname, search, key])
}
