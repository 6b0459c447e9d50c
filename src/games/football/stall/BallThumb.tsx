import { useImageError } from '#/ui/kit/pictures/useImageError'
import { KitArt } from '../stage/KitArt'

/** A ball's small image, or a drawing if there is none. */
export function BallThumb({ id, size }: { id: string; size: number }) {
  const src = `/game/football/ball/thumb/${encodeURIComponent(id)}.webp`
  const [isMissing, markMissing] = useImageError(src)
  if (isMissing) return <KitArt kind="ball" id={id} size={size} stage round={false} />
  return <img src={src} alt="" width={size} height={size} loading="lazy" decoding="async" draggable={false} onError={markMissing} />
}
