import { type CSSProperties, useEffect, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { kindOf, NO_STYLE, type StyleLook } from '#/core/rules/styleCatalogue'
import './entranceBurst.css'

const SHOWN_MS = 1500

/** The animation when a player with a table entrance sits down. Place it over their face in the same box; a new key plays it again. */
export function EntranceBurst({ style = NO_STYLE }: { style?: StyleLook }) {
  const kind = kindOf(style.entrance)
  const still = usePrefersReducedMotion()
  return kind && !still && <Burst key={kind} kind={kind} />
}

function Burst({ kind }: { kind: string }) {
  const bits = usePerfMode() === 'lite' ? 6 : 10
  const [over, setOver] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [])
  if (over) return null
  return (
    <span aria-hidden="true" className={`entrance-burst is-${kind}`}>
      <span className="entrance-ring" />
      {Array.from({ length: bits }, (_, bit) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: only the index tells them apart
        <span key={bit} className="entrance-bit" style={{ '--bit': bit, '--turn': `${(bit * 360) / bits}deg` } as CSSProperties} />
      ))}
    </span>
  )
}
