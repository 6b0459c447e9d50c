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
  isEntering: () => boolean
  /** For children with an exit animation. Returns a function to call when it has ended. */
  registerExit: () => () => void
}

const StayContext = createContext<Stay | null>(null)
export const useStay = (): Stay | null => use(StayContext)

/** Whether the component is still wanted, and a function to call when its exit animation has ended. */
export function usePresence(): [present: boolean, gone: () => void] {
  const stay = useStay()
  const endExit = useRef<() => void>(undefined)
  const join = stay?.registerExit
  useLayoutEffect(() => {
    endExit.current = join?.()
    return endExit.current
  }, [join])
  return [stay?.present ?? true, () => endExit.current?.()]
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
const excludeGuests = (all: readonly Guest[], some: readonly Guest[]) => all.filter(({ key }) => !some.some((guest) => guest.key === key))

/** Leaving children keep their position. */
function mergeGuests(before: readonly Guest[], now: readonly Guest[]): Guest[] {
  const all = [...now]
  for (const leaving of excludeGuests(before, now)) all.splice(before.indexOf(leaving), 0, leaving)
  return all
}

/** Keeps removed children until their exit animations have ended. */
export function AnimatePresence({ children, mode = 'sync', initial = true, onExitComplete }: AnimatePresenceProps) {
  const now = guestsOf(children)
  const [given, setGiven] = useState(children)
  const [drawn, setDrawn] = useState(now)
  if (given !== children) {
    const leaving = excludeGuests(drawn, now)
    setGiven(children)
    setDrawn(mode === 'wait' && leaving.length ? leaving : mergeGuests(drawn, now))
  }

  const begun = useRef(false)
  const removedKeys = useRef(new Set<Key>())
  useEffect(() => {
    begun.current = true
    // A child that has returned may leave again.
    const leaving = excludeGuests(drawn, now)
    removedKeys.current = new Set([...removedKeys.current].filter((key) => leaving.some((guest) => guest.key === key)))
  })
  const removeGuest = useEffectEvent((key: Key) => {
    const leaving = excludeGuests(drawn, now)
    if (removedKeys.current.has(key) || !leaving.some((guest) => guest.key === key)) return
    removedKeys.current.add(key)
    const last = leaving.every((guest) => removedKeys.current.has(guest.key))
    setDrawn((before) => (last ? now : before.filter((guest) => guest.key !== key)))
    if (last) onExitComplete?.()
  })

  return drawn.map((guest) => (
    <Staying
      key={guest.key}
      present={now.some(({ key }) => key === guest.key)}
      pops={mode === 'popLayout'}
      isEntering={() => initial || begun.current}
      onGone={() => removeGuest(guest.key)}
    >
      {guest}
    </Staying>
  ))
}

function Staying({
  present,
  pops,
  isEntering,
  onGone,
  children,
}: Omit<Stay, 'registerExit'> & { onGone: () => void; children: ReactNode }) {
  const [moving] = useState(() => new Set<object>())
  const reportIfGone = useEffectEvent(() => {
    if (!present && !moving.size) onGone()
  })
  const isEnteringNow = useEffectEvent(isEntering)
  // These functions stay the same for the component's lifetime, because joining again would count as having left.
  const [same] = useState({
    isEntering: () => isEnteringNow(),
    registerExit() {
      const animation = {}
      moving.add(animation)
      return () => {
        moving.delete(animation)
        reportIfGone()
      }
    },
  })
  useEffect(() => {
    if (!present) reportIfGone()
  }, [present])
  return <StayContext value={{ ...same, present, pops }}>{children}</StayContext>
}
