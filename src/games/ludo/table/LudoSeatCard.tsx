/*
 * Draws one player's card from plain props: picture with turn ring and level, captures, name, a
 * pip for each pawn, coins and a small die. It holds no state of its own, so the parent decides
 * whose turn it is, which die rolls and whether the card can be opened. The corner sets the
 * column, and `order` staggers the entrance. The card is a single button, so its spoken label
 * gathers what is otherwise shown as small signs.
 */
import { Bot, DoorOpen, Flag, type LucideIcon, WifiOff } from 'lucide-react'
import { type CSSProperties, memo } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { kindOf } from '#/core/rules/styleCatalogue'
import type { DiceSkin } from '#/games/dice/diceSkins'
import { LudoDie } from '#/games/dice/LudoDie'
import type { MatchPresence } from '#/games/platform/match/gameMatch'
import { Avatar } from '#/ui/identity/Avatar'
import { StyledName } from '#/ui/identity/StyledName'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { pictureName } from '#/ui/kit/pictures/pictureName'
import type { LudoCorner } from '../rules/ludoSeats'
import { LudoTurnRing } from './LudoTurnRing'
import { SeatMark } from './SeatMark'
import type { LudoPlayer } from './useLudoPlayers'

/** Marks the number of captured pawns. */
const SkullMark = () => (
  <svg viewBox="0 0 11 11" width="11" height="11" fill="currentColor" aria-hidden="true">
    <path d="M5.5.5a4.3 4.3 0 0 0-2.7 7.7v1.4c0 .5.4.9.9.9h3.6c.5 0 .9-.4.9-.9V8.2A4.3 4.3 0 0 0 5.5.5Z" />
    <path d="M3.8 4a1 1 0 1 0 0 2 1 1 0 0 0 0-2Zm3.4 0a1 1 0 1 0 0 2 1 1 0 0 0 0-2Z" fill="#2a1018" />
  </svg>
)

/**
 * A presence without an entry here still gets its marker and its translated name, just without an
 * icon.
 */
const ABSENCE_SIGNS: Partial<Record<MatchPresence, LucideIcon>> = { auto: Bot, away: WifiOff, out: DoorOpen, gone: Flag }

/**
 * The card is memoised, and memo compares props by identity. Objects and callbacks such as
 * `player`, `roll` and `onOpen` must keep their reference while unchanged, or the card renders
 * again each time.
 */
interface LudoSeatCardProps {
  player: LudoPlayer
  corner: LudoCorner
  /** Position in the order in which the cards appear. */
  order: number
  /** It is this player's turn. */
  active: boolean
  /** This player's die is still rolling. */
  throwing: boolean
  /**
   * Passed on to the ring to identify the turn. The table view builds it from `jump` and the turn,
   * so it differs as soon as either changes.
   */
  turnKey: string
  steps: number
  kills: number
  /**
   * Hidden at zero. The amount is also the React key of its element, so a new amount mounts a
   * fresh element instead of updating the old one.
   */
  coins: number
  presence?: MatchPresence
  /**
   * Fills the pips from the start: with 2 of 4 pawns home, pips 0 and 1 are marked and pips 2 and
   * 3 are not.
   */
  home: number
  pawns: number
  roll: { value: number; turn: number }
  skin: DiceSkin
  /** The player has captured more pawns than any other. */
  wanted: boolean
  /**
   * Without it, the button is disabled and has no label of its own.
   */
  onOpen?: (player: LudoPlayer) => void
}

/** A player's card at their corner of the board. */
export const LudoSeatCard = memo(function LudoSeatCard(props: LudoSeatCardProps) {
  const { player, corner, order, active, throwing, turnKey, steps, kills, coins, presence, home, pawns, roll, skin, wanted, onOpen } = props
  const t = useT()
  const num = useNum()
  // Corners are named with the side last, so the ending alone picks column 2 for the right and
  // column 1 for the left, in both rows.
  const right = corner.endsWith('right')
  const AbsenceSign = presence && ABSENCE_SIGNS[presence]
  // Missing presence and zero counts leave undefined or false in the list, which `filter(Boolean)`
  // removes before joining. A present player with 2 captures and no coins gets two parts and a
  // single dash.
  const labelParts = [
    t('ludo.player.openActions', { name: player.name }),
    presence && t(`ludo.presence.${presence}`),
    kills > 0 && t('ludo.end.kills', { n: num(kills) }),
    coins > 0 && t('ludo.coins.match', { n: num(coins) }),
  ]
  // Each position adds 90 ms to the entrance, so order 0 starts at once and order 3 after 270 ms.
  return (
    <PlainButton
      disabled={!onOpen}
      aria-label={onOpen && labelParts.filter(Boolean).join(' — ')}
      className={cn('ludo-seat table-lip', right && 'is-right', active && 'is-active')}
      style={{ '--seat': player.color, gridColumn: right ? 2 : 1, animationDelay: `${order * 90}ms` } as CSSProperties}
      feel="select"
      onClick={() => onOpen?.(player)}
    >
      <span className="seat-face">
        <Avatar src={player.src} fallback={player.fallback} gold={player.gold} aura={kindOf(player.style?.aura)} size={40} eager />
        <LudoTurnRing turnKey={turnKey} active={active} steps={steps} />
        <LevelBadge level={player.level} size={22} className="seat-level" />
        {kills > 0 && (
          <b className="seat-kills" data-wanted={wanted || undefined} title={wanted ? t('ludo.wanted') : undefined}>
            <SkullMark />
            {num(kills)}
          </b>
        )}
      </span>
      <span className="min-w-0 flex-1">
        <span className="seat-name">
          {presence && (
            <i data-presence={presence} {...pictureName(t(`ludo.presence.${presence}`))}>
              {AbsenceSign && <AbsenceSign size={13} />}
            </i>
          )}
          {/* Truncated at the end of the name, whatever its text direction. */}
          <StyledName gold={player.gold} look={player.style ?? undefined} className="truncate">
            {player.name}
          </StyledName>
          {player.seal && <VerifiedBadge kind={player.seal} size={14} />}
        </span>
        <span className="seat-pips">
          <SeatMark seat={player.seat} />
          {Array.from({ length: pawns }, (_, pawn) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the pawn
            <i key={pawn} data-home={pawn < home || undefined} />
          ))}
          {coins > 0 && (
            <b key={coins} {...pictureName(t('ludo.coins.match', { n: num(coins) }))} className="seat-coins">
              <CoinArt size={13} />
              {num(coins)}
            </b>
          )}
        </span>
      </span>
      <LudoDie small value={roll.value} turn={roll.turn} rolling={throwing} skin={skin} className="seat-die" />
    </PlainButton>
  )
})
