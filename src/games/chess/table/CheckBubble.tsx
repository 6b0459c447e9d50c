import { useEffect, useState } from 'react'
import { useDir, useT } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import './chessChrome.css'

interface CheckBubbleProps {
  /** The king's position, as the board passes it to `overlay`. */
  x: number
  y: number
  /** The ply of the visible position. A new value shows the bubble again. */
  ply: number
}

const SHOWN_MS = 1450

export const CheckBubble = (props: CheckBubbleProps) => <Call key={props.ply} {...props} />

function Call({ x, y }: CheckBubbleProps) {
  const t = useT()
  const dir = useDir()
  const [shown, setShown] = useState(true)
  useEffect(() => {
    const timer = setTimeout(() => setShown(false), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [])
  const left = clamp(x, 0.14, 0.86)
  // Above the king, or below if there is no space.
  const top = y > 0.25 ? y - 0.13 : y + 0.08
  return (
    shown && (
      <span dir={dir} className="chess-kish" style={{ left: `${left * 100}%`, top: `${top * 100}%` }}>
        {t('chess.kish')}
      </span>
    )
  )
}
