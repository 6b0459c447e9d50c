import { useState } from 'react'

export const REACTION_FLIGHT_MS = 1400
const MAX_AT_ONCE = 4

interface Sender {
  /** The colour of the sender's seat. */
  color: string
  src?: string | null
  fallback?: string | null
  name?: string
}

export interface FlightOptions {
  /** Where the reaction starts, in px from the overlay's centre. Without it, the reaction drops into place. */
  from?: { x: number; y: number }
  /** The sender. */
  by?: Sender
}

/** A reaction that is flying over the table. */
export interface ReactionFlight extends FlightOptions {
  /** The reaction's id. */
  emoji: string
  n: number
}

/**
 * `const [flights, push] = useReactionOverlay()`: `push('wink', { from })` throws a reaction, `<ReactionOverlay items={flights} />` shows
 * it.
 */
export function useReactionOverlay(): [items: ReactionFlight[], push: (emoji: string, options?: FlightOptions) => void] {
  const [items, setItems] = useState<ReactionFlight[]>([])
  // Always the same function, because match channels keep it as long as the screen exists.
  const [push] = useState(() => {
    let count = 0
    return (emoji: string, options: FlightOptions = {}) => {
      count += 1
      const n = count
      setItems((flights) => [...flights.slice(1 - MAX_AT_ONCE), { emoji, n, ...options }])
      setTimeout(() => setItems((flights) => flights.filter((flight) => flight.n !== n)), REACTION_FLIGHT_MS)
    }
  })
  return [items, push]
}
