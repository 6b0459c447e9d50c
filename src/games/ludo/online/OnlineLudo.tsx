/*
 * Runs one online match on screen, for a player or a spectator. The table store is made once and
 * handed to `followLudo`, which reports matches, the result and a forced exit through three
 * callbacks; the view draws from that same store. Reactions take a separate path: a player's face
 * flies from their place, a spectator's goes to the stands. Leaving a running match as a player
 * first passes through a sheet, and the result picks one of two end screens.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useStore } from 'zustand'
import { useMePerson, useMyUserId } from '#/account/ownIdentity'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { seekPath } from '#/games/platform/gamePaths'
import type { GameMatch, MatchResult } from '#/games/platform/match/gameMatch'
import { MatchLoading } from '#/games/platform/match/MatchLoading'
import { sendMatchReaction } from '#/games/platform/match/matchCalls'
import { onMatchReaction } from '#/games/platform/match/matchEvents'
import { prizeOf } from '#/games/platform/match/matchPrize'
import { useNetQuality } from '#/games/platform/match/netQuality'
import { PlayerReport } from '#/games/platform/reactions/PlayerReport'
import { useReactionOverlay } from '#/games/platform/reactions/useReactionOverlay'
import { fieldsOf } from '#/lib/readFields'
import { toPersonCached } from '#/people/toPersonCached'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useBackClose } from '#/ui/navigation/backStack'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { OWN_SEAT } from '../rules/ludoSeats'
import { newLudoGame } from '../rules/ludoState'
import { useLudoSet } from '../stall/ludoLoadout'
import { LUDO_THEMES } from '../stall/ludoThemes'
import { LeaveLudoSheet } from '../table/LeaveLudoSheet'
import { LudoEndScreen, LudoMatchEnd } from '../table/LudoEndScreen'
import { LudoPlace } from '../table/LudoPlace'
import { LudoTableView } from '../table/LudoTableView'
import { type LudoEnd, ludoStandings, placesIn, surrenderLudo, takeLudoPrize } from '../table/ludoResults'
import { openLudoTable } from '../table/ludoTable'
import { reactionStart } from '../table/reactionStart'
import { useLudoPlayers } from '../table/useLudoPlayers'
import { followLudo, type LudoMatch } from './followLudo'
import { LudoStands } from './LudoStands'
import { useLudoCrowd } from './useLudoCrowd'

const NO_CUP_MS = 4000

interface OnlineLudoProps {
  id: number
  /** The user only watches, even if it is their own match. */
  watch: boolean
}

/** An online match. */
export function OnlineLudo({ id, watch }: OnlineLudoProps) {
  const t = useT()
  const locale = useLocale()
  const navigate = useNavigate()
  /** `noCup`: the user wanted to play for a cup, but the opponent's table has none. */
  const { state } = useLocation()
  const myId = useMyUserId()
  const myself = useMePerson()
  const worn = useLudoSet(({ boards }) => boards)
  const slow = useNetQuality((quality) => quality.slow)
  // Made once, in the state initializer, so that renders don't replace the store. The one-seat
  // game only fills the time until the server's board arrives: with one seat `isLudoOver` is true
  // at once (0 >= 1 - 1), so it is nobody's turn and nothing can be rolled.
  const [table] = useState(() => openLudoTable({ game: newLudoGame([OWN_SEAT], 0), me: OWN_SEAT, watching: watch }))
  const [match, setMatch] = useState<GameMatch | null>(null)
  const [playing, setPlaying] = useState<LudoMatch | null>(null)
  // Seat and role are read from the store and not from the props, because `replace` can change
  // both when a board comes in.
  const me = useStore(table.store, (now) => now.me)
  const watching = useStore(table.store, (now) => now.watching)
  const ranking = useStore(table.store, (now) => now.game.ranking)
  // The list goes by seat number, so it has four places even if fewer people play. `players[seat]`
  // and `players[me]` below depend on that order.
  const players = useLudoPlayers({
    people: [0, 1, 2, 3].map((seat) => toPersonCached(match?.players.find((player) => player.seat === seat)?.user)),
    own: watching ? null : me,
    online: true,
  })
  const [flights, throwFace] = useReactionOverlay()
  const { stands, count, showCheer } = useLudoCrowd(id)
  const [leaving, setLeaving] = useState(false)
  const [reporting, setReporting] = useState(false)
  const [end, setEnd] = useState<LudoEnd | null>(null)

  const toGames = () => leaveTo(navigate, '/game')

  /** The match was already over when this screen opened, so its reward and history entry exist. */
  const settled = useRef<boolean | null>(null)
  // Only the first read decides `settled`. If later reads did too, a match that ends while it is
  // open would look settled, and `takeLudoPrize` would be skipped. The message about the cup also
  // belongs to that first read, so it isn't repeated with each update.
  const handleMatch = useEffectEvent((read: GameMatch) => {
    if (settled.current === null) {
      settled.current = read.result !== null
      if (fieldsOf(state).noCup === true) table.showMessage('ludo.say.noCup', NO_CUP_MS)
    }
    setMatch(read)
  })
  // Ends in one of three ways: spectators and void matches get zeros, a settled match shows its
  // prize without taking it again, and a match that ended on this screen goes through
  // `takeLudoPrize`.
  const showResult = useEffectEvent((result: MatchResult) => {
    const { game } = table.store.getState()
    // Asks the handle for the kills, not the store: the store's count lags until a capture has
    // been shown, and the result may come before that.
    const standings = ludoStandings(game, table.kills(), placesIn(game, match?.players ?? [], result))
    if (watching || result.void) return setEnd({ standings, coins: 0, xpBefore: 0, xp: 0, void: result.void })
    const prize = prizeOf(result)
    if (settled.current) setEnd({ standings, ...prize, xpBefore: null })
    else setEnd(takeLudoPrize({ players, standings, me, ...prize, match: id }))
  })
  // A given path replaces this entry in the history, so going back doesn't lead into the match
  // that was just left.
  const leaveMatch = useEffectEvent((path?: string) => (path ? navigate(path, { replace: true }) : toGames()))
  // The callbacks are effect events, so they see the latest render without being dependencies.
  // Otherwise each new `match` or `players` would stop following and start again.
  useEffect(() => {
    const followed = followLudo(id, table, watch, {
      onMatch: (read) => handleMatch(read),
      onResult: (result) => showResult(result),
      onLeave: (path) => leaveMatch(path),
    })
    setPlaying(followed)
    // The seat is left before the table closes. `close` clears the timers, so no sound or message
    // that is still waiting goes off after the screen is gone.
    return () => {
      followed.leaveSeat()
      table.close()
    }
  }, [id, table, watch])

  // A null seat means that the sender doesn't play. A seat without a known player is treated
  // likewise, and the face goes to the stands if the user can be resolved.
  const showReaction = useEffectEvent((userId: number, seat: number | null, emoji: string, user: Parameters<typeof toPersonCached>[0]) => {
    // The person's own face was already shown when they tapped it, in `onReact`.
    if (userId === myId) return
    const player = seat === null ? null : players[seat]
    const spectator = toPersonCached(user)
    if (player) throwFace(emoji, reactionStart(player, me))
    else if (spectator) showCheer(spectator, emoji)
    playSfx('message')
  })
  // Reactions for other matches arrive here too and are dropped by their id.
  useEffect(() => onMatchReaction((matchId, userId, seat, emoji, user) => matchId === id && showReaction(userId, seat, emoji, user)), [id])

  // Leaving needs a question only while there is something to lose: not while loading, not for
  // spectators, and not once the end screen is up.
  const asks = match !== null && !watching && !end
  // Going back opens the sheet instead of leaving. While the sheet is open this is switched off,
  // so that it doesn't catch the next step back as well.
  useBackClose(asks && !leaving, () => setLeaving(true))
  if (!match)
    return (
      <LudoPlace theme={LUDO_THEMES[worn]!}>
        <MatchLoading onLeave={toGames} />
      </LudoPlace>
    )

  // The person has brought every pawn home while others may still be playing.
  const placed = ranking.includes(me)
  return (
    <>
      <LudoTableView
        table={table}
        players={players}
        flights={flights}
        seat={watching ? null : playing}
        code={match.code ? t('ludo.code', { n: localizeDigits(String(match.code), locale) }) : null}
        bar={
          <>
            <LudoStands stands={stands} count={count} />
            {slow && <span className="tiny rounded-full bg-warning-soft px-2 text-warning">{t('ludo.link.slow')}</span>}
          </>
        }
        onReport={() => setReporting(true)}
        onReact={(emoji) => {
          // Shown at once, without waiting for the server. Spectators have no place at the board,
          // so their face goes to the stands.
          if (watching) showCheer(myself, emoji)
          else throwFace(emoji, reactionStart(players[me]!, me))
          // A failed call is ignored: the face has already been seen, and nothing else depends on
          // it.
          sendMatchReaction(id, emoji).catch(() => {})
        }}
        onLeave={() => (asks ? setLeaving(true) : toGames())}
      />
      <LeaveLudoSheet
        open={leaving && !end}
        live
        placed={placed}
        onClose={() => setLeaving(false)}
        onPause={() => {
          // Must come before `toGames`, which takes this screen away and so runs the cleanup of
          // the effect above.
          playing?.leaveForGood()
          toGames()
        }}
        onSurrender={() => {
          // The game is read from the store at the moment of the tap, so the recorded surrender
          // has the latest board and not that of an earlier render.
          playing?.surrender()
          surrenderLudo({ game: table.store.getState().game, players, me, match: id })
          toGames()
        }}
      />
      <Sheet open={reporting} onClose={() => setReporting(false)} title={t('ludo.report.title')} header={null} tone="grouped">
        <PlayerReport matchId={id} onDone={() => setReporting(false)} />
      </Sheet>
      {end && !watching && <LudoMatchEnd {...end} match={match} players={players} onLeave={toGames} />}
      {end && watching && (
        <LudoEndScreen
          {...end}
          players={players}
          watching={watching}
          onAgain={() => navigate(seekPath(match.game), { replace: true })}
          onLeave={toGames}
        />
      )}
    </>
  )
}
