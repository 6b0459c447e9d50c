import { type PointerEvent, type RefObject, useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { grabVideoFrame } from '#/core/media/videoFrames'
import { clamp } from '#/lib/clamp'
import type { FrameTrim } from '../post'

const STRIP_FRAMES = 8
export const MIN_TRIM_S = 1
const KEY_STEP_S = 0.5

export type TrimSide = 'start' | 'end'

/** Moves one end of the part to keep, as near to `to` as allowed. */
export function moveTrim({ start, end }: FrameTrim, side: TrimSide, to: number, duration: number): FrameTrim {
  if (side === 'start') return { start: Math.max(0, Math.min(to, end - MIN_TRIM_S)), end }
  return { start, end: Math.min(duration, Math.max(to, start + MIN_TRIM_S)) }
}

interface TrimBarProps {
  url: string
  /** In seconds. */
  duration: number
  trim: FrameTrim
  /** Moves one end to this second, or as near to it as allowed. */
  onMove: (side: TrimSide, to: number) => void
  /** The playing video. A line on the bar shows its position. */
  video: RefObject<HTMLVideoElement | null>
}

/** Frames of a video, on which the user chooses the part to keep. Time runs from left to right in every language. */
export function TrimBar({ url, duration, trim, onMove, video }: TrimBarProps) {
  const t = useT()
  const num = useNum()
  const bar = useRef<HTMLDivElement>(null)
  const film = useVideoFrames(url, duration)
  const toPercent = (seconds: number) => (duration ? (100 * seconds) / duration : 0)
  const [from, to] = [toPercent(trim.start), toPercent(trim.end)]

  function dragHandle(side: TrimSide, x: number): void {
    const { left, width } = bar.current!.getBoundingClientRect()
    onMove(side, clamp((x - left) / width, 0, 1) * duration)
  }

  return (
    <div className="w-full">
      <p className="small pb-2 text-center">
        <strong>{t('editor.length', { n: num(Math.max(0, Math.round(trim.end - trim.start))) })}</strong>{' '}
        <span className="text-ink-muted">{t('editor.of', { n: num(Math.round(duration)) })}</span>
      </p>
      <div ref={bar} dir="ltr" className="relative h-14 touch-none select-none rounded-xl">
        <div className="flex size-full overflow-hidden rounded-xl bg-fill">
          {film.map((frame, k) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the frame
            <span key={k} className="h-full flex-1">
              {frame && <img src={frame} alt="" draggable={false} className="size-full object-cover" />}
            </span>
          ))}
        </div>
        <span className="absolute inset-y-0 left-0 rounded-l-xl bg-black/62" style={{ width: `${from}%` }} />
        <span className="absolute inset-y-0 right-0 rounded-r-xl bg-black/62" style={{ width: `${100 - to}%` }} />
        <span
          className="pointer-events-none absolute inset-y-0 border-white border-y-[3px]"
          style={{ left: `${from}%`, right: `${100 - to}%` }}
        />
        <Playhead video={video} duration={duration} />
        <TrimHandle
          side="start"
          at={from}
          seconds={trim.start}
          duration={duration}
          onDrag={dragHandle}
          onStep={(by) => onMove('start', trim.start + by)}
        />
        <TrimHandle
          side="end"
          at={to}
          seconds={trim.end}
          duration={duration}
          onDrag={dragHandle}
          onStep={(by) => onMove('end', trim.end + by)}
        />
      </div>
    </div>
  )
}

function Playhead({ video, duration }: Pick<TrimBarProps, 'video' | 'duration'>) {
  const line = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    let frame = 0
    const updatePlayhead = () => {
      // The bar may be removed before this effect is cleaned up.
      if (!line.current) return
      const seconds = Math.min(duration, video.current?.currentTime ?? 0)
      line.current.style.transform = `translateX(${(100 * seconds) / (duration || 1)}%)`
      frame = requestAnimationFrame(updatePlayhead)
    }
    updatePlayhead()
    return () => cancelAnimationFrame(frame)
  }, [video, duration])
  return (
    <span ref={line} aria-hidden="true" className="pointer-events-none absolute inset-x-0 -inset-y-1">
      <span className="block h-full w-0.75 -translate-x-1/2 rounded-full bg-love" />
    </span>
  )
}

/** Frames from the whole video, each shown as soon as it is ready. They are loaded one after another, because a phone has few decoders. */
function useVideoFrames(url: string, duration: number): readonly (string | null)[] {
  const [film, setFilm] = useState<readonly (string | null)[]>(() => Array(STRIP_FRAMES).fill(null))
  useEffect(() => {
    let isCancelled = false
    async function loadFrames(): Promise<void> {
      for (let k = 0; k < STRIP_FRAMES && !isCancelled; k += 1) {
        const near = duration / STRIP_FRAMES / 2
        const frame = await grabVideoFrame(url, near * (2 * k + 1), { most: 160, near }).catch(() => null)
        if (!isCancelled) setFilm((known) => known.with(k, frame))
      }
    }
    void loadFrames()
    return () => {
      isCancelled = true
    }
  }, [url, duration])
  return film
}

interface TrimHandleProps {
  side: TrimSide
  /** In percent of the bar. */
  at: number
  seconds: number
  duration: number
  onDrag: (side: TrimSide, x: number) => void
  onStep: (seconds: number) => void
}

function TrimHandle({ side, at, seconds, duration, onDrag, onStep }: TrimHandleProps) {
  const t = useT()
  const num = useNum()
  const handlePointerMove = (event: PointerEvent<HTMLElement>) => {
    if (event.currentTarget.hasPointerCapture(event.pointerId)) onDrag(side, event.clientX)
  }
  return (
    <span
      role="slider"
      tabIndex={0}
      aria-label={t(`editor.${side}`)}
      aria-valuemin={0}
      aria-valuemax={duration}
      aria-valuenow={seconds}
      aria-valuetext={t('editor.length', { n: num(Math.round(seconds * 10) / 10) })}
      className="absolute inset-y-0 grid w-8 touch-none items-center"
      style={side === 'start' ? { left: `${at}%` } : { right: `${100 - at}%` }}
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId)
        haptic('light')
        handlePointerMove(event)
      }}
      onPointerMove={handlePointerMove}
      onPointerUp={() => haptic('select')}
      onKeyDown={({ key }) => {
        if (key === 'ArrowLeft') onStep(-KEY_STEP_S)
        if (key === 'ArrowRight') onStep(KEY_STEP_S)
      }}
    >
      <span
        className={`grid h-full w-3 place-items-center bg-white ${side === 'start' ? 'justify-self-start rounded-l-xl' : 'justify-self-end rounded-r-xl'}`}
      >
        <span className="h-4 w-0.75 rounded-full bg-black/30" />
      </span>
    </span>
  )
}
