import { type CSSProperties, memo, useLayoutEffect, useRef, useState } from 'react'
import { prefersReducedMotion, usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useList, useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { cellCenter, ludoYardCenter } from '../rules/ludoGrid'
import { ludoTarget, moveLudoPawn } from '../rules/ludoRules'
import { LUDO_SEAT_COLORS, seatColor, spinFor } from '../rules/ludoSeats'
import { type LudoState, ludoSeatToMove } from '../rules/ludoState'
import { type LudoPawnSet, PAWN_RATIO, pawnArt } from '../stall/ludoPawnSets'
import type { BoardPoint, LudoTheme } from '../stall/ludoThemes'
import { animatePawns, captureDelay } from './animatePawns'
import { LudoTiles } from './LudoTiles'
import { type LudoMotion, motionBetween, STEP_MS } from './ludoMotion'
import type { LudoTable } from './ludoTable'
import { pawnPlace } from './pawnWords'
import { type PlacedPawn, placePawns, touchArea, turnPoint } from './placePawns'
import { SeatMark } from './SeatMark'
import { useArt } from './useArt'
import './LudoBoard.css'

interface LudoBoardProps {
  state: LudoState
  theme: LudoTheme
  pawns: LudoPawnSet
  /** The seat whose corner is at the bottom left. */
  me: number
  /** It's the user's turn, so the board is highlighted. */
  mine: boolean
  /** Called with the tapped pawn. Without it, no pawn is selectable. */
  onPick?: (pawn: number) => void
  /** The reward for the last capture. */
  pay: LudoTable['pay']
  /** Changes when the state was replaced instead of continued. Then nothing is animated. */
  jump: number
}

/** The latest movement. Changes that move no pawn keep it. */
function useLudoMotion(state: LudoState, jump: number): LudoMotion | null {
  const [seen, setSeen] = useState<{ state: LudoState; jump: number; motion: LudoMotion | null }>({ state, jump, motion: null })
  if (seen.state !== state || seen.jump !== jump)
    setSeen({ state, jump, motion: jump === seen.jump ? (motionBetween(seen.state, state) ?? seen.motion) : null })
  return seen.motion
}

const percent = (share: number) => `${(share * 100).toFixed(3)}%`
const placeOf = ([u, v]: BoardPoint): CSSProperties => ({ left: percent(u), top: percent(v) })

/** The board with its pawns, which the user moves by tapping them. */
export function LudoBoard({ state, theme, pawns, me, mine, onPick, pay, jump }: LudoBoardProps) {
  const motion = useLudoMotion(state, jump)
  const still = usePrefersReducedMotion()
  const spin = spinFor(me)
  const [left, top, width, height] = theme.field
  /** The last movement whose pawn has arrived. */
  const [landed, setLanded] = useState<LudoMotion | null>(null)
  const walker = motion === landed ? undefined : motion?.walk?.key
  const placed = placePawns(state, theme, spin, walker)
  const offered = onPick ? placed.filter(({ movable }) => movable) : []
  const style = {
    '--slab': theme.slab,
    '--rim': theme.rim[0],
    '--rim-lit': theme.rim[1],
    '--rim-deep': theme.rim[2],
    '--pawn-foot': percent(pawns.foot),
    '--pawn-ratio': PAWN_RATIO,
  } as CSSProperties
  /** Only set on the elements that need it. On the whole board, this inherited colour would recalculate all its styles in every turn. */
  const turn = { '--turn': seatColor(ludoSeatToMove(state)) } as CSSProperties
  const field = { left: percent(left), top: percent(top), width: percent(width), height: percent(height) }
  return (
    <div dir="ltr" className={cn('ludo-board', mine && 'is-mine')} style={style}>
      <span aria-hidden="true" className="ludo-lit" style={turn} />
      <BoardArt board={theme.board} spin={spin} field={field} />
      <div className="absolute" style={field}>
        {state.seats.map((seat) => (
          <span key={seat} className="ludo-yard" style={placeOf(turnPoint(ludoYardCenter(seat), spin))}>
            <SeatMark seat={seat} />
          </span>
        ))}
        {motion?.walk && <LudoTrail key={motion.walk.key + motion.walk.cells.join(' ')} walk={motion.walk} spin={spin} />}
        {still &&
          placed.map(
            ({ key, seat, u, v }) =>
              motion?.entered.includes(key) && (
                <span key={key} className="ludo-trail" style={{ ...placeOf([u, v]), background: seatColor(seat) }} />
              ),
          )}
        {offered.map(({ key, u, v }) => (
          <span key={key} className="ludo-ring" style={{ ...turn, ...placeOf([u, v]) }} />
        ))}
        {offered.map(({ key, pawn }) => (
          <Target key={key} state={state} pawn={pawn} spin={spin} turn={turn} />
        ))}
        <LudoPawnLayer
          state={state}
          me={me}
          placed={placed}
          pawns={pawns}
          motion={motion}
          spin={spin}
          onLanding={setLanded}
          onPick={onPick}
        />
        {motion && motion.taken.length > 0 && <LudoCaptures motion={motion} pawns={pawns} spin={spin} pay={pay} />}
      </div>
    </div>
  )
}

/** The drawn board is visible at once. The image covers it after loading. */
const BoardArt = memo(function BoardArt({ board, spin, field }: { board: string | null; spin: number; field: CSSProperties }) {
  const [shown, setShown] = useState<string | null>(null)
  const art = useArt(board)
  return (
    <div className={cn('ludo-slab', board !== null && shown === board && 'is-covered')} style={{ rotate: `${spin * 90}deg` }}>
      <div className="absolute" style={field}>
        <LudoTiles />
      </div>
      {art && <img key={board} src={art} alt="" draggable={false} className="ludo-art" onLoad={() => setShown(board)} />}
    </div>
  )
})

/** Lights up each field that the pawn leaves. */
function LudoTrail({ walk, spin }: { walk: NonNullable<LudoMotion['walk']>; spin: number }) {
  return walk.cells.slice(0, -1).map((cell, k) => (
    <span
      key={cell.join()}
      className="ludo-trail"
      style={{
        ...placeOf(turnPoint(cellCenter(cell), spin)),
        background: seatColor(walk.seat),
        animationDelay: `${(k + 0.6) * STEP_MS}ms`,
      }}
    />
  ))
}

function Target({ state, pawn, spin, turn }: { state: LudoState; pawn: number; spin: number; turn: CSSProperties }) {
  const cell = ludoTarget(state, pawn)
  return cell && <span className="ludo-target" style={{ ...turn, ...placeOf(turnPoint(cellCenter(cell), spin)) }} />
}

interface PawnLayerProps {
  state: LudoState
  me: number
  placed: readonly PlacedPawn[]
  pawns: LudoPawnSet
  motion: LudoMotion | null
  spin: number
  onLanding: (motion: LudoMotion) => void
  onPick?: (pawn: number) => void
}

function LudoPawnLayer({ state, me, placed, pawns, motion, spin, onLanding, onPick }: PawnLayerProps) {
  const t = useT()
  const list = useList()
  const num = useNum()
  const layer = useRef<HTMLDivElement>(null)
  /**
   * Width of a field in px, measured in advance. Measuring it when a pawn starts to move would cause a layout of the whole page in that
   * frame.
   */
  const cell = useRef(0)
  useLayoutEffect(() => {
    const watcher = new ResizeObserver(([entry]) => {
      cell.current = entry!.contentRect.width / 15
    })
    watcher.observe(layer.current!)
    return () => watcher.disconnect()
  }, [])
  useLayoutEffect(() => {
    if (!motion || !layer.current) return
    if (prefersReducedMotion()) onLanding(motion)
    else return animatePawns(layer.current, cell.current, motion, spin, () => onLanding(motion))
  }, [motion, spin, onLanding])
  const choice = placed.filter(({ movable }) => movable)
  return (
    <div ref={layer} className="absolute inset-0">
      {placed.map(({ key, seat, pawn, progress, u, v, movable, stack }) => {
        const place = pawnPlace(seat, progress, me)
        const offered = movable ? onPick : undefined
        const takes = offered && moveLudoPawn(state, pawn).events.some((event) => event.t === 'capture')
        const itself = t(`ludo.pawn.${LUDO_SEAT_COLORS[seat]!}`, { n: num(pawn + 1) })
        const name = list([itself, t(place.key, { n: num(place.n) }), takes && t('ludo.pawn.takes')])
        return (
          <LudoPawn
            key={key}
            id={key}
            name={name}
            seat={seat}
            pawn={pawn}
            u={u}
            v={v}
            stack={stack}
            art={pawnArt(pawns, seat)}
            touch={offered && touchArea({ u, v }, choice)}
            onPick={offered}
          />
        )
      })}
    </div>
  )
}

interface LudoPawnProps {
  id: string
  name: string
  seat: number
  pawn: number
  u: number
  v: number
  stack: number
  art: string
  /** Its touch area, if the user can select it. */
  touch?: string
  onPick?: (pawn: number) => void
}

const LudoPawn = memo(function LudoPawn({ id, name, seat, pawn, u, v, stack, art, touch, onPick }: LudoPawnProps) {
  const num = useNum()
  return (
    <PlainButton
      data-pawn={id}
      aria-label={name}
      disabled={!onPick}
      className="ludo-pawn"
      // The element is as large as a field, so percentages are fractions of a field. Lower pawns are in front, and in a stack the one with
      // the number.
      style={
        {
          translate: `${((u * 15 - 0.5) * 100).toFixed(1)}% ${((v * 15 - 0.5) * 100).toFixed(1)}%`,
          zIndex: Math.round(v * 90) + (stack > 1 ? 4 : 0),
          '--touch': touch,
        } as CSSProperties
      }
      onClick={() => onPick?.(pawn)}
    >
      <span className="pawn-shade" />
      <span className="pawn-art">
        <img src={art} alt="" draggable={false} />
        <SeatMark seat={seat} />
      </span>
      {stack > 1 && <b className="pawn-stack">{num(stack)}</b>}
    </PlainButton>
  )
})

const SHARDS = [0, 1, 2, 3, 4]

interface CapturesProps {
  motion: LudoMotion
  pawns: LudoPawnSet
  spin: number
  pay: LudoTable['pay']
}

/** A captured pawn bursts when the other one lands, and the reward rises from there. */
function LudoCaptures({ motion, pawns, spin, pay }: CapturesProps) {
  const animationDelay = `${captureDelay(motion)}ms`
  return motion.taken.map(({ key, seat, cell }) => (
    <span key={key + cell.join()} className="ludo-hit" style={{ ...placeOf(turnPoint(cellCenter(cell), spin)), color: seatColor(seat) }}>
      <span className="ludo-shock" style={{ animationDelay }} />
      {SHARDS.map((shard) => (
        <img key={shard} src={pawnArt(pawns, seat)} alt="" className={`ludo-shard shard-${shard}`} style={{ animationDelay }} />
      ))}
      {pay?.victim === seat && (
        <b key={pay.n} className="ludo-pay passes">
          <CurrencySum currency="coin" value={pay.coins} size={18} plus />
        </b>
      )}
    </span>
  ))
}
