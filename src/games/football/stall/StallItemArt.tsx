import { useLayoutEffect, useRef, useState } from 'react'
import type { MarketItem } from '#/games/platform/market/stalls/stall'
import { useFootballStore } from '../footballStore'
import type { FootballKind } from '../kitCatalogue'
import { KitArt } from '../stage/KitArt'
import { BallThumb } from './BallThumb'

/** An item in a tile of the shop, as large as the tile allows. */
export function StallItemArt({ shelf, item: { id } }: { shelf: string; item: Pick<MarketItem, 'id'> }) {
  const kind = shelf as FootballKind
  const wornClub = useFootballStore(({ kit }) => kit.club)
  const tile = useRef<HTMLSpanElement>(null)
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    const element = tile.current!
    const measure = () => setWidth(element.clientWidth)
    measure()
    const watcher = new ResizeObserver(measure)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])

  const share = kind === 'ball' ? 0.62 : kind === 'stadium' ? 0.86 / 1.6 : 0.7
  const size = Math.max(32, Math.round(share * width))
  return (
    <span ref={tile} className="grid size-full place-items-center">
      {width > 0 &&
        (kind === 'ball' ? (
          <BallThumb id={id} size={size} />
        ) : (
          <KitArt kind={kind} id={id} size={size} stage round={false} club={kind === 'club' ? id : wornClub} />
        ))}
    </span>
  )
}
