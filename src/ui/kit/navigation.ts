import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { type NavigateFunction, useLocation, useNavigate, useNavigationType } from 'react-router'
import { leaveScreen, overlaysHere, pushBackHandler } from '#/core/device/backStack'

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

const pathNow = () => globalThis.location?.pathname
export const isAtPath = (path: string): boolean => pathNow() === path

let hasSpeaker = () => false
/** For who gives the floor, whose code comes after the first paint: tells whether a sheet has come up by itself. */
export const provideSpeaker = (given: typeof hasSpeaker): void => {
  hasSpeaker = given
}

let taps = 0
// Whoever writes has gone on, too.
globalThis.addEventListener?.('input', () => void taps++, { capture: true })

/**
 * For a tap that leads on only after an answer: `const isHere = markPlace()`, and once that has come, `if (isHere()) navigate(…)`. False when
 * the person has gone on: to another screen, to a sheet over this one, out of the sheet in which they tapped, after a newer answer, or to
 * write. What has come up by itself meanwhile doesn't count. `path`: where they wait, unless that is where they are.
 */
export function markPlace(path = pathNow()): () => boolean {
  const tap = ++taps
  const tops = [overlaysHere().at(-1)]
  let isSettled = false
  // By then the tap itself has closed the menu in which it was made, and opened what it opens.
  setTimeout(() => {
    tops.push(overlaysHere().at(-1))
    isSettled = true
  })
  return () => {
    if (tap !== taps || (pathNow() ?? path) !== path) return false
    const open = overlaysHere()
    const cameByItself = hasSpeaker() && tops.some((top) => !top || open.includes(top))
    return !isSettled || cameByItself || tops.includes(open.at(-1))
  }
}

/** Whether the person is still at this place of the history. */
function isAtKey(key: string): boolean {
  const now = window.history.state?.key
  return now === undefined || now === key
}

/** `const leave = useLeaveTo('/explore')`: the same for a screen that may come to it late. Whoever has left it already stays where they are. */
export function useLeaveTo(path: string): () => void {
  const navigate = useNavigate()
  const { key } = useLocation()
  return () => {
    if (isAtKey(key)) leaveTo(navigate, path)
  }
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

const SCROLL_KEPT_MS = 3000
const scrolls = new Map<string, { top: number; at: number }>()

/** Keeps a scroll position for a moment, while the person steps into another screen and back. */
export function rememberScroll(key: string, top: number): void {
  scrolls.set(key, { top, at: performance.now() })
}

export function recallScroll(key: string): number | null {
  const kept = scrolls.get(key)
  if (kept && performance.now() - kept.at <= SCROLL_KEPT_MS) return kept.top
  scrolls.delete(key)
  return null
}
