import { ChevronRight, Info } from 'lucide-react'
import { useDeferredValue, useEffect, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { useIsMe } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { GAME_CATALOGUE, GAME_SHORT_KEYS, type GameId } from '#/games/platform/gameCatalogue'
import { gameIdOf } from '#/games/platform/games'
import { InviteToGameSheet } from '#/games/platform/rooms/InviteToGameSheet'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { isBlocked } from '#/people/blocked'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { PLACE_CUPS } from '#/rewards/competitionArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { Card } from '#/ui/kit/Card'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useReplace } from '#/ui/navigation/navigation'
import { useVisit } from '#/ui/navigation/visits'
import type { PrizeTable, RankPeriod, RankStanding } from '../rankingBoard'
import { GameChips } from './GameChips'
import { HallOfFame } from './HallOfFame'
import { LeaderRow } from './LeaderRow'
import { OwnRankRow } from './OwnRankRow'
import { PeriodCountdown } from './PeriodCountdown'
import { PrizeSheet } from './PrizeSheet'
import { endedPeriod, RANK_PERIODS } from './periods'
import { bandFor } from './prizes'
import { RankedPersonSheet } from './RankedPersonSheet'
import { RankHistorySheet } from './RankHistorySheet'
import { RankPodium } from './RankPodium'
import { RankSkeleton } from './RankSkeleton'
import { championCounts } from './simulatedBoards'
import { TopPrizes } from './TopPrizes'
import { useRanking } from './useRanking'
import './ranking.css'

interface RankingScreenProps {
  /** Inside another screen with its own header, the game can't be changed. */
  embedded?: boolean
  initialGame?: GameId
}

/** Leaderboards of this week, this month and all time, with the user's own rank. */
export function RankingScreen(props: RankingScreenProps) {
  return <Ranking key={useVisit()} {...props} />
}

function Ranking({ embedded = false, initialGame = 'quiz' }: RankingScreenProps) {
  const t = useT()
  const { pathname } = useLocation()
  const replace = useReplace()
  const [searchParams] = useSearchParams()
  const [game, setGame] = useState(
    () => GAME_CATALOGUE.find(({ id }) => !embedded && id === gameIdOf(searchParams.get('game') ?? ''))?.id ?? initialGame,
  )
  // A notification about a result opens that week or month.
  const named = searchParams.get('period')
  const ended = endedPeriod(named)
  const [period, setPeriod] = useState(() => ended ?? RANK_PERIODS.find((known) => known === named) ?? 'week')
  /** The open history sheet, and the period to show first. */
  const [history, setHistory] = useState<{ meant: string | null } | null>(ended && { meant: named })
  useEffect(() => {
    if (ended) replace(`${pathname}?${new URLSearchParams({ game, period: ended })}`)
  }, [ended, game, pathname, replace])
  /** The address keeps the choice for when the user comes back from a profile. */
  function changeBoard(to: { game?: GameId; period?: RankPeriod }): void {
    const next = { game, period, ...to }
    setGame(next.game)
    setPeriod(next.period)
    if (!embedded) replace(`${pathname}?${new URLSearchParams(next)}`)
  }
  const ranking = useRanking(game, period)
  const hasOpened = usePaintedValue(true, false)
  const scroller = useScrollRestoration()
  const [met, setMet] = useState<Person | null>(null)
  const [invited, setInvited] = useState<Person | null>(null)

  const isMe = useIsMe()
  function openPlayer(person: Person): void {
    if (isMe(person.id)) return
    haptic('medium')
    // A blocked person can't be invited. Their own sheet offers to unblock them.
    if (isBlocked(person.id)) openPersonSheet(person)
    else setMet(person)
  }

  const ownRow = ranking.own && <OwnRankRow own={ranking.own} prizes={ranking.prizes} />
  const board = (
    <RankingBoard
      key={`${game}:${period}`}
      hasOpened={hasOpened}
      period={period}
      ranking={ranking}
      onMeet={openPlayer}
      onHistory={() => setHistory({ meant: null })}
    />
  )
  const periods = (
    <Segmented
      value={period}
      onChange={(chosen) => changeBoard({ period: chosen })}
      label={t('rank.title')}
      options={RANK_PERIODS.map((value) => ({ value, label: t(`rank.period.${value}`) }))}
    />
  )
  return (
    <>
      {embedded ? (
        <div className="flex flex-col gap-5">
          {periods}
          {board}
          {ownRow && (
            <div className="pointer-events-none sticky bottom-0 z-10 -mx-4 -mt-5 bg-linear-to-t from-85% from-bg to-transparent px-4 pt-5 pb-2">
              {ownRow}
            </div>
          )}
        </div>
      ) : (
        <Screen
          ref={scroller}
          title={t('rank.title')}
          hint={t('rank.sub.wins')}
          bar={
            <>
              <span aria-hidden="true" className="rank-sky" />
              <GameChips game={game} names={GAME_SHORT_KEYS} onChoose={(chosen) => changeBoard({ game: chosen })} className="-mx-4 px-4" />
            </>
          }
          footer={ownRow}
        >
          <span aria-hidden="true" className="rank-sky is-below" />
          {periods}
          {board}
        </Screen>
      )}
      <RankHistorySheet game={game} meant={history?.meant ?? null} open={history !== null} onClose={() => setHistory(null)} />
      <RankedPersonSheet person={met} onClose={() => setMet(null)} onInvite={setInvited} />
      <InviteToGameSheet who={invited} onClose={() => setInvited(null)} />
    </>
  )
}

interface RankingBoardProps {
  /** Renders everything, and not only what the first paint shows. */
  hasOpened: boolean
  period: RankPeriod
  ranking: ReturnType<typeof useRanking>
  onMeet: (person: Person) => void
  onHistory: () => void
}

function RankingBoard({ hasOpened, period, ranking, onMeet, onHistory }: RankingBoardProps) {
  const t = useT()
  const { rows, prizes, champions, endsAt, state, retry } = ranking
  return (
    <>
      <PeriodCountdown period={period} endsAt={endsAt} />
      {rows.length > 0 ? (
        <>
          <RankPodium top={rows.slice(0, 3)} lead={rows[0]!.wins} onOpen={onMeet} />
          <TopPrizes prizes={prizes} />
        </>
      ) : state === 'loading' ? (
        <RankSkeleton />
      ) : state === 'failed' ? (
        <OfflineState onRetry={retry} />
      ) : (
        <EmptyState
          drawing={<img src={PLACE_CUPS[0]} alt="" width={96} height={96} />}
          title={t(period === 'week' ? 'rank.empty' : 'rank.empty.else')}
          text={t('rank.empty.sub')}
        />
      )}
      {hasOpened && (
        <>
          {rows.length > 3 && (
            <Standings rows={rows} prizes={prizes} medals={period === 'all' ? championCounts(champions) : undefined} onMeet={onMeet} />
          )}
          <HallOfFame months={champions} onMeet={onMeet} />
          <PlainButton className="rank-door" feel="select" onClick={onHistory}>
            <img src={PLACE_CUPS[0]} alt="" width={64} height={64} draggable={false} />
            <span className="min-w-0 flex-1">
              <span className="h3 block">{t('rank.hist')}</span>
              <span className="small block text-ink-muted">{t('rank.hist.open')}</span>
            </span>
            <ChevronRight aria-hidden="true" size={20} className="mirror shrink-0 text-ink-faint" />
          </PlainButton>
          <AdSlot slot="ranking.footer" />
        </>
      )}
    </>
  )
}

/** Rows that fill the first screen. The others render afterwards. */
const FIRST_ROWS = 12

interface StandingsProps {
  rows: readonly RankStanding[]
  prizes: PrizeTable
  /** Number of past months won, by person. */
  medals: Map<number, number> | undefined
  onMeet: (person: Person) => void
}

/** The leaderboard from the fourth place on. */
function Standings({ rows, prizes, medals, onMeet }: StandingsProps) {
  const t = useT()
  const num = useNum()
  const isMe = useIsMe()
  const [explains, setExplains] = useState(false)
  const shown = useDeferredValue(rows.length, FIRST_ROWS)
  return (
    <section>
      <header className="flex items-baseline justify-between gap-3 px-1 pb-2">
        <h2 className="h2">{t('rank.board')}</h2>
        {prizes.paidTo > 0 && (
          <PlainButton
            className="hit small inline-flex items-center gap-1.5 text-ink-muted"
            feel="select"
            onClick={() => setExplains(true)}
          >
            {t(prizes.tail.coins > 0 ? 'rank.board.mainTo' : 'rank.board.paidTo', { n: num(prizes.paidTo) })}
            <Info size={15} aria-hidden="true" />
          </PlainButton>
        )}
      </header>
      <Card className="overflow-hidden">
        <ol>
          {rows.slice(3, shown).map((standing, k) => (
            <LeaderRow
              key={standing.person.id}
              rank={k + 4}
              standing={standing}
              prize={bandFor(prizes, k + 4)}
              medals={medals?.get(standing.person.id) ?? 0}
              own={isMe(standing.person.id)}
              onOpen={onMeet}
            />
          ))}
        </ol>
      </Card>
      <PrizeSheet prizes={prizes} open={explains} onClose={() => setExplains(false)} />
    </section>
  )
}
