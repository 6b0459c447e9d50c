import { type PointerEventHandler, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { BlurImage } from '#/ui/kit/pictures/BlurImage'
import { useExploreSettings } from '../feed/exploreSettings'
import { cropStyle, useTrimLoop } from '../framing'
import type { PostFrame } from '../post'
import { PlayBadge } from './PlayBadge'
import { PostVideo } from './PostVideo'

interface FramesCarouselProps {
  frames: readonly PostFrame[]
  fallback: string
  art: string
  live: boolean
  sound: boolean
  playing: boolean
  /** The video of the visible frame, if it has one. */
  video: RefObject<HTMLVideoElement | null>
  onFrame: (index: number) => void
  /** See `PostVideo`. */
  onMuted: () => void
  /** See `PostVideo`. */
  onLateReturn: () => void
  onPointerDown?: PointerEventHandler
  onPointerUp?: PointerEventHandler
}

/** The frames of a post, side by side. Only the visible one plays. */
export function FramesCarousel({
  frames,
  fallback,
  art,
  live,
  sound,
  playing,
  video,
  onFrame,
  onMuted,
  onLateReturn,
  ...taps
}: FramesCarouselProps) {
  const t = useT()
  const num = useNum()
  const autoplay = useExploreSettings((settings) => settings.autoplay)
  const strip = useRef<HTMLDivElement>(null)
  const [current, setCurrent] = useState(0)
  const shown = frames[current]
  useTrimLoop(video, shown?.trim, shown?.video)

  const setFrame = useEffectEvent((index: number) => {
    if (index === current || !frames[index]) return
    setCurrent(index)
    onFrame(index)
  })
  useEffect(() => {
    const element = strip.current!
    let frame = 0
    const updateCurrentFrame = () => {
      frame = 0
      // `scrollLeft` is negative in right-to-left layouts.
      if (element.clientWidth) setFrame(Math.round(Math.abs(element.scrollLeft) / element.clientWidth))
    }
    const handleScroll = () => {
      if (!frame) frame = requestAnimationFrame(updateCurrentFrame)
    }
    element.addEventListener('scroll', handleScroll, { passive: true })
    return () => {
      cancelAnimationFrame(frame)
      element.removeEventListener('scroll', handleScroll)
    }
  }, [])
  useEffect(() => {
    if (live) return
    strip.current?.scrollTo({ left: 0, behavior: 'instant' })
    setFrame(0)
  }, [live])

  return (
    <>
      <div
        ref={strip}
        {...taps}
        className="scrollbar-none absolute inset-0 flex snap-x snap-mandatory overflow-x-auto overflow-y-hidden overscroll-x-contain"
      >
        {frames.map((frame, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the frame
          <div key={k} className="relative h-full w-full shrink-0 snap-start snap-always overflow-hidden">
            {Math.abs(k - current) <= 1 &&
              (k === current && (live || autoplay) && frame.video ? (
                <PostVideo
                  src={frame.video}
                  poster={frame.src}
                  live={live}
                  playing={playing}
                  muted={!sound || !!frame.silent}
                  fit="cover"
                  video={video}
                  cropStyle={cropStyle(frame.crop)}
                  onMuted={onMuted}
                  onLateReturn={onLateReturn}
                />
              ) : (
                <>
                  <BlurImage
                    src={frame.src}
                    srcSet={frame.srcset}
                    sizes="100vw"
                    blur={frame.blur}
                    fallback={fallback}
                    art={frame.art ?? art}
                    eager={k === current}
                  />
                  {frame.video && <PlayBadge size={56} />}
                </>
              ))}
          </div>
        ))}
      </div>
      <div className="pointer-events-none absolute inset-x-0 top-3.5 z-2 flex justify-center gap-2">
        <span dir="ltr" className="over-photo tiny rounded-full px-2.5 py-1 font-bold tabular-nums">
          {num(current + 1)}/{num(frames.length)}
        </span>
        {/* For keys and screen readers, which can't swipe. */}
        <PlainButton
          className="over-photo small sr-only rounded-full font-bold focus-visible:not-sr-only focus-visible:px-2.5"
          onClick={() => {
            const next = strip.current!.children[(current + 1) % frames.length]!
            next.scrollIntoView({ block: 'nearest', inline: 'start', behavior: scrollBehavior() })
          }}
        >
          {t('explore.viewer.nextFrame')}
        </PlainButton>
      </div>
    </>
  )
}
