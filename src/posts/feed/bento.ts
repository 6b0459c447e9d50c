import type { Post } from '../post'

export type PostSize = 'hero' | 'small' | 'wide' | 'tall'

/** The sizes of the posts in a grid, repeated in this order. */
export const GRID_SIZES: readonly PostSize[] = [
  ...(['hero', 'small', 'small', 'wide', 'tall', 'small'] as const),
  ...(['small', 'wide', 'small', 'tall', 'small', 'small'] as const),
]

export interface Span {
  columns: number
  rows: number
}

const BENTO_COLUMNS = 3

export const TILE_SPANS: Record<PostSize, Span> = {
  hero: { columns: 2, rows: 2 },
  tall: { columns: 1, rows: 3 },
  wide: { columns: 2, rows: 1 },
  small: { columns: 1, rows: 1 },
}

/** Displayed width of a tile's picture. */
export const TILE_IMAGE_SIZES: Record<PostSize, string> = { hero: '66vw', wide: '66vw', tall: '33vw', small: '33vw' }

/** Column and row start at 0. */
export interface Place extends Span {
  column: number
  row: number
}

/** CSS length of this many cells in a row or column. */
export const lengthOf = (cells: number) => `calc(${cells} * var(--step) - var(--gap))`

/** CSS position and size of a tile. They don't depend on which other tiles are rendered. */
export const boxOf = ({ column, row, columns, rows }: Place) => ({
  insetInlineStart: `calc(${column} * var(--step))`,
  top: `calc(${row} * var(--step))`,
  width: lengthOf(columns),
  height: lengthOf(rows),
})

/**
 * Arranges tiles like a dense CSS grid: each takes the first gap that it fits into. All places are known before anything renders, so a long
 * feed can leave out distant tiles without moving the others.
 */
export function packBento(spans: readonly Span[]): { places: Place[]; rows: number } {
  /** One number per row, with a bit for each column. */
  const taken: number[] = []
  const FULL = (1 << BENTO_COLUMNS) - 1
  let firstOpen = 0
  const places = spans.map((span): Place => {
    for (let row = firstOpen; ; row++) {
      for (let column = 0; column + span.columns <= BENTO_COLUMNS; column++) {
        const cells = ((1 << span.columns) - 1) << column
        let free = true
        for (let k = row; k < row + span.rows; k++) free &&= !((taken[k] ?? 0) & cells)
        if (!free) continue
        for (let k = row; k < row + span.rows; k++) taken[k] = (taken[k] ?? 0) | cells
        while (taken[firstOpen] === FULL) firstOpen++
        return { ...span, column, row }
      }
    }
  })
  return { places, rows: taken.length }
}

interface Tile extends Place {
  /** Null for an advertisement. */
  post: Post | null
  size: PostSize
}

/** The size of a post depends on its place among the visible ones, so the first one is always large, whatever was filtered out. */
export function layTiles(posts: readonly (Post | 'ad')[]): { tiles: Tile[]; rows: number } {
  let count = 0
  const sized = posts.map((entry) =>
    entry === 'ad' ? { post: null, size: 'wide' as const } : { post: entry, size: GRID_SIZES[count++ % GRID_SIZES.length]! },
  )
  const { places, rows } = packBento(sized.map(({ size }) => TILE_SPANS[size]))
  return { tiles: places.map((place, k) => ({ ...place, post: sized[k]!.post, size: sized[k]!.size })), rows }
}
