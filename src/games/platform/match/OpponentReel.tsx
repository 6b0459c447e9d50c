import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { useSamplePeople } from '#/people/loadSamplePeople'
import type { Identity } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Glare } from '#/ui/kit/animation/Glare'
import { useGamesHub } from '../hub/hubStore'
import { ReelFrame } from './ReelFrame'
import { LAP_PX, landingRow, REEL_CELLS, REEL_FACE_PX, readTranslateY, reelFaces } from './reel'

const OVERSHOOT_PX = 16
const WAVE_AFTER_MS = 200

interface OpponentReelProps {
  opponent: Identity | null
  /** Determines which faces pass by. This is the match's code. */
  seed: number
  /** The duration of one lap, and of the final movement. */
  spinMs: number
  /** There is no opponent yet. */
  waiting?: boolean
  /** Pauses the movement. */
  halted?: boolean
}

/** Faces that pass by during the search for an opponent. The reel stops at the one who was found. */
export function OpponentReel({ opponent, seed, spinMs, waiting = false, halted = false }: OpponentReelProps) {
  const still = usePrefersReducedMotion()
  const lite = usePerfMode() === 'lite'
  const moves = !still && !lite
  const nearby = useGamesHub((hub) => hub.nearby)
  const house = useSamplePeople()
  const faces = reelFaces(nearby?.length ? nearby : house, seed)
  const found = !waiting && opponent !== null && faces.length > 0
  const strip = useRef<HTMLSpanElement>(null)
  /** The strip's position when its last movement ended. */
  const stood = useRef(0)
  const [landing, setLanding] = useState<{ from: number; row: number } | null>(null)

  // A layout effect, so that the final movement starts from the strip's current position.
  useLayoutEffect(() => {
    if (!found) return setLanding(null)
    const from = stood.current
    setLanding((now) => now ?? { from, row: landingRow(from) })
  }, [found])

  const animation = useRef<Animation>(null)
  useLayoutEffect(() => {
    if (!moves || !strip.current || (found && !landing)) return
    const keyframeAt = (y: number, more: Keyframe = {}): Keyframe => ({ transform: `translateY(${y}px)`, ...more })
    const rest = -(landing?.row ?? 0) * REEL_FACE_PX
    const running = strip.current.animate(
      landing
        ? [
            keyframeAt(landing.from),
            keyframeAt(rest + OVERSHOOT_PX, { offset: 0.85, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }),
            keyframeAt(rest),
          ]
        : [keyframeAt(0), keyframeAt(-LAP_PX)],
      landing ? { duration: spinMs, fill: 'forwards' } : { duration: spinMs, iterations: Number.POSITIVE_INFINITY },
    )
    animation.current = running
    return () => {
      stood.current = readTranslateY(strip.current)
      running.cancel()
    }
  }, [moves, found, landing, spinMs])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new animation has to be paused, too
  useEffect(() => {
    if (halted) animation.current?.pause()
    else if (animation.current?.playState === 'paused') animation.current.play()
  }, [halted, landing, moves])

  const size = { width: REEL_FACE_PX, height: REEL_FACE_PX }
  // A reel that doesn't turn would show a stranger in the opponent's place.
  if (!faces.length || (!moves && !found))
    return (
      <ReelFrame>
        <span className="reel-window" style={size}>
          {opponent && <PersonAvatar person={opponent} size={REEL_FACE_PX} named />}
        </span>
      </ReelFrame>
    )
  return (
    <ReelFrame>
      <span className="reel-window" style={size}>
        <span ref={strip} className="reel-strip" style={{ transform: `translateY(${-(landing?.row ?? 0) * REEL_FACE_PX}px)` }}>
          {Array.from({ length: REEL_CELLS }, (_, k) => {
            const isOpponent = opponent !== null && k === landing?.row
            return (
              <PersonAvatar
                // biome-ignore lint/suspicious/noArrayIndexKey: the index is the position on the strip
                key={k}
                person={isOpponent ? opponent : faces[k % faces.length]!}
                size={REEL_FACE_PX}
                named={isOpponent}
                eager
              />
            )
          })}
        </span>
      </span>
      {landing && moves && (
        <>
          <span aria-hidden="true" className="reel-seal" style={{ animationDelay: `${spinMs}ms` }} />
          <span aria-hidden="true" className="reel-seal is-wave" style={{ animationDelay: `${spinMs + WAVE_AFTER_MS}ms` }} />
          <Glare size={42} duration={600} delay={spinMs} className="rounded-full" />
        </>
      )}
    </ReelFrame>
  )
}
