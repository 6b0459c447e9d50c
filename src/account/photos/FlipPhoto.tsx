import { useEffect, useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useMyAvatarArt } from '#/people/ownIdentity'
import { firstProfilePhoto, useProfileStore } from '#/people/profileStore'
import { useT } from '#/ui/i18n/hooks'
import { EmptyFace } from '#/ui/identity/EmptyFace'
import { cn } from '#/ui/kit/cn'
import './FlipPhoto.css'

const TURN_AFTER_MS = 620
/** Times of the preview: turn over, turn back, end. */
const PEEK_MS = [420, 1520, 2060] as const
/** Once per run of the app. */
let hasPeeked = false

interface FlipPhotoProps {
  className?: string
  /** Tapping turns it over. */
  tap?: boolean
  /** Turns over by itself once per run, to show that it has a back. */
  peek?: boolean
}

/** The user's own photo, with the avatar on its back. */
export function FlipPhoto({ className, tap = false, peek = false }: FlipPhotoProps) {
  const t = useT()
  const photo = useProfileStore(firstProfilePhoto)
  const art = useMyAvatarArt()
  const lite = usePerfMode() === 'lite'
  const [broken, setBroken] = useState<string | null>(null)
  const [turns, setTurns] = useState(0)
  const [near, setNear] = useState(false)
  const front = photo === broken ? null : photo
  const both = !!front && !!art
  const back = turns % 2 === 1

  // Without a photo, the avatar shows.
  useEffect(() => {
    if (front || !art) return
    const timer = setTimeout(() => setTurns((count) => count + (count % 2 ? 0 : 1)), lite ? 0 : TURN_AFTER_MS)
    return () => clearTimeout(timer)
  }, [front, art, lite])

  useEffect(() => {
    if (!peek || lite || !both || hasPeeked) return
    hasPeeked = true
    const timers = [
      setTimeout(() => {
        setNear(true)
        setTurns((count) => count + 1)
      }, PEEK_MS[0]),
      setTimeout(() => setTurns((count) => count + 1), PEEK_MS[1]),
      setTimeout(() => setNear(false), PEEK_MS[2]),
    ]
    return () => timers.forEach(clearTimeout)
  }, [peek, lite, both])

  const faces = (
    <span className="flip-turn" style={{ scale: near ? '1.08' : undefined }}>
      <span className="flip-face bg-surface-2" style={{ transform: `rotateY(${turns * 180}deg)` }}>
        {front ? (
          <img src={front} alt="" draggable={false} className="size-full object-cover" onError={() => setBroken(front)} />
        ) : (
          <EmptyFace />
        )}
      </span>
      {art && (
        <span className="flip-face bg-surface-2" style={{ transform: `rotateY(${turns * 180 + 180}deg)` }}>
          <img src={art} alt="" draggable={false} className="size-full object-cover" />
        </span>
      )}
    </span>
  )
  if (!tap || !both) return <span className={cn('flip', className)}>{faces}</span>
  return (
    <button
      type="button"
      aria-pressed={back}
      aria-label={t('me.photo.avatar')}
      className={cn('flip', className)}
      onClick={() => setTurns(turns + 1)}
    >
      {faces}
    </button>
  )
}
