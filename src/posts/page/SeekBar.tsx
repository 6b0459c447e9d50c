import { type PointerEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useLocale, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { clamp } from '#/lib/clamp'
import { cn } from '#/ui/kit/cn'
import { playFrom } from '../framing'

const HEARD = ['timeupdate', 'loadedmetadata', 'seeked', 'emptied'] as const

/** Shows the position of a video and lets the user change it. The bar moves without rendering. */
export function SeekBar({ video }: { video: RefObject<HTMLVideoElement | null> }) {
  const t = useT()
  const locale = useLocale()
  const bar = useRef<HTMLDivElement>(null)
  const wasPlaying = useRef(false)
  const [dragging, setDragging] = useState(false)
  const [{ now, total }, setPlace] = useState({ now: 0, total: 0 })

  const lengthOf = (element: HTMLVideoElement | null) =>
    element && Number.isFinite(element.duration) && element.duration > 0 ? element.duration : 0

  const drawProgress = useEffectEvent(() => {
    const element = video.current
    const length = lengthOf(element)
    const at = length ? Math.min(1, element!.currentTime / length) : 0
    bar.current?.style.setProperty('--at', String(at))
    bar.current?.setAttribute('aria-valuenow', String(Math.round(at * 100)))
    bar.current?.setAttribute('aria-valuetext', `${timerText(at * length, locale)} / ${timerText(length, locale)}`)
  })
  useEffect(() => {
    // The video element may have been replaced meanwhile, so this listens on the whole document.
    const handleTimeUpdate = (event: Event) => {
      if (event.target === video.current) drawProgress()
    }
    for (const name of HEARD) document.addEventListener(name, handleTimeUpdate, true)
    drawProgress()
    return () => {
      for (const name of HEARD) document.removeEventListener(name, handleTimeUpdate, true)
    }
  }, [video])

  function seekToPointer({ clientX }: PointerEvent): void {
    const element = video.current
    const length = lengthOf(element)
    const box = bar.current!.getBoundingClientRect()
    if (!element || !length || !box.width) return
    const fromRight = getComputedStyle(bar.current!).direction === 'rtl'
    const at = clamp((fromRight ? box.right - clientX : clientX - box.left) / box.width, 0, 1)
    playFrom(element, at * length)
    bar.current!.style.setProperty('--at', String(at))
    setPlace({ now: at * length, total: length })
  }
  function endSeek(): void {
    if (!dragging) return
    setDragging(false)
    haptic('select')
    if (wasPlaying.current) video.current?.play().catch(() => {})
  }

  return (
    <div
      ref={bar}
      role="slider"
      tabIndex={0}
      aria-label={t('explore.viewer.seek')}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={0}
      className={cn('reel-seek', dragging && 'is-held')}
      onPointerDown={(event) => {
        const element = video.current
        event.currentTarget.setPointerCapture(event.pointerId)
        wasPlaying.current = !!element && !element.paused
        // Before the length is known, there is nothing to seek.
        if (lengthOf(element)) element!.pause()
        haptic('light')
        setDragging(true)
        seekToPointer(event)
      }}
      onPointerMove={(event) => dragging && seekToPointer(event)}
      onPointerUp={endSeek}
      onPointerCancel={endSeek}
      onKeyDown={({ key, currentTarget }) => {
        const element = video.current
        const onward = getComputedStyle(currentTarget).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
        const step = { ArrowRight: -1, ArrowLeft: -1, [onward]: 1 }[key]
        if (element && step) playFrom(element, Math.max(0, element.currentTime + step * 2))
      }}
    >
      <span className="reel-track">
        <span className="reel-fill" />
      </span>
      <span className="reel-knob" />
      {dragging && (
        <output
          dir="ltr"
          className="over-photo small absolute inset-x-0 bottom-7 mx-auto w-fit rounded-full px-3 py-1 font-bold tabular-nums"
        >
          {timerText(now, locale)} / {timerText(total, locale)}
        </output>
      )}
    </div>
  )
}
