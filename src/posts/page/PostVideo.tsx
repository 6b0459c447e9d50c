import { RotateCw } from 'lucide-react'
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { useT } from '#/core/i18n/hooks'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'
import { isInBackground } from '#/lib/foreground'
import { MINUTE, SECOND } from '#/lib/time'
import { whileForeground } from '#/lib/whileForeground'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { blurhashDataUrl } from '#/ui/kit/pictures/blurhash'
import { useSteadyAddress } from '#/ui/kit/pictures/useSteadyAddress'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { playFrom, setMuted, useVideoSound } from '../framing'

/** A shorter interruption shows no spinner. */
const TIMEOUT_MS = 450
/** After waiting this long without receiving anything, the video is loaded again. Each time it waits longer, because the network may be slow. */
const STALL_MS = 10 * SECOND
/** A pause that the app hasn't caused is answered after this time. */
const PAUSE_MS = 200
/** After this time in the background, the video waits for a tap: the user may be somewhere else by then, or it is night. */
const FORGOTTEN_MS = 10 * MINUTE

interface PostVideoProps {
  src: string
  poster?: string
  /** BlurHash. */
  blur?: string
  /** Its page is on screen. Before and after that, the video is paused at its first picture. */
  live: boolean
  playing: boolean
  muted: boolean
  fit?: 'contain' | 'cover'
  video: RefObject<HTMLVideoElement | null>
  cropStyle?: CSSProperties
  /** Called when the video has to be muted, because other sound starts, headphones are unplugged or the phone allows no sound before a touch. */
  onMuted?: () => void
  /** Called when the user returns to the app so late that the video doesn't play on by itself. */
  onLateReturn?: () => void
}

/** The video of a post, played in a loop. */
export function PostVideo({
  src: newest,
  poster,
  blur,
  live,
  playing,
  muted,
  fit = 'contain',
  video,
  cropStyle,
  onMuted,
  onLateReturn,
}: PostVideoProps) {
  const t = useT()
  const [tries, setTries] = useState(0)
  const [waiting, setWaiting] = useState(false)
  const [failed, setFailed] = useState(false)
  const src = useSteadyAddress(newest, failed)
  const [wasLive, setWasLive] = useState(live)
  const retry = () => {
    setFailed(false)
    setTries(tries + 1)
  }
  if (live !== wasLive) {
    setWasLive(live)
    // A video that failed off screen is tried again when the user gets to it.
    if (live && failed) retry()
  }
  useReturnOrReconnect(failed && live, retry)

  const startVideo = useEffectEvent(async (element: HTMLVideoElement) => {
    setMuted(element, muted)
    try {
      await element.play()
    } catch (error) {
      // The sound isn't the reason if the video was paused before it started, or can't be played at all.
      if (element.muted || (error as Error).name !== 'NotAllowedError' || !element.isConnected) return
      setMuted(element, true)
      onMuted?.()
      element.play().catch(() => {})
    }
  })
  useVideoSound(video, live && playing && !muted, () => onMuted?.())
  const handleLateReturn = useEffectEvent(() => onLateReturn?.())

  /** Where a stalled video goes on once it plays again, perhaps after several attempts. */
  const stalledAt = useRef(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each source and attempt has an element of its own
  useEffect(() => {
    const element = video.current
    if (!element) return
    if (!live) {
      stalledAt.current = 0
      element.pause()
      if (element.currentTime > 0) playFrom(element, 0)
      return
    }
    if (!playing) return element.pause()
    let leftAt = serverNow()
    return whileForeground(() => {
      if (elapsedSince(leftAt) > FORGOTTEN_MS) handleLateReturn()
      else void startVideo(element)
      return () => {
        leftAt = serverNow()
        element.pause()
      }
    })
  }, [live, playing, src, tries, video])

  const reloadStalled = useEffectEvent((element: HTMLVideoElement) => {
    if (element.paused) return
    stalledAt.current = element.currentTime
    retry()
  })
  // The shell has paused the video, because headphones were unplugged or another app plays sound. It goes on muted in a new element: one that
  // was heard before would stop the other app's sound, even while muted.
  const replacePaused = useEffectEvent((element: HTMLVideoElement) => {
    if (!live || !playing || !element.paused || isInBackground()) return
    onMuted?.()
    stalledAt.current = element.currentTime
    retry()
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each source and attempt has an element of its own
  useEffect(() => {
    const element = video.current
    if (!element) return
    if (stalledAt.current) playFrom(element, stalledAt.current)
    let timer: ReturnType<typeof setTimeout> | undefined
    let stall: ReturnType<typeof setTimeout> | undefined
    let pause: ReturnType<typeof setTimeout> | undefined
    const awaitData = () => {
      clearTimeout(stall)
      stall = setTimeout(() => reloadStalled(element), STALL_MS * (tries + 1))
    }
    const showSpinnerSoon = () => {
      clearTimeout(timer)
      timer = setTimeout(() => setWaiting(true), TIMEOUT_MS)
      awaitData()
    }
    const clearStatus = () => {
      clearTimeout(timer)
      clearTimeout(stall)
      stall = undefined
      setWaiting(false)
      setFailed(false)
    }
    const showFailure = () => {
      clearStatus()
      setFailed(true)
    }
    const handlers = {
      waiting: showSpinnerSoon,
      progress: () => stall && awaitData(),
      playing: () => {
        stalledAt.current = 0
        clearStatus()
      },
      canplay: clearStatus,
      error: showFailure,
      pause: () => {
        clearTimeout(pause)
        // While the user drags the seek bar, the video is seeking. If the app goes to the background, the page may hear of it a little later.
        if (!element.seeking) pause = setTimeout(() => replacePaused(element), PAUSE_MS)
      },
    }
    for (const [name, listener] of Object.entries(handlers)) element.addEventListener(name, listener)
    if (element.error) showFailure()
    return () => {
      for (const wait of [timer, stall, pause]) clearTimeout(wait)
      for (const [name, listener] of Object.entries(handlers)) element.removeEventListener(name, listener)
      // A page that was removed must not be heard.
      element.pause()
      // Until its memory is collected, it would also go on downloading.
      queueMicrotask(() => {
        if (element.isConnected) return
        element.removeAttribute('src')
        element.load()
      })
    }
  }, [src, tries, video])

  const colors = blur ? blurhashDataUrl(blur) : null
  return (
    <div className="absolute inset-0 overflow-hidden">
      {fit === 'contain' && (colors || poster) && (
        <img
          src={colors ?? poster}
          alt=""
          draggable={false}
          className={cn('absolute inset-0 size-full', !colors && 'scale-112 object-cover blur-[28px] saturate-130')}
        />
      )}
      {/* biome-ignore lint/a11y/useMediaCaption: people's own clips have none */}
      <video
        key={`${src} ${tries}`}
        ref={video}
        // The server doesn't get the number. Without it, the browser would go on waiting for the request that has stalled.
        src={tries ? `${src}#${tries}` : src}
        // The still is already cropped.
        poster={cropStyle ? undefined : poster}
        loop
        playsInline
        preload="metadata"
        disablePictureInPicture
        className={cn('absolute inset-0 size-full', fit === 'cover' ? 'object-cover' : 'object-contain')}
        style={cropStyle}
      />
      {waiting && live && !failed && (
        <span className="pointer-events-none absolute inset-0 grid place-items-center text-white">
          <Spinner size={30} />
        </span>
      )}
      {failed && (
        <PlainButton
          className="absolute inset-0 z-2 grid size-full place-items-center"
          // Otherwise the frames below take it for a tap, which pauses the video.
          onPointerDown={(event) => event.stopPropagation()}
          feel="select"
          onClick={retry}
        >
          <span className="over-photo small flex items-center gap-2 rounded-full px-4 py-2.5 font-bold">
            <RotateCw aria-hidden="true" size={16} />
            {t('explore.viewer.retry')}
          </span>
        </PlainButton>
      )}
    </div>
  )
}
