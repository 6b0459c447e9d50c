import { useEffect, useEffectEvent, useState } from 'react'
import { orElse } from '#/lib/rethrowBug'
import { useReturnOrReconnect } from '../connection/useReturnOrReconnect'

const SEARCH_DEBOUNCE_MS = 180

/**
 * Asks the server for what the user is typing, as soon as they pause. `query` names the search; null if there is nothing to search for. What
 * was found for the last letters stays until the next response, so that nothing flickers. The state is `lost` if there was none.
 */
export function useSearch<Found>(query: string | null, search: (signal: AbortSignal) => Promise<Found>) {
  /** Null in `found`: there was no response. */
  const [answer, setAnswer] = useState<{ query: string; found: Found | null } | null>(null)
  const isWaiting = query !== null && answer?.query !== query
  const ask = useEffectEvent(search)
  useEffect(() => {
    if (query === null) setAnswer(null)
    if (query === null || !isWaiting) return
    const typing = new AbortController()
    const timer = setTimeout(async () => {
      const found = await ask(typing.signal).catch(orElse(null))
      if (!typing.signal.aborted) setAnswer({ query, found })
    }, SEARCH_DEBOUNCE_MS)
    return () => {
      clearTimeout(timer)
      typing.abort()
    }
  }, [query, isWaiting])

  const found = query === null ? null : (answer?.found ?? null)
  const state = isWaiting ? 'waiting' : query === null || found !== null ? 'known' : 'lost'
  const retry = () => setAnswer(null)
  useReturnOrReconnect(state === 'lost', retry)
  return { found, state, retry } as const
}
