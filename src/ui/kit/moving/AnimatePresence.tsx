import {
  Children,
  createContext,
  isValidElement,
  type Key,
  type ReactElement,
  type ReactNode,
  use,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'

interface Stay {
  present: boolean
  /** Leaving, it makes room at once. */
  pops: boolean
  /** Whether it is seen coming. */
  comes: () => boolean
  /** For who leaves with a movement. Gives what says that they have left. */
  join: () => () => void
}

const StayContext = createContext<Stay | null>(null)
export const useStay = (): Stay | null => use(StayContext)

/** Whether this is still wanted, and what says that it has left. */
export function usePresence(): [present: boolean, gone: () => void] {
  const stay = useStay()
  const leave = useRef<() => void>(undefined)
  const join = stay?.join
  useLayoutEffect(() => {
    leave.current = join?.()
    return leave.current
  }, [join])
  return [stay?.present ?? true, () => leave.current?.()]
}

interface AnimatePresenceProps {
  children: ReactNode
  /** `wait`: the next one comes when the one before has left. `popLayout`: who leaves takes no room any more. */
  mode?: 'sync' | 'wait' | 'popLayout'
  /** `false`: who is there from the start isn't seen coming. */
  initial?: boolean
  onExitComplete?: () => void
}

type Guest = ReactElement & { key: Key }
const guestsOf = (children: ReactNode) => Children.toArray(children).filter((child): child is Guest => isValidElement(child))
const without = (all: readonly Guest[], some: readonly Guest[]) => all.filter(({ key }) => !some.some((one) => one.key === key))

/** Who leaves keeps their place meanwhile. */
function together(before: readonly Guest[], now: readonly Guest[]): Guest[] {
  const all = [...now]
  for (const leaving of without(before, now)) all.splice(before.indexOf(leaving), 0, leaving)
  return all
}

/** Keeps what its parent draws no more until it has left. */
export function AnimatePresence({ children, mode = 'sync', initial = true, onExitComplete }: AnimatePresenceProps) {
  const now = guestsOf(children)
  const [given, setGiven] = useState(children)
  const [drawn, setDrawn] = useState(now)
  if (given !== children) {
    const leaving = without(drawn, now)
    setGiven(children)
    setDrawn(mode === 'wait' && leaving.length ? leaving : together(drawn, now))
  }

  const begun = useRef(false)
  const left = useRef(new Set<Key>())
  useEffect(() => {
    begun.current = true
    // Who has come back may leave again.
    const leaving = without(drawn, now)
    left.current = new Set([...left.current].filter((key) => leaving.some((one) => one.key === key)))
  })
  const gone = useEffectEvent((key: Key) => {
    const leaving = without(drawn, now)
    if (left.current.has(key) || !leaving.some((one) => one.key === key)) return
    left.current.add(key)
    const last = leaving.every((one) => left.current.has(one.key))
    setDrawn((before) => (last ? now : before.filter((one) => one.key !== key)))
    if (last) onExitComplete?.()
  })

  return drawn.map((one) => (
    <Staying
      key={one.key}
      present={now.some(({ key }) => key === one.key)}
      pops={mode === 'popLayout'}
      comes={() => initial || begun.current}
      onGone={() => gone(one.key)}
    >
      {one}
    </Staying>
  ))
}

function Staying({ present, pops, comes, onGone, children }: Omit<Stay, 'join'> & { onGone: () => void; children: ReactNode }) {
  const [moving] = useState(() => new Set<object>())
  const look = useEffectEvent(() => {
    if (!present && !moving.size) onGone()
  })
  const arrives = useEffectEvent(comes)
  // The same ones for as long as it stays: who joins anew would have left.
  const [same] = useState({
    comes: () => arrives(),
    join() {
      const one = {}
      moving.add(one)
      return () => {
        moving.delete(one)
        look()
      }
    },
  })
  useEffect(() => {
    if (!present) look()
  }, [present])
  return <StayContext value={{ ...same, present, pops }}>{children}</StayContext>
}
