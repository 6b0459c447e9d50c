import { useEffect } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { useLocale, useT } from '#/core/i18n/hooks'
import { ReactionOverlay } from '#/games/platform/reactions/ReactionOverlay'
import type { ReactionFlight } from '#/games/platform/reactions/useReactionOverlay'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { ChessPlayerBar } from '../table/ChessPlayerBar'
import { playChessSound } from '../table/chessSound'
import { clockText, dailyClockText } from '../table/clockText'
import type { Material } from '../table/material'
import { type ChessMatchState, colorOf, seatClock } from './chessMatchState'
import { useTimeLeft } from './useTimeLeft'
import './online.css'

interface SeatBarProps {
  match: ChessMatchState
  seat: number
  /** This is the user's own seat. */
  mine: boolean
  material: Material
  flights: readonly ReactionFlight[]
  phrase?: { n: number; text: string }
  onOpen: (person: Person) => void
}

/** A player of an online game with their clock, reactions and phrases. */
export function SeatBar({ match, seat, mine, material, flights, phrase, onOpen }: SeatBarProps) {
  const t = useT()
  const locale = useLocale()
  const me = useMePerson()
  const view = match.view!
  const user = view.players.find((player) => player.seat === seat)?.user
  const person = toPersonCached(user)
  const shown = mine ? me : person

  const runs = seatClock(match, seat, 0)?.running ?? false
  const left = useTimeLeft(runs ? view.deadline : null)
  const clock = seatClock(match, seat, left)
  const low = clock?.low ?? false
  // Silent in the last tenth of a second, because the sound of the game's end follows.
  useEffect(() => {
    if (mine && low && left > 100) playChessSound('low')
  }, [mine, low, left])

  const presence = view.presence[seat]
  const [own, other] = seat === 0 ? [material.w, material.b] : [material.b, material.w]
  return (
    <div className="relative">
      <ChessPlayerBar
        p={{
          name: shown?.name ?? '—',
          person: shown,
          level: user?.level ?? null,
          color: colorOf(seat),
          here: presence === undefined || presence === 'here' || presence === 'auto',
          taken: seat === 0 ? material.takenByW : material.takenByB,
          lead: Math.max(0, own - other),
        }}
        you={mine}
        clock={clock && (view.tc === 'daily' ? dailyClockText(clock.left, t, locale) : clockText(clock.left, locale))}
        running={clock?.running}
        low={low}
        onTap={!mine && person ? () => onOpen(person) : undefined}
        avatar={
          <span className="relative block">
            <PersonAvatar person={shown ?? {}} size={40} eager className="block" />
            <ReactionOverlay items={flights} />
          </span>
        }
      />
      {phrase && (
        <p key={phrase.n} role="status" className="chess-said passes">
          {phrase.text}
        </p>
      )}
    </div>
  )
}
