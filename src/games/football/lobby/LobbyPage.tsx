/*
 * Puts together the lobby's main tab, from the team stage at the top to the small cards below. On
 * mounting it asks for the ranking, the games hub and, if needed, nearby players, and then polls
 * the open rooms on a timer. The sections read the results from shared stores instead of receiving
 * them from the page. Actions go three ways: to the lobby object for tables and cups, to the
 * navigator for other routes, and to the parent for tabs and settings.
 */
import { Trophy } from 'lucide-react'
import { useEffect } from 'react'
import { useStore } from 'zustand'
import { syncCups, syncRanking } from '#/competitions/competitionApi'
import { useCompetitions } from '#/competitions/competitionsStore'
import { cupNameKey } from '#/competitions/widgets/cupWords'
import { useServerNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { matchPath } from '../../platform/gamePaths'
import { ActiveMatchesList } from '../../platform/hub/ActiveMatchesList'
import { gamesState, useGamesHub } from '../../platform/hub/hubStore'
import { RoomsList } from '../../platform/hub/RoomsList'
import { refreshGamesHub, refreshNearbyPlayers, refreshRooms } from '../../platform/hub/refreshHub'
import { useOneAtATime } from '../../platform/hub/useOneAtATime'
import type { GameLobby } from '../../platform/lobby/lobby'
import { stillRunning } from '../../platform/tables'
import { useFootballStore } from '../footballStore'
import { Door, FriendDoors, KitPromoCard, RankDoor, TicketDoor } from './LobbyCards'
import { LobbyStage } from './LobbyStage'
import type { Setting } from './settings'

/**
 * Time between two looks at the open rooms, in milliseconds.
 */
const LOOK_EVERY_MS = 10_000

/**
 * The const assertion keeps the literal names, from which the type below is derived. A tab added
 * here therefore joins the type without a second edit.
 */
export const LOBBY_TABS = ['lobby', 'shop', 'ranking', 'cups'] as const
export type LobbyTab = (typeof LOBBY_TABS)[number]

interface LobbyPageProps {
  /**
   * Owns the state of the cup and the table; the page reads its store and calls its methods but
   * keeps no copy.
   */
  lobby: GameLobby
  onTab: (tab: LobbyTab) => void
  onSetting: (setting: Setting) => void
}

export function LobbyPage({ lobby, onTab, onSetting }: LobbyPageProps) {
  const t = useT()
  const navigate = useNavigate()
  // Null means that the next match counts for no cup. Leaving the cup from the banner passes null
  // back to the lobby.
  const cupId = useStore(lobby.store, (state) => state.cupId)
  // True as soon as the lobby is in table mode, even while the table itself is still null. The
  // selector returns a boolean, so the page redraws when the answer flips and not on each change
  // within the table.
  const hasTable = useStore(lobby.store, ({ mode, table }) => mode === 'table' || table !== null)
  // Decides where practice is offered: a full card high on the page until it has been done, then a
  // small button at the very end.
  const practised = useFootballStore(({ practiceDone }) => practiceDone)

  // Brings the weekly football board that the ranking card further down reads.
  useLoad(() => syncRanking('football', 'week'), [])
  useLoad(refreshGamesHub, [])
  // Their avatars are shown during the opponent search.
  useLoad(() => !!gamesState().nearby || refreshNearbyPlayers(), [])
  // The empty dependency list gives one timer per mount, and the cleanup stops it when the user
  // leaves the lobby. Without the cleanup, each visit would leave another timer polling.
  useEffect(() => {
    // The timer keeps ticking in a hidden tab but sends nothing. After a return to the tab, this
    // timer's next request can therefore take up to ten seconds.
    const timer = setInterval(() => {
      if (!document.hidden) void refreshRooms()
    }, LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [])

  // Shared by the card and the button, so both lead to the same route.
  const toPractice = () => navigate('/football/practice')
  return (
    <>
      <LobbyStage forCup={cupId !== null} hasTable={hasTable} onOpen={onSetting} />
      {cupId !== null && <CupBanner id={cupId} onLeave={() => lobby.playCup(null)} />}
      <RunningMatches />
      <FriendDoors onFriend={() => void lobby.openTable()} onCode={lobby.enterCode} />
      {!practised && (
        <Door
          art={<img src="/toys/target.webp" alt="" width={48} height={48} draggable={false} className="shrink-0" />}
          title={t('football.practice.card.title')}
          line={t('football.practice.card.body')}
          onClick={toPractice}
        />
      )}
      <OpenTables lobby={lobby} />
      <KitPromoCard onOpen={() => onTab('shop')} />
      <RankDoor onOpen={() => onTab('ranking')} />
      <TicketDoor onOpen={() => void lobby.openTable()} />
      {practised && (
        <Button variant="ghost" size="sm" className="self-center" onClick={toPractice}>
          {t('football.practice.card.again')}
        </Button>
      )}
    </>
  )
}

function CupBanner({ id, onLeave }: { id: string; onLeave: () => void }) {
  const t = useT()
  // Undefined while the cups are not loaded and also when no cup has this id. The banner then uses
  // the general cup title, so it can appear before the data does.
  const cup = useCompetitions(({ cups }) => cups?.[id])
  // A cup that is already known makes this false, so no sync is asked for.
  useLoad(!cup && syncCups, [])
  return (
    <Card premium className="flex items-center gap-3 py-2.5 ps-4 pe-2.5">
      <Trophy aria-hidden="true" size={22} className="shrink-0 text-gold" />
      <p className="small min-w-0 flex-1 text-pretty font-medium">
        {t('football.lobby.cup.banner', { name: t(cup ? cupNameKey(cup.game, cup.kind) : 'cup.title') })}
      </p>
      <Button size="sm" onClick={onLeave}>
        {t('football.lobby.cup.leave')}
      </Button>
    </Card>
  )
}

/**
 * Football matches from the hub that are still going on, or nothing at all.
 */
function RunningMatches() {
  const navigate = useNavigate()
  // May be empty before the hub has loaded, which is treated below as having no matches.
  const active = useGamesHub((hub) => hub.active)
  const matches = (active ?? []).filter(({ game }) => game === 'football')
  // The clock is asked for only while there are football matches that could run out.
  const now = useServerNow(matches.length > 0)
  // The hub's list is checked against the current time here, so a match can drop out of the list
  // between two refreshes of the hub.
  const running = stillRunning(matches, now)
  if (!running.length) return null
  return <ActiveMatchesList matches={running} hidden={0} now={now} onOpen={({ id }) => navigate(matchPath('football', id))} />
}

function OpenTables({ lobby }: { lobby: GameLobby }) {
  const t = useT()
  const navigate = useNavigate()
  // Filled by the refreshes that the page starts, including its timer, so tables come and go while
  // the user watches.
  const rooms = useGamesHub((hub) => hub.rooms)
  // The user's own table is in the footer.
  const tables = rooms?.filter(({ game, mine }) => game === 'football' && !mine) ?? []
  // The room's id is the key of the running action, and the list gets that key to mark the row
  // being joined. Ids are strings in the list but the lobby takes a number, so "42" is joined as
  // 42. Watching needs a match id, and a room without one ignores the tap.
  const [joining, runAction] = useOneAtATime<string>()
  if (!tables.length) return null
  return (
    <section>
      <SectionHeader title={t('game.rooms')} />
      <RoomsList
        rooms={tables}
        joining={joining}
        onJoin={({ id }) => runAction(id, () => lobby.join(Number(id)))}
        onWatch={({ matchId }) => matchId !== undefined && navigate(matchPath('football', matchId, true))}
        onPerson={({ id }) => navigate(`/u/${id}`)}
      />
    </section>
  )
}
