import { use, useEffect, useEffectEvent, useReducer, useRef, useState } from 'react'
import { InFrontContext } from '#/core/device/inFront'
import { useTokenStore } from '#/core/session/tokens'
import { useSessionKey } from '#/core/session/useSessionKey'
import { isInBackground } from '#/lib/foreground'
import { rethrowBug } from '#/lib/rethrowBug'
import { onReturnOrReconnect } from '../connection/onReturnOrReconnect'

interface Attempt {
  of: string
  /** The network or the user has returned since it began, so a failure says nothing about the present. */
  isOutdated: boolean
  end: Promise<void>
}

interface Answer<T> {
  of: string
  /** The same without the session. A guest who gets an account still sees the earlier response until the new one arrives. */
  about: string
  data: T | undefined
  failed: boolean
}

/** Returns null if `read` fails. */
async function readUntilCurrent<T>(read: () => T, attempt: Attempt): Promise<{ data: Awaited<T> } | null> {
  do {
    attempt.isOutdated = false
    try {
      const data = await read()
      if (data !== false) return { data }
    } catch (error) {
      rethrowBug(error)
    }
  } while (attempt.isOutdated)
  return null
}

interface LoadOptions {
  /** Reads again whenever the network or the user returns, also after a success. */
  refreshes?: boolean
  /** Also reads again at this interval, in ms, while the app is in the foreground. */
  every?: number
}

/**
 * Loads what a component shows: when it mounts, when `deps` or the account change, and after a failure when the network or the user
 * returns. Throwing or returning `false` counts as a failure. While another page covers the component, it waits. Without a `read`, nothing
 * is loaded, so a sheet passes `open && read`. Components that load the same thing share the request through `dedupe`. Why not a query
 * library: a trial with TanStack Query saved 310 lines, but left two ways to read from the server.
 */
export function useLoad<T>(
  read: (() => T) | false | null | undefined | 0 | '',
  deps: readonly (string | number | boolean | null | undefined)[],
  { refreshes = false, every }: LoadOptions = {},
) {
  const isInFront = use(InFrontContext)
  const sessionId = useTokenStore((tokens) => tokens.sessionId)
  const person = useSessionKey()
  const about = JSON.stringify([person, ...deps])
  const wanted = read ? `${sessionId} ${about}` : null
  const [answer, setAnswer] = useState<Answer<Exclude<Awaited<T>, false>> | null>(null)
  const attempt = useRef<Attempt>(null)
  const isRead = useRef(false)
  /** How often a response was already outdated when it came. */
  const [late, countLate] = useReducer((count: number) => count + 1, 0)

  /** Loads it now, for a button or a pull. Joins an attempt that is still running. */
  function reload(): Promise<void> {
    if (!read || wanted === null) return Promise.resolve()
    if (attempt.current?.of === wanted) return attempt.current.end
    const thisAttempt: Attempt = { of: wanted, isOutdated: false, end: Promise.resolve() }
    attempt.current = thisAttempt
    thisAttempt.end = readUntilCurrent(read, thisAttempt).then((loaded) => {
      if (attempt.current !== thisAttempt) return
      attempt.current = null
      isRead.current = !!loaded
      setAnswer((last) => {
        const known = last?.of === wanted ? last : null
        const data = loaded ? (loaded.data as Exclude<Awaited<T>, false>) : known?.data
        // If nothing has changed, the component doesn't render again.
        return known && known.data === data && known.failed === !loaded ? known : { of: wanted, about, data, failed: !loaded }
      })
      // The user has returned while it was under way.
      if (loaded && refreshes && thisAttempt.isOutdated) countLate()
    })
    return thisAttempt.end
  }

  const loadIfNeeded = useEffectEvent((isBack = true) => {
    const running = attempt.current?.of === wanted ? attempt.current : null
    if (running) running.isOutdated = isBack || running.isOutdated
    else if (refreshes || every || !isRead.current) void reload()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: forgets an earlier error when `wanted` changes
  useEffect(
    () => () => {
      isRead.current = false
      setAnswer((last) => (last?.failed ? null : last))
    },
    [wanted],
  )
  useEffect(() => {
    if (late) loadIfNeeded(false)
  }, [late])
  useEffect(() => {
    if (wanted === null || !isInFront) return
    loadIfNeeded(false)
    const timer = every && setInterval(() => isInBackground() || loadIfNeeded(false), every)
    const stop = onReturnOrReconnect(() => loadIfNeeded())
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [wanted, isInFront, every])

  const known = answer?.about === about ? answer : null
  return {
    /** The last response for these `deps`. It stays while it is loaded again, and while the sheet that shows it closes. */
    data: known?.data,
    /** There was no response yet. */
    isLoading: wanted !== null && !known,
    /** The last attempt failed. Stays true during the next one, so that an error with its button doesn't flicker. */
    failed: !!known?.failed,
    reload,
  }
}
