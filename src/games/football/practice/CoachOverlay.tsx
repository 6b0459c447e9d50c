import { Check } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useStore } from 'zustand'
import { useDir, useT } from '#/core/i18n/hooks'
import { type PitchView, toScreen } from '../stage/pitchView'
import { cardPlace, coachPlaces } from './coachPlaces'
import { PRACTICE_DRILLS } from './drills'
import { LiveAim } from './LiveAim'
import { canShoot, type Practice } from './Practice'
import './practice.css'

interface CoachOverlayProps {
  practice: Practice
  place: PitchView
  /** Size of the pitch's canvas in px. */
  size: { w: number; h: number }
}

/** The coach's instructions above the pitch. Touches pass through. */
export function CoachOverlay({ practice, place, size }: CoachOverlayProps) {
  const t = useT()
  const dir = useDir()
  const view = useStore(practice.store)
  const aiming = useStore(practice.preview, (shot) => shot !== null)
  const { step, state, line, tried, praise } = view
  const drill = typeof step === 'number' ? PRACTICE_DRILLS[step]! : null
  const spots = drill && coachPlaces(place, drill, state.bodies)
  const idle = drill !== null && canShoot(view) && !aiming

  const disc = spots?.disc ?? toScreen(place, ...state.bodies[0]!)
  const card = cardPlace(disc, spots, place.s, size)
  return (
    // The pitch isn't mirrored in right-to-left layouts.
    <div dir="ltr" className="coach">
      {spots && (
        <svg aria-hidden="true" className="coach-night" data-on={idle || undefined}>
          <defs>
            <radialGradient id="coach-hole">
              <stop offset="0.8" stopColor="black" />
              <stop offset="1" stopColor="black" stopOpacity="0" />
            </radialGradient>
            <mask id="coach-light">
              <rect width="100%" height="100%" fill="white" />
              {spots.holes.map(({ x, y, r }, k) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: disc, ball and goal, always in this order
                <circle key={k} cx={x} cy={y} r={r} fill="url(#coach-hole)" />
              ))}
            </mask>
          </defs>
          <rect width="100%" height="100%" mask="url(#coach-light)" />
        </svg>
      )}
      {spots?.line && (
        <svg aria-hidden="true" className="coach-lines">
          <line className="coach-border" {...lineEnds(...spots.line)} />
        </svg>
      )}
      {spots && idle && !tried && (
        <>
          <svg aria-hidden="true" className="coach-lines">
            <polyline className="coach-way" points={spots.way} />
            <line className="coach-pull" {...lineEnds(spots.disc, spots.hand)} />
          </svg>
          <svg
            aria-hidden="true"
            viewBox="0 0 24 24"
            className="coach-hand"
            style={
              {
                left: spots.disc.x,
                top: spots.disc.y,
                '--x': `${spots.hand.x - spots.disc.x}px`,
                '--y': `${spots.hand.y - spots.disc.y}px`,
              } as CSSProperties
            }
          >
            <path d={HAND} />
            <path d="M12 9.7v3.4M15.4 10.1v3.2M18.7 11v2.6" />
          </svg>
        </>
      )}
      {drill && <LiveAim practice={practice} place={place} width={size.w} />}
      {line && !aiming && !praise && (
        <div key={line.n} role="status" dir={dir} className="coach-card" style={card}>
          <p className="h2">{t(line.head)}</p>
          {line.sub && <p className="small mt-0.5 text-ink-muted">{t(line.sub)}</p>}
        </div>
      )}
      {praise && (
        <p role="status" dir={dir} className="coach-praise">
          <span>
            <Check size={52} strokeWidth={3.4} />
          </span>
          {t(praise)}
        </p>
      )}
    </div>
  )
}

const HAND =
  'M8.2 3.6a1.9 1.9 0 0 1 3.8 0v6.1a1.8 1.8 0 0 1 3.4.4 1.8 1.8 0 0 1 3.3.9 1.7 1.7 0 0 1 2.6 1.6v3.2c0 3.9-2.6 6.7-6.6 6.7h-1.4c-2.6 0-4.4-1-5.8-2.9l-3.6-4.8c-.7-1-.5-2.2.4-2.8.9-.6 2-.4 2.7.4l1.2 1.4z'

const lineEnds = (from: { x: number; y: number }, to: { x: number; y: number }) => ({ x1: from.x, y1: from.y, x2: to.x, y2: to.y })
