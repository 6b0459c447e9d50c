import { createContext, useEffect, useRef, useState, useSyncExternalStore } from 'react'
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
  const released = releaseWhenCovered && covered
  const theme = useRootTheme()

  useEffect(() => keeper.watchPage(), [keeper])
  useEffect(() => (released ? undefined : keeper.hold(host.current!)), [keeper, released])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the keeper reads the theme itself
  useEffect(() => keeper.restyle(), [keeper, map, theme])

  return { host, map, ready }
}
