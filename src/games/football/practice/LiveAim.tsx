import { useEffect, useEffectEvent, useRef } from 'react'
import { useDir, useT } from '#/core/i18n/hooks'
import { DISC_RADIUS } from '../rules/world'
import { type PitchView, toScreen } from '../stage/pitchView'
import type { Practice } from './Practice'
import type { ShotPreview } from './previewShot'

interface LiveAimProps {
  practice: Practice
  place: PitchView
  width: number
}

/** Previews the shot that a release would make now. It changes with every touch event, so it writes to the DOM directly. */
export function LiveAim({ practice, place, width }: LiveAimProps) {
  const t = useT()
  const box = useRef<HTMLDivElement>(null)
  const way = useRef<SVGPolylineElement>(null)
  const end = useRef<SVGCircleElement>(null)
  const ring = useRef<SVGCircleElement>(null)
  const arc = useRef<SVGCircleElement>(null)
  const pill = useRef<HTMLSpanElement>(null)

  const showAim = useEffectEvent((shot: ShotPreview | null) => {
    const { current: live } = box
    if (!live) return
    live.hidden = !shot
    if (!shot) return
    live.dataset.verdict = shot.verdict
    const points = shot.path.map(([x, y]) => toScreen(place, x, y))
    way.current!.setAttribute('points', points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' '))
    const last = points.at(-1)
    if (last) end.current!.setAttribute('transform', `translate(${last.x} ${last.y})`)

    const disc = toScreen(place, ...practice.store.getState().state.bodies[shot.disc]!)
    const r = 2.1 * DISC_RADIUS * place.s
    for (const { current: circle } of [ring, arc]) {
      circle!.setAttribute('r', String(r))
      circle!.setAttribute('transform', `translate(${disc.x} ${disc.y}) rotate(-90)`)
    }
    arc.current!.setAttribute('stroke-dashoffset', String(1 - Math.min(1, shot.pull)))
    const right = disc.x < width / 2
    pill.current!.textContent = t(`football.practice.live.${shot.verdict}`)
    pill.current!.style.transform = `translate(${disc.x + (right ? r + 12 : -r - 12)}px, ${disc.y - 18}px) translateX(${right ? 0 : -100}%)`
  })
  useEffect(() => practice.preview.subscribe((shot) => showAim(shot)), [practice])

  return (
    <div ref={box} hidden dir="ltr" className="live-aim">
      <svg aria-hidden="true">
        <polyline ref={way} className="live-way" />
        <circle ref={end} r="7" className="live-end" />
        <circle ref={ring} className="live-ring" />
        <circle ref={arc} pathLength="1" strokeDasharray="1" className="live-arc" />
      </svg>
      <span ref={pill} dir={useDir()} className="live-word" />
    </div>
  )
}
