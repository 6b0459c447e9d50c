import { type CSSProperties, type PointerEvent, useRef } from 'react'
import { useDigits, usePercent, useT } from '#/core/i18n/hooks'
import type { DiceSkin } from '#/games/dice/diceSkins'
import { LudoDie } from '#/games/dice/LudoDie'
import { DRAG_FROM_PX, useEdgeDrags } from '#/games/platform/useEdgeDrags'
import { cn } from '#/ui/kit/cn'
import { pictureName } from '#/ui/kit/pictures/pictureName'
import { NARD_BAR, NARD_OFF, type NardSide } from '../rules/nardBoard'
import { columnX, layoutPositions, NARD_GEOMETRY, type NardPlace, nardHitTest, pointSlot, stackY } from './nardGeometry'
import { checkerSide, type NardLayout } from './nardLayout'
import { dieSpent } from './nardMove'
import type { NardDice } from './nardTable'
import { useLastMoves } from './useLastMoves'

/** A dragged checker is held above the pointer, so that the finger doesn't cover it. */
const LIFT = NARD_GEOMETRY.checker
/** If this many of the 36 rolls hit a single checker (40 %), its risk counts as high. */
const HIGH_RISK = 36 * 0.4

interface NardCheckersProps {
  layout: NardLayout
  me: NardSide
  /** The point of the selected checker. */
  selected: number | null
  /** Where the selected checker may go; -1 is off the board. */
  targets: readonly number[]
  /** Points with a checker that can move. */
  movable: ReadonlySet<number>
  /** How many of the 36 rolls hit each single checker, by its point. */
  risk: ReadonlyMap<number, number> | null
  dice: (NardDice & { turn: number; rolling: boolean; skin: DiceSkin }) | null
  cube: { value: number; owner: NardSide | -1 } | null
  onTap: (place: NardPlace) => void
  /** Returns whether the move was made. */
  onDrag: (from: number, to: NardPlace) => boolean
  /** Checkers change places without animation. */
  snap?: boolean
}

/** Positions an element, in the board's units. */
const positionStyle = (x: number, y: number, z?: number) => ({ '--x': x, '--y': y, zIndex: z }) as CSSProperties

interface Held {
  from: number
  id: number
  checker: HTMLElement
  x: number
  y: number
  moved: boolean
}

/** The moving parts of the board, and its touch handling. */
export function NardCheckers(props: NardCheckersProps) {
  const { layout, me, selected, targets, movable, risk, dice, cube, onTap, onDrag, snap = false } = props
  const t = useT()
  const digits = useDigits()
  const percent = usePercent()
  useEdgeDrags(movable.size > 0)
  const held = useRef<Held | null>(null)
  const moves = useLastMoves(layout, dice?.turn, snap)
  const places = layoutPositions(layout, me)
  const topChecker = (point: number) => (point === NARD_BAR ? layout.bar[me] : layout.pts[point]!).at(-1)
  const movers = new Set([...movable].map(topChecker))
  const lifted = selected === null ? undefined : topChecker(selected)

  /** The place on the board under the pointer, or `above` units higher. */
  function placeUnder({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>, above = 0): NardPlace {
    const box = currentTarget.getBoundingClientRect()
    const unit = box.width / NARD_GEOMETRY.width
    return nardHitTest((clientX - box.left) / unit, (clientY - box.top) / unit - above, me)
  }

  function handlePress(event: PointerEvent<HTMLElement>): void {
    if (!event.isPrimary || held.current) return
    const place = placeUnder(event)
    if (place === 'tray' || targets.includes(place) || !movable.has(place)) {
      onTap(place)
      return
    }
    const id = topChecker(place)!
    const checker = event.currentTarget.querySelector<HTMLElement>(`[data-id="${id}"]`)!
    held.current = { from: place, id, checker, x: event.clientX, y: event.clientY, moved: false }
    event.currentTarget.setPointerCapture(event.pointerId)
  }

  function handleDrag(event: PointerEvent<HTMLElement>): void {
    const { current: hand } = held
    if (!hand || !event.isPrimary) return
    if (!hand.moved) {
      if (Math.hypot(event.clientX - hand.x, event.clientY - hand.y) < DRAG_FROM_PX) return
      hand.moved = true
      hand.checker.dataset.held = ''
      if (selected !== hand.from) onTap(hand.from)
    }
    const box = event.currentTarget.getBoundingClientRect()
    const half = (box.width / NARD_GEOMETRY.width) * (NARD_GEOMETRY.checker / 2)
    // Half a checker centres it, a whole one lifts it above the pointer.
    hand.checker.style.translate = `${event.clientX - box.left - half}px ${event.clientY - box.top - half * 3}px`
  }

  function handleRelease(event: PointerEvent<HTMLElement>): void {
    const { current: hand } = held
    if (!hand || !event.isPrimary) return
    held.current = null
    if (!hand.moved) {
      if (event.type === 'pointerup') onTap(hand.from)
      return
    }
    const target = placeUnder(event, LIFT)
    // If there was only one possible move, it was made when the drag began.
    const waits = topChecker(hand.from) === hand.id
    if (waits && event.type === 'pointerup') onDrag(hand.from, target === NARD_BAR ? hand.from : target)
    delete hand.checker.dataset.held
    hand.checker.style.translate = ''
  }

  /** The place of one more checker on a point. */
  function nextPlaceStyle(point: number, count: number): CSSProperties {
    const { top, column } = pointSlot(point, me)
    return positionStyle(columnX(column), stackY(top, Math.min(count, 4), Math.min(count + 1, 5)))
  }

  return (
    <div
      {...pictureName(t('game.nard'))}
      className="nard-play"
      data-snap={snap || undefined}
      onPointerDown={handlePress}
      onPointerMove={handleDrag}
      onPointerUp={handleRelease}
      onPointerCancel={handleRelease}
    >
      {targets.map((target) => {
        if (target === NARD_OFF) return <i key={target} className="nard-off" />
        const ownCount = layout.pts[target]!.filter((id) => checkerSide(id) === me).length
        return <i key={target} className="nard-target" style={nextPlaceStyle(target, ownCount)} />
      })}
      {[...new Set(moves.values())].map((from) => {
        const left = layout.pts[from]
        return left && <i key={from} className="nard-left" style={nextPlaceStyle(from, left.length)} />
      })}

      {places.map(({ x, y, z, onEdge }, id) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the checker
          key={id}
          data-id={id}
          className={cn(
            'nard-checker',
            checkerSide(id) === 1 && 'is-dark',
            onEdge && 'is-on-edge',
            moves.has(id) && 'has-moved',
            movers.has(id) && 'is-movable',
            id === lifted && 'is-lifted',
          )}
          style={positionStyle(x, y, id === lifted ? z + 50 : z)}
        />
      ))}

      {layout.pts.map((ids, point) => {
        if (ids.length <= 5) return null
        const { x, y } = places[ids.at(-1)!]!
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: their order never changes
          <b key={point} className={cn('nard-count', checkerSide(ids[0]!) === 1 && 'is-dark')} style={positionStyle(x, y)}>
            {digits(ids.length)}
          </b>
        )
      })}

      {risk &&
        [...risk].map(([point, rolls]) => {
          if (!rolls) return null
          const { top, column } = pointSlot(point, me)
          const y = stackY(top, 0, 1) + (top ? 0.78 : -0.78)
          return (
            <b key={point} className={cn('nard-risk', rolls >= HIGH_RISK && 'is-high')} style={positionStyle(columnX(column), y)}>
              {percent((rolls / 36) * 100)}
            </b>
          )
        })}

      {dice && (
        <div className="nard-dice" style={positionStyle(dice.side === me ? 8.92 : 1.97, 5.65)}>
          {dice.values.map((value, k) => (
            <span key={k === 0 ? 'first' : 'second'} className={cn(!dice.rolling && dieSpent(dice, k) && 'is-spent')}>
              <LudoDie value={value} turn={dice.turn + k} rolling={dice.rolling} skin={dice.skin} />
            </span>
          ))}
          {dice.values[0] === dice.values[1] && !dice.rolling && dice.left.length > 0 && <b>×{digits(dice.left.length)}</b>}
        </div>
      )}

      {cube && (
        <b
          className="nard-cube"
          style={positionStyle(NARD_GEOMETRY.trayX, 6.27 + (cube.owner === -1 ? 0 : cube.owner === me ? 1.15 : -1.15))}
        >
          {digits(cube.owner === -1 ? 64 : cube.value)}
        </b>
      )}
    </div>
  )
}
