import { useRef } from 'react'
import { AdSlot } from '#/rewards/ads/AdSlot'
import type { Post } from '../post'
import { BentoTile } from './BentoTile'
import { AD_SPAN, type Place, packBento, TILE_SPANS } from './bento'
import { useRowsInView } from './useRowsInView'
import './bento.css'

interface BentoGridProps {
  posts: readonly (Post | 'ad')[]
  onOpen: (post: Post) => void
}

const areaOf = ({ row, column, rows, columns }: Place) => `${row + 1} / ${column + 1} / span ${rows} / span ${columns}`

/** Posts as tiles of four sizes, with the places of advertisements among them. */
export function BentoGrid({ posts, onOpen }: BentoGridProps) {
  const grid = useRef<HTMLDivElement>(null)
  const { places, rows } = packBento(posts.map((entry) => (entry === 'ad' ? AD_SPAN : TILE_SPANS[entry.size])))
  const [from, to] = useRowsInView(grid, rows)
  return (
    <div className="bento-box">
      <div ref={grid} className="bento" style={{ gridTemplateRows: `repeat(${rows}, var(--cell))` }}>
        {posts.map((entry, k) => {
          const place = places[k]!
          if (place.row + place.rows <= from || place.row >= to) return null
          const area = areaOf(place)
          return entry === 'ad' ? (
            <div key={`ad ${area}`} style={{ gridArea: area }}>
              <AdSlot slot="explore.bento" className="h-full min-h-0" />
            </div>
          ) : (
            <BentoTile key={entry.id} post={entry} area={area} onOpen={onOpen} />
          )
        })}
      </div>
    </div>
  )
}
