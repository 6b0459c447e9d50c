import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { cn } from '#/ui/kit/cn'
import './chessChrome.css'

interface ChessLayoutProps {
  /** The players' bars, above and below the board. */
  top: ReactNode
  bottom: ReactNode
  board: ReactNode
  /** Content below them, such as moves and buttons. */
  below?: ReactNode
  className?: string
}

const SMALLEST = 160

/** Gives the board all the space that the rest leaves. In landscape, the board has one side of the screen to itself. */
export function ChessLayout({ top, bottom, board, below, className }: ChessLayoutProps) {
  const area = useRef<HTMLDivElement>(null)
  const upper = useRef<HTMLDivElement>(null)
  const lower = useRef<HTMLDivElement>(null)
  const box = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const [room, above, under] = [area.current!, upper.current!, lower.current!]
    const resize = () => {
      const high = room.clientHeight - above.offsetHeight - under.offsetHeight - 8
      const side = Math.max(SMALLEST, Math.floor(Math.min(room.clientWidth - 24, high)))
      box.current!.style.setProperty('--side', `${side}px`)
    }
    resize()
    const sizes = new ResizeObserver(resize)
    for (const element of [room, above, under]) sizes.observe(element)
    return () => sizes.disconnect()
  }, [])

  return (
    <div className={cn('flex min-h-0 flex-1 flex-col', className)}>
      <div ref={area} className="flex min-h-0 flex-1 flex-col justify-center">
        <div ref={upper} className="pb-2.5">
          {top}
        </div>
        <div ref={box} className="chess-place">
          {board}
        </div>
        <div ref={lower} className="pt-2.5">
          {bottom}
        </div>
      </div>
      {below}
    </div>
  )
}
