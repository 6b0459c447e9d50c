import { useRef } from 'react'
import { AdSlot } from '#/rewards/ads/AdSlot'
import type { Post } from '../post'
import { BentoTile } from './BentoTile'
import { boxOf, layTiles, lengthOf } from './bento'
import { useRowsInView } from './useRowsInView'
import './bento.css'

interface BentoGridProps {
  posts: readonly (Post | 'ad')[]
  onOpen: (post: Post) => void
}

/** Posts as tiles of four sizes, with advertisements among them. */
export function BentoGrid({ posts, onOpen }: BentoGridProps) {
  const grid = useRef<HTMLDivElement>(null)
  const { tiles, rows } = layTiles(posts)
  const [from, to] = useRowsInView(grid, rows)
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
