import { createContext, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { afterFirstContent } from '#/lib/firstContent'
import { useShellCovered } from '#/ui/kit/navigation'
import { useRootTheme } from '#/ui/kit/rootTheme'
import { type LiveMap, MapKeeper, type MapOptions } from './mapKeeper'

/** The map that pins, circles and rings are drawn on. */
export const MapContext = createContext<LiveMap | null>(null)

/** A map in the element that takes `host`. The options count as they first were, but for `releaseWhenCovered`. */
export function useMap({ releaseWhenCovered = false, ...options }: MapOptions & { releaseWhenCovered?: boolean }) {
  const host = useRef<HTMLDivElement>(null)
  const [keeper] = useState(() => new MapKeeper(options))
  const { map, ready } = useSyncExternalStore(keeper.subscribe, keeper.state)
  const covered = useShellCovered()
  const released = useLasting(releaseWhenCovered && covered)
  const theme = useRootTheme()
  const { background = false } = options

  useEffect(() => keeper.watchPage(), [keeper])
  useEffect(() => {
    if (released) return
    if (!background) return keeper.hold(host.current!)
    // Its code is much to read, and its tiles would hold up the pictures of what lies before it.
    let end = () => {}
    const callOff = afterFirstContent(() => {
      end = keeper.hold(host.current!)
    })
    return () => {
      callOff()
      end()
    }
  }, [keeper, released, background])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the keeper reads the theme itself
  useEffect(() => keeper.restyle(), [keeper, map, theme])

  return { host, map, ready }
}

/** What opens over the map comes first: taking a map down costs a slow phone half a second. */
const RELEASE_AFTER_MS = 1500

/** Turns true only when it stays so for a while. */
function useLasting(now: boolean): boolean {
  const [lasting, setLasting] = useState(now)
  if (!now && lasting) setLasting(false)
  useEffect(() => {
    if (!now) return
    const timer = setTimeout(() => setLasting(true), RELEASE_AFTER_MS)
    return () => clearTimeout(timer)
  }, [now])
  return now && lasting
}
