import { useEffect, useRef, useState } from 'react'
import { useMyAvatarArt } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import { EmptyFace } from '#/ui/identity/EmptyFace'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useImageRetry } from '#/ui/kit/pictures/useImageRetry'
import { useSteadyAddress } from '#/ui/kit/pictures/useSteadyAddress'
import { firstProfilePhoto, useProfileStore } from '../profileStore'
import '#/ui/identity/photo.css'
import './FlipPhoto.css'

const TURN_AFTER_MS = 620
/** Times of the preview: turn over, turn back, end. */
export const PEEK_MS = [420, 1520, 2060] as const
/** Once per run of the app. */
let hasPeeked = false

interface FlipPhotoProps {
  className?: string
  /** Tapping turns it over. */
  tap?: boolean
  /** Turns over by itself once per run, to show that it has a back. */
  peek?: boolean
}

const toFront = (turns: number) => turns + (turns % 2)
const toBack = (turns: number) => turns + 1 - (turns % 2)

/** The user's own photo, with the avatar on its back. */
export function FlipPhoto({ className, tap = false, peek = false }: FlipPhotoProps) {
  const t = useT()
  const art = useMyAvatarArt()
  const still = useReducedMotion()
  const image = useRef<HTMLImageElement>(null)
  const [isMissing, setMissing] = useState(false)
  const photo = useSteadyAddress(useProfileStore(firstProfilePhoto), isMissing)
  useImageRetry(image, photo, isMissing)
  const [turns, setTurns] = useState(0)
  const [shown, setShown] = useState(photo)
  // The image element stays, because a photo that was just sent gets the server's address, and the picture would disappear while that loads.
  if (photo !== shown) {
    setShown(photo)
    setTurns(toFront)
  }
  const [near, setNear] = useState(false)
  const hasFront = !!photo && !isMissing
  const hasBack = !!art
  const both = hasFront && hasBack

  // Without a photo, the avatar shows.
  useEffect(() => {
    if (hasFront || !hasBack) return
    const timer = setTimeout(setTurns, still ? 0 : TURN_AFTER_MS, toBack)
    return () => {
      clearTimeout(timer)
      setTurns(toFront)
    }
  }, [hasFront, hasBack, still])

  useEffect(() => {
    if (!peek || still || !both || hasPeeked) return
    hasPeeked = true
    const timers = [
      setTimeout(() => {
        setNear(true)
        setTurns(toBack)
      }, PEEK_MS[0]),
      setTimeout(setTurns, PEEK_MS[1], toFront),
      setTimeout(setNear, PEEK_MS[2], false),
    ]
    return () => {
      timers.forEach(clearTimeout)
      setTurns(toFront)
      setNear(false)
    }
  }, [peek, still, both])

  const faces = (
    <span className="flip-turn" style={{ scale: near ? '1.08' : undefined }}>
      <span className="flip-face bg-surface-2" style={{ transform: `rotateY(${turns * 180}deg)` }}>
        {photo && (
          <img
            ref={image}
            src={photo}
            alt=""
            draggable={false}
            className={cn('own-photo size-full object-cover', isMissing && 'hidden')}
            onLoad={() => setMissing(false)}
            onError={() => setMissing(true)}
          />
        )}
        {!hasFront && <EmptyFace />}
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
    <PlainButton
      aria-pressed={turns % 2 === 1}
      aria-label={t('me.photo.avatar')}
      className={cn('flip', className)}
      onClick={() => setTurns(turns + 1)}
    >
      {faces}
    </PlainButton>
  )
}
