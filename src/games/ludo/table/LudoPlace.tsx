import type { CSSProperties, ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import type { LudoTheme } from '../stall/ludoThemes'
import { useArt } from './useArt'
import '../../platform/table.css'
import './ludoPlace.css'

interface LudoPlaceProps {
  theme: LudoTheme
  className?: string
  children: ReactNode
}

/** The surroundings of a board, such as a table, a garden or a cave. Without a daytime picture, they stay dark in both themes. */
export function LudoPlace({ theme: { plate, dayPlate, veil }, className, children }: LudoPlaceProps) {
  const art = useArt(plate)
  const style = { '--veil': veil, '--plate': `url(${art})`, '--day': `url(${dayPlate ?? art})` } as CSSProperties
  return (
    <div data-theme={dayPlate ? undefined : 'dark'} className={cn('ludo-place scrollbar-none', className)} style={style}>
      <div aria-hidden="true" className="ludo-plate" />
      {children}
    </div>
  )
}
