import { createContext, use, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { InFrontContext } from '#/core/device/inFront'
import { afterFirstContent } from '#/lib/firstContent'
import { SECOND } from '#/lib/time'
import { useRootTheme } from '#/ui/kit/rootTheme'
import { useShellCovered } from '#/ui/navigation/navigation'
import { type LiveMap, MapKeeper, type MapOptions } from './mapKeeper'

/** The map for its pins, circles and rings. */
export const MapContext = createContext<LiveMap | null>(null)

/** Creates a map in the element that gets the ref `host`. Only `releaseWhenCovered` may change later. */
export function useMap({ releaseWhenCovered = false, ...options }: MapOptions & { releaseWhenCovered?: boolean }) {
  const host = useRef<HTMLDivElement>(null)
  const [keeper] = useState(() => new MapKeeper(options))
  const { map, ready } = useSyncExternalStore(keeper.subscribe, keeper.state)
  const covered = useShellCovered()
  const released = useSustained(releaseWhenCovered && covered)
  const theme = useRootTheme()
  const { background = false } = options

  useEffect(() => keeper.watchPage(), [keeper])
  useEffect(() => {
    if (released) return
    if (!background) return keeper.showIn(host.current!)
    // The map's code is large, and its tiles would delay the photos in front of it.
    let releaseMap = () => {}
    const cancel = afterFirstContent(() => {
      releaseMap = keeper.showIn(host.current!)
    })
    return () => {
      cancel()
      releaseMap()
    }
  }, [keeper, released, background])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the keeper reads the theme itself
  useEffect(() => keeper.restyle(), [keeper, map, theme])

  return { host, map, ready }
}

/**
 * A map that is covered for this long is removed, which frees the graphics memory. After a look at a profile it is still there: creating it
 * again keeps a slow phone busy for a second.
 */
const RELEASE_AFTER_MS = 15 * SECOND

/**
 * Turns true when `now` has been true for a while. Turns false only when the page is in front again, because nobody needs the map behind
 * another tab.
 */
function useSustained(now: boolean): boolean {
  const isInFront = use(InFrontContext)
  const [lasting, setLasting] = useState(now)
  if (!now && lasting && isInFront) setLasting(false)
  useEffect(() => {
    if (!now) return
    const timer = setTimeout(() => setLasting(true), RELEASE_AFTER_MS)
    return () => clearTimeout(timer)
  }, [now])
  return lasting && !(isInFront && !now)
}
