import { Lock } from 'lucide-react'
import { type CSSProperties, type PointerEvent, type Ref, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import { LudoDie } from '#/games/dice/LudoDie'
import { useDiceSkin } from '#/games/dice/wornDice'
import { useEdgeDrags } from '#/games/platform/useEdgeDrags'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

/** An upward swipe of more than this distance throws the dice. */
const FLICK_PX = 48

/** The rotations that turn each face up. */
const UP: Record<number, string> = {
  1: 'rotateX(0deg) rotateY(0deg)',
  2: 'rotateX(-90deg) rotateY(0deg)',
  3: 'rotateX(0deg) rotateY(90deg)',
  4: 'rotateX(0deg) rotateY(-90deg)',
  5: 'rotateX(90deg) rotateY(0deg)',
  6: 'rotateX(0deg) rotateY(180deg)',
}
/** Seen from above, because five dice side by side are easier to read if only their upper faces show pips. */
const lyingTransform = (face: number, turn: number) =>
  `rotateX(${turn * 720 + 13}deg) rotateY(${turn * 720}deg) rotateZ(${turn * 360}deg) ${UP[face]}`

/** The faces shown before the first throw of a round. */
const RESTING = [5, 3, 6, 2, 4]

interface YahtzeeTrayProps {
  dice: readonly number[] | null
  held: readonly boolean[]
  /** The dice that the coach would hold. */
  suggested: readonly boolean[] | null
  /** How often each die was thrown. */
  turns: readonly number[]
  shaking: boolean
  rolling: boolean
  /** How many yahtzees have been thrown here. Each is celebrated. */
  yahtzees: number
  onHold: (die: number) => void
  onThrow: () => void
  ref: Ref<HTMLDivElement>
}

/** Five dice on felt. Held dice stand in a row, the others lie as they fell. */
export function YahtzeeTray({ dice, held, suggested, turns, shaking, rolling, yahtzees, onHold, onThrow, ref }: YahtzeeTrayProps) {
  const t = useT()
  const num = useNum()
  const skin = useDiceSkin()
  /** Five dice have many layers, so weak phones don't render the filling of their corners. */
  const lite = usePerfMode() === 'lite'
  useEdgeDrags(!rolling)
  const finger = useRef<{ id: number; y: number } | null>(null)
  const flicked = useRef(false)

  function handleRelease({ pointerId, clientY }: PointerEvent): void {
    const start = finger.current
    finger.current = null
    if (start?.id !== pointerId || start.y - clientY <= FLICK_PX) return
    flicked.current = true
    onThrow()
  }

  return (
    <div
      ref={ref}
      dir="ltr"
      className={cn('yz-tray', shaking ? 'is-shaking' : !dice && 'is-waiting')}
      onPointerDown={({ pointerId, clientY }) => {
        finger.current = { id: pointerId, y: clientY }
        flicked.current = false
      }}
      onPointerUp={handleRelease}
      onPointerCancel={() => {
        finger.current = null
      }}
    >
      {turns.map((turn, die) => {
        const face = dice?.[die] ?? null
        const isHeld = held[die] === true
        const isSuggested = !isHeld && suggested?.[die] === true
        const isThrown = rolling && !isHeld
        const shown = face ?? RESTING[die]!
        return (
          <PlainButton
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the die
            key={die}
            aria-pressed={isHeld}
            aria-label={face === null ? t('yz.rollFirst') : num(face)}
            className={cn('yz-slot', isHeld && 'is-held')}
            // A swipe must not hold the die as well, and before the first throw there is nothing to hold.
            onClick={() => flicked.current || (face === null ? onThrow() : onHold(die))}
          >
            <span
              className={cn('yz-die', !isThrown && `shows-${shown}`)}
              style={
                {
                  '--k': die,
                  '--askew': `${((die * 37 + turn * 53) % 17) - 8}deg`,
                  '--lying': lyingTransform(shown, turn),
                } as CSSProperties
              }
            >
              <LudoDie value={shown} turn={turn} rolling={isThrown} small={lite} skin={skin} />
            </span>
            {(isHeld || isSuggested) && (
              <span className={cn('yz-lock', isSuggested && 'is-suggested')}>
                <Lock aria-hidden="true" size={10} strokeWidth={3} />
              </span>
            )}
          </PlainButton>
        )
      })}
      {yahtzees > 0 && (
        <b key={yahtzees} role="status" className="yz-cheer passes">
          {t('yz.yahtzee')}
        </b>
      )}
    </div>
  )
}
