import { type RefObject, startTransition, useEffect, useState } from 'react'
import { scrollerOf } from '../scrolling/scrollerOf'

/** Elements further than this from the visible area aren't rendered. */
const NEAR = '1200px 0px'
/** How long an element stays after it has become distant. A user who scrolls back soon finds everything unchanged. */
const REST_MS = 1000

type Hear = (entry: IntersectionObserverEntry) => void
const observers = new WeakMap<Element, { observer: IntersectionObserver; hearers: Map<Element, Hear> }>()

/** One observer for all pieces of a list. */
function observeNear(list: Element, piece: Element, listener: Hear): () => void {
  let watch = observers.get(list)
  if (!watch) {
    const hearers = new Map<Element, Hear>()
    const observer = new IntersectionObserver(
      (entries) => {
        for (const entry of entries) hearers.get(entry.target)?.(entry)
      },
      { root: list === document.documentElement ? null : list, rootMargin: NEAR },
    )
    watch = { observer, hearers }
    observers.set(list, watch)
  }
  const { observer, hearers } = watch
  hearers.set(piece, listener)
  observer.observe(piece)
  return () => {
    hearers.delete(piece)
    observer.unobserve(piece)
  }
}

interface NearOptions {
  /** Renders the piece at any distance. */
  always: boolean
  /** The estimated height before the first render, in px. */
  guess: number
}

/** The height of the empty space for a piece of a long list while it is far away. Null if it is near and must be rendered. */
export function useNear(piece: RefObject<Element | null>, { always, guess }: NearOptions): number | null {
  const [room, setRoom] = useState(always ? null : guess)
  useEffect(() => {
    const element = piece.current!
    const list = scrollerOf(element) ?? document.documentElement
    let timer: ReturnType<typeof setTimeout> | undefined
    const stop = observeNear(list, element, ({ isIntersecting, boundingClientRect: { height } }) => {
      clearTimeout(timer)
      // The whole page is hidden, and returns unchanged.
      if (!height) return
      if (isIntersecting) startTransition(() => setRoom(null))
      else timer = setTimeout(() => startTransition(() => setRoom((now) => now ?? height)), REST_MS)
    })
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [piece])
  return always ? null : room
}
