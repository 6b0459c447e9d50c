import { useState } from 'react'
import { KitArt } from '../stage/KitArt'

/** A ball's small picture; drawn where there is none. */
export function BallThumb({ id, size }: { id: string; size: number }) {
  const [missing, setMissing] = useState<string | null>(null)
  if (missing === id) return <KitArt kind="ball" id={id} size={size} stage round={false} />
  return (
    <img
      src={`/game/football/ball/thumb/${encodeURIComponent(id)}.webp`}
      alt=""
      width={size}
      height={size}
      loading="lazy"
      decoding="async"
      draggable={false}
      onError={() => setMissing(id)}
    />
  )
}
