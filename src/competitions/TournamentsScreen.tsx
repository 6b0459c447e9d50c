import { ChevronRight, Info } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { useServerNow } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { cupPlayPath } from '#/games/platform/gamePaths'
import { gameOf } from '#/games/platform/games'
import { MINUTE } from '#/lib/time'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useCoverShell, useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useVisit } from '#/ui/navigation/visits'
import { syncCups, syncLeagues } from './competitionApi'
import { useCompetitions, useMissingLists } from './competitionsStore'
import type { Cup, CupEntry } from './cups/cup'
import { settleLocalCups } from './cups/cupActions'
import { cupOutcome } from './cups/cupOutcome'
import { allCups, upcomingCups } from './cups/cupSchedule'
import { useCupStore } from './cups/cupStore'
import { LeagueCard } from './leagues/LeagueCard'
import { settleLocalLeagues } from './leagues/leagueActions'
import { SeasonResultSheet } from './leagues/SeasonResultSheet'
import type { LeagueKey } from './leagues/seasons'
import { CupArt } from './widgets/CupArt'
import { CupCarousel } from './widgets/CupCarousel'
import { CupsUnavailable } from './widgets/CupsUnavailable'
import { cupNameKey } from './widgets/cupWords'

const LEAGUES = ['quiz', 'monch'] as const

/** All competitions: cups, weekly leagues, and recent results. */
export function TournamentsScreen() {
  return <Tournaments key={useVisit()} />
}

function Tournaments() {
  const t = useT()
  const navigate = useNavigate()
  const now = useServerNow(true)
  const { pathname } = useLocation()
  const replace = useReplace()
  const [searchParams] = useSearchParams()
  const [league, setLeague] = useState<LeagueKey>(() => LEAGUES.find((game) => searchParams.get('league')?.startsWith(game)) ?? 'quiz')
  const [infoOpen, setInfoOpen] = useState(false)
  const cups = useCompetitions((all) => all.cups)
  const isMissing = useMissingLists()
  const entries = useCupStore((store) => store.entries)
  const minute = Math.floor(now / MINUTE) * MINUTE
  const coming = upcomingCups(minute, cups)
  const past = allCups(minute, cups).filter(({ id, endsAt }) => endsAt <= now && id in entries)

  useCoverShell()
  useLoad(syncCups, [], { refreshes: true })
  const leagueLoad = useLoad(syncLeagues, [], { refreshes: true })
  useEffect(() => {
    settleLocalCups(now)
    settleLocalLeagues(now)
  }, [now])

  function chooseLeague(game: LeagueKey): void {
    setLeague(game)
    replace(`${pathname}?league=${game}`)
  }
  const openCup = ({ id }: Cup) => navigate(`/cup/${encodeURIComponent(id)}`)
  return (
    <>
      <Screen
        title={t('tour.title')}
        hint={t('tour.sub')}
        action={
          <HeaderButton
            round
            className="min-h-10 min-w-10"
            label={t('cup.rules')}
            icon={<Info size={20} />}
            onClick={() => setInfoOpen(true)}
          />
        }
      >
        {(isMissing.cups || coming.length > 0) && (
          <section>
            <SectionHeader title={t('tour.cups')} hint={t('tour.cups.sub')} />
            {isMissing.cups ? (
              <CupsUnavailable />
            ) : (
              <CupCarousel cups={coming} now={now} onOpen={openCup} onPlay={(cup) => navigate(cupPlayPath(cup))} />
            )}
          </section>
        )}
        <section className="flex flex-col gap-3">
          <div className="-mb-2">
            <SectionHeader title={t('tour.league')} hint={t('tour.league.sub')} />
          </div>
          <Segmented
            value={league}
            onChange={chooseLeague}
            label={t('tour.league')}
            options={LEAGUES.map((value) => ({ value, label: t(`game.${value}`) }))}
          />
          {!isMissing.leagues ? (
            <LeagueCard
              key={league}
              game={league}
              now={now}
              onPlay={() => navigate(gameOf(league === 'quiz' ? league : 'monch2')!.quick)}
            />
          ) : leagueLoad.failed ? (
            <OfflineState onRetry={leagueLoad.reload} />
          ) : (
            <Bones label={t('tour.league')}>
              <Bone className="h-80 rounded-card" />
            </Bones>
          )}
        </section>
        {past.length > 0 && (
          <ListGroup title={t('tour.past')}>
            {past.map((cup) => (
              <PastCupLine key={cup.id} cup={cup} entry={entries[cup.id]!} onOpen={() => openCup(cup)} />
            ))}
          </ListGroup>
        )}
        <AdSlot slot="tournament.footer" />
        <p className="tiny px-4 text-center text-ink-muted">{t('tour.foot')}</p>
      </Screen>
      <Sheet open={infoOpen} onClose={() => setInfoOpen(false)} title={t('tour.title')}>
        <p className="mb-5">{t('tour.foot')}</p>
        <Button block size="lg" onClick={() => navigate('/ranking')}>
          {t('league.vs.ranking')}
        </Button>
      </Sheet>
      <SeasonResultSheet />
    </>
  )
}

interface PastCupLineProps {
  cup: Cup
  entry: CupEntry
  onOpen: () => void
}

function PastCupLine({ cup, entry, onOpen }: PastCupLineProps) {
  const t = useT()
  const num = useNum()
  return (
    <PlainButton
      className="flex min-h-15.5 w-full items-center gap-3 px-3 py-2 text-start transition-transform duration-150 ease-kv active:scale-[0.985]"
      feel="select"
      onClick={onOpen}
    >
      <CupArt game={cup.game} kind={cup.kind} size={38} />
      <span className="min-w-0 flex-1">
        <span className="h3 block truncate">{t(cupNameKey(cup.game, cup.kind))}</span>
        <span className="tiny block text-ink-muted">{cupOutcome(cup, entry, t, num)}</span>
      </span>
      <ChevronRight size={18} aria-hidden="true" className="mirror shrink-0 text-ink-faint" />
    </PlainButton>
  )
}
