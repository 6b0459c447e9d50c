import { memo, useEffect, useRef } from 'react'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useDigits } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { figurineSan } from './san'
import './chessChrome.css'

interface MoveStripProps {
  sans: readonly string[]
  /** The ply that the board shows. */
  at: number
  /** Called with the tapped ply, which starts at 1. */
  onPick: (ply: number) => void
}

/** The game's moves in one line. Its height stays the same without any. */
export function MoveStrip({ sans, at, onPick }: MoveStripProps) {
  const digits = useDigits()
  const strip = useRef<HTMLDivElement>(null)
  const count = sans.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new move may push the selected one out of view
  useEffect(() => {
    const line = strip.current!
    const shown = line.querySelector<HTMLElement>('[aria-current]')
    if (shown) line.scrollTo({ left: shown.offsetLeft + shown.offsetWidth / 2 - line.clientWidth / 2, behavior: scrollBehavior() })
  }, [at, count])
  return (
    <div ref={strip} dir="ltr" className="chess-moves scrollbar-none">
      {sans.map((san, i) => (
        <Ply
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the move
          key={i}
          ply={i + 1}
          number={i % 2 === 0 ? `${digits(i / 2 + 1)}.` : undefined}
          san={san}
          shown={at === i + 1}
          onPick={onPick}
        />
      ))}
    </div>
  )
}

interface PlyProps {
  ply: number
  number?: string
  san: string
  shown: boolean
  onPick: (ply: number) => void
}

const Ply = memo(function Ply({ ply, number, san, shown, onPick }: PlyProps) {
  return (
    <>
      {number && <i className="ms-2 text-ink-faint not-italic first:ms-0">{number}</i>}
      <PlainButton aria-current={shown || undefined} className="chess-ply" feel="select" onClick={() => onPick(ply)}>
        {figurineSan(san)}
      </PlainButton>
    </>
  )
})
