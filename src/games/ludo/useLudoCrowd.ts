import { useEffect, useRef, useState } from 'react'
import { onMatchCrowd } from '#/games/platform/match/matchEvents'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'

const REST_MS = 1500
const MOST_FACES = 4

/** A spectator with the emojis they have just sent. */
export interface Spectator {
  person: Person
  thrown: readonly { emoji: string; n: number }[]
}

/** The spectators of a match. */
export function useLudoCrowd(matchId: number) {
  const [crowd, setCrowd] = useState<{ count: number; people: readonly Person[] }>({ count: 0, people: [] })
  const [cheering, setCheering] = useState<readonly Spectator[]>([])
  const timers = useRef(new Map<number, ReturnType<typeof setTimeout>>())
  const number = useRef(0)

  useEffect(() => {
    const { current } = timers
    const stop = onMatchCrowd((id, count, people) => {
      if (id === matchId) setCrowd({ count, people: people.flatMap((one) => toPersonCached(one) ?? []) })
    })
    return () => {
      stop()
      current.forEach(clearTimeout)
    }
  }, [matchId])

  function cheer(person: Person, emoji: string): void {
    const thrown = { emoji, n: ++number.current }
    setCheering((all) => [
      { person, thrown: [...(all.find((one) => one.person.id === person.id)?.thrown ?? []), thrown].slice(-MOST_FACES) },
      ...all.filter((one) => one.person.id !== person.id),
    ])
    clearTimeout(timers.current.get(person.id))
    timers.current.set(
      person.id,
      setTimeout(() => setCheering((all) => all.filter((one) => one.person.id !== person.id)), REST_MS),
    )
  }

  const quiet = crowd.people.filter(({ id }) => !cheering.some(({ person }) => person.id === id))
  const stands: Spectator[] = [...cheering, ...quiet.map((person) => ({ person, thrown: [] }))]
  return { stands, count: Math.max(crowd.count, stands.length), cheer }
}
