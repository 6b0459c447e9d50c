/*
 * Shows one seat of a match, drawn the same way for the user, an opponent, a bot or a player being
 * watched. What differs comes from `view` and from the two optional callbacks: without `onOpen`
 * the chip has no button for the player. It keeps no state, so pips, score and the turn marker
 * follow the current `view`.
 */
import { Bot } from 'lucide-react'
import { useDigits, useT } from '#/core/i18n/hooks'
import type { ReactionId } from '#/games/platform/reactions/gameReactions'
import { PlayerButton } from '#/games/platform/reactions/PlayerButton'
import { SeatFace } from '#/games/platform/reactions/SeatFace'
import type { ReactionFlight } from '#/games/platform/reactions/useReactionOverlay'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { StyledName } from '#/ui/identity/StyledName'
import { cn } from '#/ui/kit/cn'
import { type NardSide, pipCount } from '../rules/nardBoard'
import type { NardView } from './useNardView'

interface NardSeatChipProps {
  view: NardView
  side: NardSide
  flights: readonly ReactionFlight[]
  /** For the user's own seat: sends a reaction. */
  onReact?: (id: ReactionId) => void
  /** For another user: opens what the user can do about them. */
  onOpen?: () => void
}

/** A player with their colour, remaining pips and score. */
export function NardSeatChip({ view, side, flights, onReact, onOpen }: NardSeatChipProps) {
  const t = useT()
  const digits = useDigits()
  const { board, me, watching, seats, state } = view
  // `person` can be missing, as for a bot. The bot icon also needs a name; without one the place
  // stays blank.
  const { name, person } = seats[side]
  // Spectators see the real name on both seats, since neither is theirs. The section's label uses
  // `name` in either case.
  const shown = side === me && !watching ? t('nard.you') : name
  const { phase, turn, match } = state
  const off = board.off[side]
  // Neither seat is marked during the opening, while a double is being answered or after the end,
  // even though `turn` still has a value.
  const active = turn === side && (phase === 'roll' || phase === 'move')
  // The checker image follows `side`, not the viewer, so side 0 is ivory for both players. The
  // score is left out when one point wins the match.
  return (
    <section aria-label={name} className={cn('table-lip nard-seat relative', active && 'is-active')}>
      <SeatFace flights={flights} onSend={onReact}>
        {person ? <PersonAvatar person={person} size={40} eager /> : <span className="nard-bot">{name && <Bot size={22} />}</span>}
      </SeatFace>
      <img src={`/game/nard/checker-${side === 0 ? 'ivory' : 'ebony'}.webp`} alt="" width={22} height={22} draggable={false} />
      <span className="min-w-0 flex-1">
        <StyledName gold={person?.gold} look={person?.style ?? undefined} className="h3 block w-fit max-w-full truncate leading-5">
          {shown}
        </StyledName>
        <span className="tiny table-quiet block truncate">
          {t('nard.pips', { n: digits(pipCount(board, side)) })}
          {off > 0 && ` · ${t('nard.off', { n: digits(off) })}`}
        </span>
      </span>
      {match.target > 1 && (
        <b dir="ltr" className="h1">
          {digits(match.score[side])}
          <span className="small table-quiet font-normal"> / {digits(match.target)}</span>
        </b>
      )}
      {onOpen && <PlayerButton name={name} onClick={onOpen} className="rounded-[20px]" />}
    </section>
  )
}
