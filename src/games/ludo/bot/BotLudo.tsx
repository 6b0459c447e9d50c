import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useMePerson } from '#/account/ownIdentity'
import { serverNow } from '#/core/clock/serverClock'
import { useDigits, useT } from '#/core/i18n/hooks'
import { seekPath } from '#/games/platform/gamePaths'
import { useReactionOverlay } from '#/games/platform/reactions/useReactionOverlay'
import { takeWatchSeats } from '#/games/platform/rooms/watchSeats'
import { onVisibilityChange } from '#/lib/foreground'
import { useBotPeople } from '#/people/loadSamplePeople'
import type { Person } from '#/people/person'
import { useBackClose } from '#/ui/navigation/backStack'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { rotateToFirstSeat, takeLudoHandoff } from '../lobby/ludoHandoff'
import { LudoStands } from '../online/LudoStands'
import { useLudoCrowd } from '../online/useLudoCrowd'
import { botsAt, OWN_SEAT } from '../rules/ludoSeats'
import { isLudoOver, newLudoGame } from '../rules/ludoState'
import { LeaveLudoSheet } from '../table/LeaveLudoSheet'
import { LudoEndScreen } from '../table/LudoEndScreen'
import { LudoTableView } from '../table/LudoTableView'
import { endBotGame, type LudoEnd, ludoStandings, surrenderLudo } from '../table/ludoResults'
import { isMyTurn, type LudoTableHandle, openLudoTable } from '../table/ludoTable'
import { reactionStart } from '../table/reactionStart'
import { useLudoPlayers } from '../table/useLudoPlayers'
import { freshSavedMatch, type SavedLudoMatch, useLudoMatchStore } from './ludoMatchStore'
import { type LudoBotGame, playBots } from './playBots'

/** The number of a table that exists only on this phone. */
const BOT_TABLE_CODE = 456_789

interface Opened {
  table: LudoTableHandle
  /** By seat number. Null if the built-in opponents are chosen automatically. */
  people: readonly (Person | null)[] | null
  /** Ids of the built-in opponents in an unfinished game. */
  known: SavedLudoMatch['people']
  cup: string | null
}

/** Opens the table from the lobby or the games page, the unfinished game, or a new one. */
function openBotTable(watching: boolean, newOrder: readonly number[]): Opened {
  const watched = watching ? takeWatchSeats() : null
  const handed = watching ? null : takeLudoHandoff()
  const saved = watching || handed ? null : freshSavedMatch(useLudoMatchStore.getState().saved, serverNow())
  const order = watched?.order ?? handed?.order ?? newOrder
  const seats = rotateToFirstSeat(order, handed?.first ?? null)
  const game = saved?.game ?? newLudoGame(seats, Math.floor(Math.random() * 0xffffffff))
  return {
    table: openLudoTable({ game, me: OWN_SEAT, watching, kills: saved?.kills }),
    people: watched?.seats ?? handed?.people ?? null,
    // They may not have loaded yet when the game was saved.
    known: saved?.people?.some((id) => id !== null) ? saved.people : undefined,
    cup: handed?.cup ?? saved?.cup ?? null,
  }
}

/**
 * Ludo against the built-in opponents, only on this phone. With `watching`, they play among themselves. `order`: the seats of a new game
 * that doesn't come from a table.
 */
export function BotLudo({ watching, order }: { watching: boolean; order: readonly number[] }) {
  const t = useT()
  const digits = useDigits()
  const navigate = useNavigate()
  const [{ table, people, known, cup }] = useState(() => openBotTable(watching, order))
  const samples = useBotPeople(!people)
  const house = known ? known.map((id) => samples.find((person) => person.id === id) ?? null) : botsAt(samples).slice(0, OWN_SEAT)
  const players = useLudoPlayers({ people: people ?? house, own: watching ? null : OWN_SEAT, online: false })
  const [flights, throwFace] = useReactionOverlay()
  const myself = useMePerson()
  const { stands, showCheer } = useLudoCrowd(null)
  const [playing, setPlaying] = useState<LudoBotGame | null>(null)
  const [leaving, setLeaving] = useState(false)
  const [end, setEnd] = useState<LudoEnd | null>(null)
  /** The game is already recorded, because it is over or the user has resigned. */
  const settled = useRef(false)
  const away = useRef(false)

  const showReaction = (seat: number, reaction: string) => throwFace(reaction, reactionStart(players[seat]!, OWN_SEAT))

  const saveGame = useEffectEvent(() => {
    const { game } = table.store.getState()
    if (!watching && !settled.current && !isLudoOver(game))
      useLudoMatchStore.getState().suspend({
        game,
        kills: table.kills(),
        at: serverNow(),
        cup,
        people: known ?? (people ?? house).map((person) => person?.id ?? null),
      })
  })
  const tellEmote = useEffectEvent(showReaction)
  const finishGame = useEffectEvent((game: LudoBotGame) => {
    if (settled.current) return
    settled.current = true
    const { game: state, me } = table.store.getState()
    const kills = table.kills()
    if (watching) setEnd({ standings: ludoStandings(state, kills), coins: 0, xpBefore: 0, xp: 0 })
    else setEnd(endBotGame({ game: state, kills, players, me, wasLast: game.wasLast(), cup, away: away.current }))
  })
  const startGame = useEffectEvent(() => {
    const game: LudoBotGame = playBots(table, {
      showReaction: (seat, reaction) => tellEmote(seat, reaction),
      onGameOver: () => finishGame(game),
    })
    setPlaying(game)
    return game
  })
  // The system may end a background app at any time, so the game is saved now.
  const handleVisibilityChange = useEffectEvent(() => {
    away.current = document.hidden && isMyTurn(table.store.getState())
    if (document.hidden) saveGame()
  })
  useEffect(() => {
    const game = startGame()
    const stop = onVisibilityChange(() => handleVisibilityChange())
    return () => {
      stop()
      game.leaveSeat()
      table.close()
      // A user who leaves right after their last move has still finished the game.
      const { game: state, me } = table.store.getState()
      if (isLudoOver(state) || state.ranking.includes(me)) finishGame(game)
      else saveGame()
    }
  }, [table])

  const placed = useStore(table.store, ({ game, me }) => game.ranking.includes(me))
  const toGames = () => leaveTo(navigate, '/game')
  const confirmLeaving = () => (watching || end ? toGames() : setLeaving(true))
  useBackClose(!watching && !end && !leaving, () => setLeaving(true))

  return (
    <>
      <LudoTableView
        table={table}
        players={players}
        flights={flights}
        seat={playing}
        code={t('ludo.code', { n: digits(BOT_TABLE_CODE) })}
        bar={watching && <LudoStands stands={stands.length ? stands : [{ person: myself, thrown: [] }]} count={1} />}
        onReact={(id) => (watching ? showCheer(myself, id) : showReaction(OWN_SEAT, id))}
        onLeave={confirmLeaving}
      />
      <LeaveLudoSheet
        open={leaving && !end}
        live={false}
        placed={placed}
        onClose={() => setLeaving(false)}
        onPause={toGames}
        onSurrender={() => {
          settled.current = true
          useLudoMatchStore.getState().clear()
          surrenderLudo({ game: table.store.getState().game, players, me: OWN_SEAT }, cup ? { id: cup, away: away.current } : null)
          toGames()
        }}
      />
      {end && (
        <LudoEndScreen
          {...end}
          players={players}
          watching={watching}
          onAgain={() => navigate(seekPath(end.standings.length === 2 ? 'monch2' : 'monch', cup), { replace: true })}
          onLeave={toGames}
        />
      )}
    </>
  )
}
