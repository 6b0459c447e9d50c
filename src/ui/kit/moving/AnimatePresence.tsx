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
  /** A leaving child takes up no space. */
  pops: boolean
  /** Whether the entrance is animated. */
  comes: () => boolean
  /** For children with an exit animation. Returns a function to call when it has ended. */
  join: () => () => void
}

const StayContext = createContext<Stay | null>(null)
export const useStay = (): Stay | null => use(StayContext)

/** Whether the component is still wanted, and a function to call when its exit animation has ended. */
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
  /** `wait`: the next child enters when the previous one has left. `popLayout`: a leaving child takes up no space. */
  mode?: 'sync' | 'wait' | 'popLayout'
  /** `false`: children that exist from the start appear without an animation. */
  initial?: boolean
  onExitComplete?: () => void
}

type Guest = ReactElement & { key: Key }
const guestsOf = (children: ReactNode) => Children.toArray(children).filter((child): child is Guest => isValidElement(child))
const without = (all: readonly Guest[], some: readonly Guest[]) => all.filter(({ key }) => !some.some((one) => one.key === key))

/** Leaving children keep their position. */
function together(before: readonly Guest[], now: readonly Guest[]): Guest[] {
  const all = [...now]
  for (const leaving of without(before, now)) all.splice(before.indexOf(leaving), 0, leaving)
  return all
}

/** Keeps removed children until their exit animations have ended. */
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
    // A child that has returned may leave again.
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
  // These functions stay the same for the component's lifetime, because joining again would count as having left.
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
