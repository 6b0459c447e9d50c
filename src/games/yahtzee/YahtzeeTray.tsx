import { Lock } from 'lucide-react'
import { type CSSProperties, type PointerEvent, type Ref, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { LudoDie } from '#/games/dice/LudoDie'
import { useDiceSkin } from '#/games/dice/wornDice'
import { useEdgeDrags } from '#/games/platform/useEdgeDrags'
import { useNum, useT } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'

/** A finger that goes up by more than this throws the dice. */
const FLICK_PX = 48

/** The turns that bring each face up. */
const UP: Record<number, string> = {
  1: 'rotateX(0deg) rotateY(0deg)',
  2: 'rotateX(-90deg) rotateY(0deg)',
  3: 'rotateX(0deg) rotateY(90deg)',
  4: 'rotateX(0deg) rotateY(-90deg)',
  5: 'rotateX(90deg) rotateY(0deg)',
  6: 'rotateX(0deg) rotateY(180deg)',
}
/** Seen from above: five dice side by side are read more quickly when nothing but the upper face has pips to count. */
const lying = (face: number, turn: number) =>
  `rotateX(${turn * 720 + 13}deg) rotateY(${turn * 720}deg) rotateZ(${turn * 360}deg) ${UP[face]}`

/** How the dice lie before the first throw of a round. */
const RESTING = [5, 3, 6, 2, 4]

interface YahtzeeTrayProps {
  dice: readonly number[] | null
  held: readonly boolean[]
  /** What the coach would hold. */
  suggested: readonly boolean[] | null
  /** How often each die was thrown. */
  turns: readonly number[]
  shaking: boolean
  rolling: boolean
  /** How many yahtzees have fallen here; each is cheered. */
  yahtzees: number
  onHold: (die: number) => void
  onThrow: () => void
  ref: Ref<HTMLDivElement>
}

/** Five dice on felt. Those that are held stand in line, the others lie as they fell. */
export function YahtzeeTray({ dice, held, suggested, turns, shaking, rolling, yahtzees, onHold, onThrow, ref }: YahtzeeTrayProps) {
  const t = useT()
  const num = useNum()
  const skin = useDiceSkin()
  /** Five dice are many layers: a weak phone does without the filling of their corners. */
  const lite = usePerfMode() === 'lite'
  useEdgeDrags(!rolling)
  const finger = useRef<{ id: number; y: number } | null>(null)
  const flicked = useRef(false)

  function lift({ pointerId, clientY }: PointerEvent): void {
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
      onPointerUp={lift}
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
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: a die is its place
            key={die}
            type="button"
            aria-pressed={isHeld}
            aria-label={face === null ? t('yz.rollFirst') : num(face)}
            className={cn('yz-slot', isHeld && 'is-held')}
            // A die that was flicked isn't held too, and before the first throw there is nothing to hold.
            onClick={() => flicked.current || (face === null ? onThrow() : onHold(die))}
          >
            <span
              className={cn('yz-die', !isThrown && `shows-${shown}`)}
              style={
                {
                  '--k': die,
                  '--askew': `${((die * 37 + turn * 53) % 17) - 8}deg`,
                  '--lying': lying(shown, turn),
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
          </button>
        )
      })}
      {yahtzees > 0 && (
        <b key={yahtzees} role="status" className="yz-cheer">
          {t('yz.yahtzee')}
        </b>
      )}
    </div>
  )
}
