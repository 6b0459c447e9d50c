/*
 * Merges two groups into one list of spectators: the people the server reports for a match, and
 * those whose emoji was just passed to `showCheer`. Whoever cheered last stands first, and a
 * person's emojis disappear once they have been quiet for `REST_MS`. The list is derived on each
 * render, so someone in both groups appears once.
 */
import { useEffect, useRef, useState } from 'react'
import { onMatchCrowd } from '#/games/platform/match/matchEvents'
import type { Identity } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'

const REST_MS = 1500
const MAX_FACES = 4

/** A spectator with the emojis they have just sent. */
export interface Spectator {
  person: Identity
  thrown: readonly { emoji: string; n: number }[]
}

/** The spectators of a match; null for a sample table. `count` is null until the server has reported them. */
export function useLudoCrowd(matchId: number | null) {
  const [crowd, setCrowd] = useState<{ count: number | null; people: readonly Identity[] }>({ count: null, people: [] })
  const [cheering, setCheering] = useState<readonly Spectator[]>([])
  const timers = useRef(new Map<number, ReturnType<typeof setTimeout>>())
  // Gives each emoji its own `n`, so that two equal emojis from one person can be told apart.
  const number = useRef(0)

  useEffect(() => {
    const { current } = timers
    const stop = onMatchCrowd((id, count, people) => {
      // People who can't be converted are dropped, so the list can be shorter than `count`.
      if (id === matchId) setCrowd({ count, people: people.flatMap((user) => toPersonCached(user) ?? []) })
    })
    return () => {
      stop()
      current.forEach(clearTimeout)
    }
  }, [matchId])

  function showCheer(person: Identity, emoji: string): void {
    const thrown = { emoji, n: ++number.current }
    setCheering((all) => [
      { person, thrown: [...(all.find((cheer) => cheer.person.id === person.id)?.thrown ?? []), thrown].slice(-MAX_FACES) },
      ...all.filter((cheer) => cheer.person.id !== person.id),
    ])
    // A new emoji restarts the person's countdown. Otherwise the timer of an earlier one would
    // remove it too soon.
    clearTimeout(timers.current.get(person.id))
    timers.current.set(
      person.id,
      setTimeout(() => setCheering((all) => all.filter((cheer) => cheer.person.id !== person.id)), REST_MS),
    )
  }

  const quiet = crowd.people.filter(({ id }) => !cheering.some(({ person }) => person.id === id))
  const stands: Spectator[] = [...cheering, ...quiet.map((person) => ({ person, thrown: [] }))]
  // The number isn't lower than the people on show: a reported 2 with 3 stands gives 3.
  const count = crowd.count === null && !stands.length ? null : Math.max(crowd.count ?? 0, stands.length)
  return { stands, count, showCheer }
}
