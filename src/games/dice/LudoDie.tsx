import { useState } from 'react'
import { useNum } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { pictureName } from '#/ui/kit/pictures/pictureName'
import { type DiceSkin, dieSkinStyle } from './diceSkins'
import { DIE_FACES, diePose } from './dieFaces'
import './LudoDie.css'

interface LudoDieProps {
  /** Null keeps the previous value. */
  value: number | null
  /** Increases with every throw. */
  turn: number
  /** The die waits to be thrown. */
  ready?: boolean
  /** The throw is in progress. */
  rolling?: boolean
  small?: boolean
  skin: DiceSkin
  className?: string
}

/** A 3D die. `--die` is the length of its edge. */
export function LudoDie({ value, turn, ready = false, rolling = false, small = false, skin, className }: LudoDieProps) {
  const num = useNum()
  const [last, setLast] = useState(value ?? 1)
  if (value !== null && value !== last) setLast(value)
  const shown = value ?? last
  return (
    <span
      {...pictureName(ready ? undefined : num(shown))}
      className={cn(
        'die',
        small && 'is-small',
        ready && !rolling && 'is-ready',
        rolling && (turn % 2 ? 'is-thrown-again' : 'is-thrown'),
        className,
      )}
      style={dieSkinStyle(skin)}
    >
      <span className="die-shadow" />
      <span className="die-air">
        <span className="die-cube" style={{ transform: diePose(shown, turn, ready && !rolling) }}>
          {!small && DIE_FACES.map(({ side }) => <span key={side} className={`die-core die-${side}`} />)}
          {DIE_FACES.map(({ side, background }) => (
            <span key={side} className={`die-face die-${side}`} style={ready && !rolling ? undefined : { background }} />
          ))}
        </span>
      </span>
    </span>
  )
}
