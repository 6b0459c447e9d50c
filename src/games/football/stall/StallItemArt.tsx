import { useLayoutEffect, useRef, useState } from 'react'
import type { MarketItem } from '#/games/platform/market/stalls/stall'
import { useFootballStore } from '../footballStore'
import type { FootballKind } from '../kitCatalogue'
import { KitArt } from '../stage/KitArt'
import { BallThumb } from './BallThumb'

/** Height of an item's picture, relative to the tile's width. Crests and discs have a wide margin, which may extend beyond the tile. */
const SHARES: Record<FootballKind, number> = { club: 1.14, disc: 1.14, ball: 0.62, stadium: 0.86 / 1.6, crowd: 0.6 }

/** An item in a shop tile, as large as possible. */
export function StallItemArt({ shelf, item: { id } }: { shelf: string; item: Pick<MarketItem, 'id'> }) {
  const kind = shelf as FootballKind
  const wornClub = useFootballStore(({ kit }) => kit.club)
  const tile = useRef<HTMLSpanElement>(null)
  const [width, setWidth] = useState(0)
  useLayoutEffect(() => {
    const element = tile.current!
    const measureWidth = () => setWidth(element.clientWidth)
    measureWidth()
    const watcher = new ResizeObserver(measureWidth)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])

  const size = Math.max(32, Math.round(SHARES[kind] * width))
  return (
    <span ref={tile} className="grid size-full place-content-center">
      {width > 0 &&
        (kind === 'ball' ? (
          <BallThumb id={id} size={size} />
        ) : (
          <KitArt kind={kind} id={id} size={size} stage round={false} club={kind === 'club' ? id : wornClub} />
        ))}
    </span>
  )
}
