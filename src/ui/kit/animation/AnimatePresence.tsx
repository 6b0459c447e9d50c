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

interface Presence {
  present: boolean
  /** A leaving child takes up no space. */
  pops: boolean
  /** Whether the entrance is animated. */
  isEntering: () => boolean
  /** For children with an exit animation. Returns a function to call when it has ended. */
  registerExit: () => () => void
}

const PresenceContext = createContext<Presence | null>(null)
export const usePresenceContext = (): Presence | null => use(PresenceContext)

/** Whether the component is still wanted, and a function to call when its exit animation has ended. */
export function usePresence(): [present: boolean, gone: () => void] {
  const presence = usePresenceContext()
  const endExit = useRef<() => void>(undefined)
  const join = presence?.registerExit
  useLayoutEffect(() => {
    endExit.current = join?.()
    return endExit.current
  }, [join])
  return [presence?.present ?? true, () => endExit.current?.()]
}

interface AnimatePresenceProps {
  children: ReactNode
  /** `wait`: the next child enters when the previous one has left. `popLayout`: a leaving child takes up no space. */
  mode?: 'sync' | 'wait' | 'popLayout'
  /** `false`: children that exist from the start appear without an animation. */
  initial?: boolean
  onExitComplete?: () => void
}

type KeyedChild = ReactElement & { key: Key }
const childrenOf = (children: ReactNode) => Children.toArray(children).filter((child): child is KeyedChild => isValidElement(child))
const excludeChildren = (all: readonly KeyedChild[], some: readonly KeyedChild[]) =>
  all.filter(({ key }) => !some.some((child) => child.key === key))

/** Leaving children keep their position. */
function mergeChildren(before: readonly KeyedChild[], now: readonly KeyedChild[]): KeyedChild[] {
  const all = [...now]
  for (const leaving of excludeChildren(before, now)) all.splice(before.indexOf(leaving), 0, leaving)
  return all
}

/** Keeps removed children until their exit animations have ended. */
export function AnimatePresence({ children, mode = 'sync', initial = true, onExitComplete }: AnimatePresenceProps) {
  const now = childrenOf(children)
  const [given, setGiven] = useState(children)
  const [drawn, setDrawn] = useState(now)
  if (given !== children) {
    const leaving = excludeChildren(drawn, now)
    setGiven(children)
    setDrawn(mode === 'wait' && leaving.length ? leaving : mergeChildren(drawn, now))
  }

  const begun = useRef(false)
  const removedKeys = useRef(new Set<Key>())
  useEffect(() => {
    begun.current = true
    // A child that has returned may leave again.
    const leaving = excludeChildren(drawn, now)
    removedKeys.current = new Set([...removedKeys.current].filter((key) => leaving.some((child) => child.key === key)))
  })
  const removeChild = useEffectEvent((key: Key) => {
    const leaving = excludeChildren(drawn, now)
    if (removedKeys.current.has(key) || !leaving.some((child) => child.key === key)) return
    removedKeys.current.add(key)
    const last = leaving.every((child) => removedKeys.current.has(child.key))
    setDrawn((before) => (last ? now : before.filter((child) => child.key !== key)))
    if (last) onExitComplete?.()
  })

  return drawn.map((child) => (
    <AnimatedChild
      key={child.key}
      present={now.some(({ key }) => key === child.key)}
      pops={mode === 'popLayout'}
      isEntering={() => initial || begun.current}
      onGone={() => removeChild(child.key)}
    >
      {child}
    </AnimatedChild>
  ))
}

function AnimatedChild({
  present,
  pops,
  isEntering,
  onGone,
  children,
}: Omit<Presence, 'registerExit'> & { onGone: () => void; children: ReactNode }) {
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
  return <PresenceContext value={{ ...same, present, pops }}>{children}</PresenceContext>
}
