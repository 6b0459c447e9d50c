import { type RefObject, startTransition, useEffect, useRef, useState } from 'react'
import { syncRanking } from '#/competitions/competitionApi'
import { getFlavor } from '#/core/access/flavor'
import { useT } from '#/core/i18n/hooks'
import { refreshMe } from '#/core/session/resync'
import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import { acceptInvite, declineInvite, startGame, startQuiz } from '#/games/platform/hub/hubRoutes'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { refreshGameHistory, refreshGamesHub, refreshNearbyPlayers } from '#/games/platform/hub/refreshHub'
import { GameInvitesList } from '#/games/platform/rooms/GameInvitesList'
import { gameCatalogue } from '#/games/platform/tables'
import { contentShown } from '#/lib/firstContent'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { PullRefresh } from '#/ui/kit/scrolling/PullRefresh'
import { scrollerOf } from '#/ui/kit/scrolling/scrollerOf'
import { useScrollToRow } from '#/ui/kit/scrolling/useScrollToRow'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { GamesHeader } from './GamesHeader'
import { LastCallCard } from './LastCallCard'
import { OpenTables } from './OpenTables'
import { PlayNow } from './PlayNow'
import { PopularGames } from './PopularGames'
import { RunningGames } from './RunningGames'
import { Shortcuts } from './Shortcuts'
import { ToTournaments } from './ToTournaments'
import { UpcomingGames } from './UpcomingGames'
import { useHighlightedRow, useHubLink } from './useHubLink'
import { useHubLive } from './useHubLive'
import './hub.css'

const refreshAll = () =>
  Promise.all([
    refreshMe(),
    refreshGamesHub(),
    getFlavor().around && refreshNearbyPlayers(),
    refreshGameHistory(),
    syncRanking(GAME_CATALOGUE[0]!.id, 'week'),
  ])

/** The games tab: everything that the user can do with games, on one page. */
export function GamesHub({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  const { failed, active: matches, rooms, nearby, catalogue, catalogueRows } = useGamesHub()
  const page = useRef<HTMLDivElement>(null)
  const [seen, setSeen] = useState(false)
  useScrollToRow(useScroller(page))
  const visit = useHubLink(active)
  useHighlightedRow(active)
  useHubLive(active, visit)
  useEffect(() => {
    if (!active) return
    contentShown()
    // The page appears first, and the ranks follow.
    startTransition(() => setSeen(true))
  }, [active])
  const offline = failed && !matches && !rooms && !nearby

  return (
    <div ref={page} className="relative mx-auto min-h-full max-w-[448px] px-4">
      <span aria-hidden="true" className="hub-sky" />
      <PullRefresh enabled={active} onRefresh={refreshAll} />
      <GamesHeader />
      <div className="relative flex flex-col gap-4 pt-4">
        {/* The user can still play, against the computer or a built-in opponent. */}
        {offline && <OfflineState inline onRetry={refreshAll} />}
        <LastCallCard active={active} onPlay={startQuiz} />
        <Shortcuts active={active} seen={seen} />
        <section>
          <SectionHeader title={t('game.popular')} onAll={() => navigate('/games')} />
          <PopularGames games={gameCatalogue(catalogue)} rows={catalogueRows} ranked={seen} onOpen={(game) => startGame(game, navigate)} />
        </section>
        <Invitations />
        <RunningGames active={active} />
        <ToTournaments />
        <OpenTables />
        <PlayNow />
        <UpcomingGames active={active} />
      </div>
    </div>
  )
}

function Invitations() {
  const navigate = useNavigate()
  const invites = useGamesHub((hub) => hub.invites)
  return <GameInvitesList invites={invites} onAccept={(invite) => acceptInvite(invite, navigate)} onDecline={declineInvite} />
}

/** The element in which the page scrolls, once it is mounted. */
function useScroller(page: RefObject<HTMLElement | null>): RefObject<HTMLElement | null> {
  const scroller = useRef<HTMLElement>(null)
  useEffect(() => {
    scroller.current = page.current && (scrollerOf(page.current) ?? document.documentElement)
  }, [page])
  return scroller
}
