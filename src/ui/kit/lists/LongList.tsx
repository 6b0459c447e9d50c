import { memo, type ReactNode, useRef } from 'react'
import { useNear } from './useNear'

/** Rows are rendered and removed in groups of this size, small enough not to drop a frame. */
const CHUNK_SIZE = 12

interface LongListProps<Item> {
  items: readonly Item[]
  /** Renders a row, including its `key`. Pass a stable function, so that a row renders again only if its item changes. */
  children: (item: Item, before: Item | undefined) => ReactNode
  /** The approximate height of a row, in px. */
  rowHeight: number
  /** Classes of each group of rows. */
  className?: string
}

/**
 * Renders only the rows near the visible area, so that a list of thousands is as fast as a short one. Why not TanStack Virtual: it must
 * measure the position of each row, and adds 45 kB.
 */
export function LongList<Item>({ items, children, ...look }: LongListProps<Item>) {
  const stretches = Array.from({ length: Math.ceil(items.length / CHUNK_SIZE) }, (_, k) =>
    items.slice(k * CHUNK_SIZE, (k + 1) * CHUNK_SIZE),
  )
  return stretches.map((stretch, k) => (
    <Stretch
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the stretch
      key={k}
      {...look}
      items={stretch}
      before={items[k * CHUNK_SIZE - 1]}
      isFirst={k === 0}
      row={children as LongListProps<unknown>['children']}
    />
  ))
}

interface StretchProps extends Pick<LongListProps<unknown>, 'items' | 'rowHeight' | 'className'> {
  row: LongListProps<unknown>['children']
  before: unknown
  isFirst: boolean
}

const isSame = (one: StretchProps, other: StretchProps) =>
  one.row === other.row &&
  one.before === other.before &&
  one.items.length === other.items.length &&
  one.items.every((item, k) => item === other.items[k])

const Stretch = memo(function Stretch({ items, before, row, rowHeight, isFirst, className }: StretchProps) {
  const box = useRef<HTMLDivElement>(null)
  const room = useNear(box, { always: isFirst, guess: items.length * rowHeight })
  return room === null ? (
    <div ref={box} className={className}>
      {items.map((item, k) => row(item, items[k - 1] ?? before))}
    </div>
  ) : (
    <div ref={box} style={{ height: room }} />
  )
}, isSame)
