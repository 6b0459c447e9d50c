import { type RefObject, use, useLayoutEffect, useRef } from 'react'
import { InFrontContext } from '#/core/device/inFront'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { scrollerOf } from '#/ui/kit/scrolling/scrollerOf'
import { topWithin } from '#/ui/kit/scrolling/topWithin'
import type { Post } from '../post'
import { BentoTile } from './BentoTile'
import { boxOf, layTiles, lengthOf } from './bento'
import { useRowsInView } from './useRowsInView'
import './bento.css'

interface BentoGridProps {
  posts: readonly (Post | 'ad')[]
  /** The post at which the user stopped on another page. When they return, the grid shows it. */
  reached?: RefObject<number | null>
  onOpen: (post: Post) => void
}

/** Posts as tiles of four sizes, with advertisements among them. */
export function BentoGrid({ posts, reached, onOpen }: BentoGridProps) {
  const grid = useRef<HTMLDivElement>(null)
  const { tiles, rows } = layTiles(posts)
  const [from, to, renderAround] = useRowsInView(grid, rows)
  const isInFront = use(InFrontContext)
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a return scrolls
  useLayoutEffect(() => {
    const tile = isInFront && reached?.current ? tiles.find(({ post }) => post?.id === reached.current) : undefined
    const scroller = tile && scrollerOf(grid.current!)
    if (!scroller) return
    const middle = topWithin(scroller, grid.current!) + (grid.current!.offsetHeight * (tile.row + tile.rows / 2)) / rows
    const top = middle - scroller.clientHeight / 2
    // A tile that can be seen stays where it is.
    if (Math.abs(scroller.scrollTop - top) <= scroller.clientHeight / 3) return
    scroller.scrollTop = top
    renderAround(tile.row)
  }, [isInFront])
  return (
    <div className="bento-box">
      <div ref={grid} data-theme="dark" className="bento" style={{ height: lengthOf(rows) }}>
        {tiles.map(({ post, size, ...place }) => {
          if (place.row + place.rows <= from || place.row >= to) return null
          return post ? (
            <BentoTile key={post.id} post={post} size={size} column={place.column} row={place.row} onOpen={onOpen} />
          ) : (
            <div key={`ad ${place.row} ${place.column}`} className="absolute" style={boxOf(place)}>
              <AdSlot slot="explore.bento" className="h-full min-h-0" />
            </div>
          )
        })}
      </div>
    </div>
  )
}
