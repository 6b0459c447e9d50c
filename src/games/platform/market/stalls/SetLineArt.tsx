import { cn } from '#/ui/kit/cn'
import type { SetLine } from '../gameSets'
import './stalls.css'

/** One item of a set on its plate. `className` sets the size. */
export const SetLineArt = ({ line: { stall, shelf, item }, className }: { line: SetLine; className: string }) => (
  <span aria-hidden="true" className={cn('stall-plate shrink-0 bg-fill', className)}>
    <span className="stall-art">
      <stall.Art shelf={shelf} item={item} />
    </span>
  </span>
)
