import { useEffect, useRef, useState } from 'react'

export const REACTION_FLIGHT_MS = 1400
const MOST_AT_ONCE = 4

interface Sender {
  /** Of their seat. */
  color: string
  src?: string | null
  fallback?: string | null
  name?: string
}

export interface FlightOptions {
  /** Where it starts, in px from the overlay's centre. Without it the face drops into place. */
  from?: { x: number; y: number }
  /** Who has sent it. */
  by?: Sender
}

/** A reaction on its way over the table. */
export interface ReactionFlight extends FlightOptions {
  /** The reaction's id. */
  emoji: string
  n: number
}

/** `const [flights, push] = useReactionOverlay()`: `push('wink', { from })` throws a face, `<ReactionOverlay items={flights} />` shows it. */
export function useReactionOverlay(): [items: ReactionFlight[], push: (emoji: string, options?: FlightOptions) => void] {
  const [items, setItems] = useState<ReactionFlight[]>([])
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>())
  useEffect(() => {
    const { current } = timers
    return () => current.forEach(clearTimeout)
  }, [])
  // Match channels keep it for as long as the screen stands.
  const [push] = useState(() => {
    let count = 0
    return (emoji: string, options: FlightOptions = {}) => {
      count += 1
      const n = count
      setItems((flights) => [...flights.slice(1 - MOST_AT_ONCE), { emoji, n, ...options }])
      const timer = setTimeout(() => {
        timers.current.delete(timer)
        setItems((flights) => flights.filter((flight) => flight.n !== n))
      }, REACTION_FLIGHT_MS)
      timers.current.add(timer)
    }
  })
  return [items, push]
}
