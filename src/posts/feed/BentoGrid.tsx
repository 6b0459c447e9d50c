import { useRef } from 'react'
import { AdSlot } from '#/rewards/ads/AdSlot'
import type { Post } from '../post'
import { BentoTile } from './BentoTile'
import { AD_SPAN, boxOf, lengthOf, packBento, TILE_SPANS } from './bento'
import { useRowsInView } from './useRowsInView'
import './bento.css'

interface BentoGridProps {
  posts: readonly (Post | 'ad')[]
  onOpen: (post: Post) => void
}

/** Posts as tiles of four sizes, with the places of advertisements among them. */
export function BentoGrid({ posts, onOpen }: BentoGridProps) {
  const grid = useRef<HTMLDivElement>(null)
  const { places, rows } = packBento(posts.map((entry) => (entry === 'ad' ? AD_SPAN : TILE_SPANS[entry.size])))
  const [from, to] = useRowsInView(grid, rows)
  return (
    <div className="bento-box">
      <div ref={grid} data-theme="dark" className="bento" style={{ height: lengthOf(rows) }}>
        {posts.map((entry, k) => {
          const place = places[k]!
          if (place.row + place.rows <= from || place.row >= to) return null
          return entry === 'ad' ? (
            <div key={`ad ${place.row} ${place.column}`} className="absolute" style={boxOf(place)}>
              <AdSlot slot="explore.bento" className="h-full min-h-0" />
            </div>
          ) : (
            <BentoTile key={entry.id} post={entry} column={place.column} row={place.row} onOpen={onOpen} />
          )
        })}
      </div>
    </div>
  )
}
