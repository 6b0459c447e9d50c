import { useEffect, useEffectEvent, useLayoutEffect, useReducer, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { useDir, useNum } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import type { SliderScale } from './sliderScale'
import './SliderTrack.css'

interface SliderMark {
  value: number
  label: string
}

/** The props that both sliders have in common. */
export interface SliderLook {
  scale: SliderScale
  /** Returns the text for a value. */
  format?: (value: number) => string
  marks?: readonly SliderMark[]
}

interface SliderTrackProps extends SliderLook {
  handles: readonly { name: string; label: string }[]
  /** One per handle, from left to right. */
  values: readonly number[]
  /** Returns all values after a handle was moved, because it may push the other one. */
  move: (handle: number, value: number, values: readonly number[]) => readonly number[]
  onCommit: (values: readonly number[]) => void
  readout: 'bubble' | 'thumb'
}

/** 41 lines for the ends of 40 steps. Every fifth line is long. */
const TICKS = Array.from({ length: 41 }, (_, k) => `M${k} 0V${k % 5 ? 5 : 9}`).join('')

const handlePosition = (scale: SliderScale, value: number) => clamp(scale.toFraction(value), 0, 1)

/** The index of the handle on top. If both are at the same position, it is the one that can still move away from the end. */
const topHandle = ([from, to]: readonly number[]) => (to !== undefined && (to - from! >= 0.02 || from! < 0.5) ? 1 : 0)

/**
 * A drawn track under native range inputs, from left to right in every language. During a drag, values are written directly to the page,
 * and React gets them on release.
 */
export function SliderTrack({ scale, handles, values, move, onCommit, format, marks, readout }: SliderTrackProps) {
  const num = useNum()
  const dir = useDir()
  const text = format ?? num
  const root = useRef<HTMLDivElement>(null)
  const dragged = useRef<readonly number[] | null>(null)
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)

  function drawHandles(shown: readonly number[]): void {
    const track = root.current!
    const places = shown.map((value) => handlePosition(scale, value))
    track.style.setProperty('--from', String(places.length > 1 ? places[0] : 0))
    track.style.setProperty('--to', String(places.at(-1)))
    const top = topHandle(places)
    shown.forEach((value, k) => {
      const handle = track.querySelector<HTMLElement>(`[data-handle="${handles[k]!.name}"]`)!
      handle.style.setProperty('--at', String(places[k]))
      handle.style.zIndex = k === top ? '1' : '0'
      const input = handle.querySelector('input')!
      input.value = String(scale.toRaw(value))
      input.setAttribute('aria-valuetext', text(value))
      // The bubble or, without one, the thumb.
      handle.lastElementChild!.textContent = text(value)
    })
  }

  useLayoutEffect(() => drawHandles(dragged.current ?? values))

  function commitValues(next: readonly number[]): void {
    onCommit(next)
    // The caller may have kept the old value.
    drawAgain()
  }

  const endDrag = useEffectEvent(() => {
    const last = dragged.current
    dragged.current = null
    if (last) commitValues(last)
  })
  /** The finger scrolls the page instead, but the browser has already moved the handle below it. */
  const cancelDrag = useEffectEvent(() => {
    if (!dragged.current) return
    dragged.current = null
    drawHandles(values)
  })
  useEffect(() => {
    const listening = new AbortController()
    addEventListener('pointerup', () => endDrag(), listening)
    addEventListener('pointercancel', () => cancelDrag(), listening)
    return () => listening.abort()
  }, [])

  function moveHandle(handle: number, raw: number): void {
    haptic('select')
    const next = move(handle, scale.fromRaw(raw), dragged.current ?? values)
    if (dragged.current) {
      dragged.current = next
      drawHandles(next)
    } else commitValues(next)
  }

  return (
    <div ref={root} dir="ltr" className={`slider is-${readout}`}>
      <div className="slider-band">
        <div className="slider-rail" />
        <div className="slider-fill" />
        {handles.map(({ name, label }, k) => (
          <div key={name} data-handle={name} className="slider-handle">
            <input
              type="range"
              min={scale.min}
              max={scale.max}
              step={scale.step}
              aria-label={label}
              onPointerDown={() => {
                if (!dragged.current) dragged.current = values
              }}
              onChange={(event) => moveHandle(k, event.target.valueAsNumber)}
            />
            <span className="slider-thumb" dir={dir} aria-hidden="true" />
            {readout === 'bubble' && <span className="slider-bubble" dir={dir} aria-hidden="true" />}
          </div>
        ))}
      </div>
      <svg className="slider-ticks" viewBox="0 0 40 9" preserveAspectRatio="none" aria-hidden="true">
        <path d={TICKS} vectorEffect="non-scaling-stroke" />
      </svg>
      {marks && (
        <div className="slider-marks" aria-hidden="true">
          {marks.map(({ value, label }) => {
            const place = handlePosition(scale, value)
            const anchor = place <= 0.02 ? 0 : place >= 0.98 ? -100 : -50
            return (
              <span key={value} dir={dir} style={{ left: `${place * 100}%`, transform: `translateX(${anchor}%)` }}>
                {label}
              </span>
            )
          })}
        </div>
      )}
    </div>
  )
}
