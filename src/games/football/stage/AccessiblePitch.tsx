import { useRef } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { rateDiscs } from '../practice/pickBotShot'
import { PITCH } from '../rules/pitch'
import { BALL, discBodyIndex, type FootballSide, type Spot } from '../rules/world'
import { type AimPreview, aimOf, type Drag, MAX_DRAG } from './aim'

interface PitchVoiceProps {
  bodies: readonly Spot[]
  side: FootballSide
  /** The user may shoot now. */
  live: boolean
  onShot: (disc: number, ix: number, iy: number) => void
  /** Called with the focused shot, so that the pitch can show its aim, and with null when the focus leaves. */
  onAim: (drag: Drag | null) => void
}

/** The available strengths, as fractions of a full pull. */
const PULLS = { soft: 0.4, firm: 0.68, full: 1 } as const
/** With at least this alignment, a disc is behind the ball and can send it towards the goal. */
const BEHIND = 0.75

/**
 * The accessible version of the pitch, which itself is an image that needs touch. Describes the ball's position, and offers shots as
 * visually hidden buttons.
 */
export function AccessiblePitch({ bodies, side, live, onShot, onAim }: PitchVoiceProps) {
  const t = useT()
  const num = useNum()
  const group = useRef<HTMLFieldSetElement>(null)
  const [x] = bodies[BALL]!
  const third = Math.min(2, Math.floor(((side === 'a' ? x : PITCH.w - x) / PITCH.w) * 3))
  const shots = live
    ? rateDiscs(bodies, side).flatMap(({ disc, way, gap, alignment }, k) => {
        const [discX, discY] = bodies[discBodyIndex(side, disc)]!
        return (['soft', 'firm', 'full'] as const).flatMap((how) => {
          const pull = PULLS[how]
          const back = (pull * MAX_DRAG) / gap
          const drag = { disc: discBodyIndex(side, disc), to: { x: discX - way.x * back, y: discY - way.y * back }, pull }
          const shot = aimOf(drag, { x: discX, y: discY })
          const name = t(alignment > BEHIND ? 'football.said.goal' : 'football.said.ball', {
            n: num(k + 1),
            how: t(`football.said.${how}`),
          })
          return shot ? [{ drag, shot, name }] : []
        })
      })
    : []
  function shootDisc({ disc, ix, iy }: AimPreview): void {
    group.current!.focus({ preventScroll: true })
    onShot(disc, ix, iy)
  }
  return (
    // Stays mounted during the opponent's turn, to keep the focus for the next shot.
    <fieldset ref={group} tabIndex={-1} aria-label={t('football.said.shots')} className="sr-only">
      <p role="status">{live && t((['football.said.own', 'football.said.middle', 'football.said.theirs'] as const)[third]!)}</p>
      {shots.map(({ drag, shot, name }) => (
        <PlainButton key={name} onFocus={() => onAim(drag)} onBlur={() => onAim(null)} onClick={() => shootDisc(shot)}>
          {name}
        </PlainButton>
      ))}
    </fieldset>
  )
}
