import { ScrollText } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useServerNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { cupStatus } from '#/core/rules/cups'
import { MINUTE } from '#/lib/time'
import { openPersonSheet } from '#/people/personSheetStore'
import { TOY_ART } from '#/rewards/toys'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useCoverShell } from '#/ui/navigation/navigation'
import { fetchCup, syncCups } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import { PrizeLines } from '../PrizeLines'
import { cupNameKey } from '../widgets/cupWords'
import { CupBoardList } from './CupBoardList'
import { CupEntryCard } from './CupEntryCard'
import { CupHero } from './CupHero'
import { CupRulesSheet } from './CupRulesSheet'
import type { Cup } from './cup'
import { probeDevice, settleLocalCups } from './cupActions'
import { allCups } from './cupSchedule'
import { useCupStore } from './cupStore'
import { useCupBoard } from './useCupBoard'

/** Keeps the shown cup up to date. */
function useFreshCup(id: string | undefined) {
  const loadCup = async () => {
    const reading = await fetchCup(id!)
    return reading !== 'lost' && reading
  }
  const { data, failed, reload: again } = useLoad(id && loadCup, [id], { every: MINUTE })
  return { isGone: data === 'gone', lost: failed, again }
}

/**
 * One cup: entering it, the user's results, and the standings. Without an id, or if that cup is deleted, it shows the running one, else the
 * next, else the last.
 */
export function CupScreen({ id }: { id?: string }) {
  const t = useT()
  const now = useServerNow(true)
  const [rulesOpen, setRulesOpen] = useState(false)
  const known = useCompetitions(({ cups }) => cups)
  const minute = Math.floor(now / MINUTE) * MINUTE
  const cups = allCups(minute, known)
  const fresh = useFreshCup(id)
  const named = cups.find((known) => known.id === id)
  const isGone = id !== undefined && !named && fresh.isGone
  const other = id === undefined || isGone ? (cups.find(({ endsAt }) => endsAt > now) ?? cups.at(-1)) : undefined
  const cup = named ?? other
  const freshOther = useFreshCup(other?.id)
  useEffect(() => {
    if (isGone) pushAlert({ id: 'cup', title: t('cup.gone') })
  }, [isGone, t])
  useCoverShell()
  useEffect(() => void probeDevice(), [])
  useEffect(() => settleLocalCups(now), [now])

  return (
    <>
      <Screen
        title={t(cup ? cupNameKey(cup.game, cup.kind) : 'cup.title')}
        action={
          cup && (
            <HeaderButton
              round
              className="min-h-10 min-w-10"
              label={t('cup.rules')}
              icon={<ScrollText size={19} />}
              onClick={() => setRulesOpen(true)}
            />
          )
        }
      >
        {cup ? (
          <CupPage key={cup.id} cup={cup} now={now} minute={minute} lost={(named ? fresh : freshOther).lost} />
        ) : (
          <NoCup id={isGone ? undefined : id} lost={fresh.lost} onRetry={fresh.again} />
        )}
      </Screen>
      {cup && <CupRulesSheet cup={cup} open={rulesOpen} onClose={() => setRulesOpen(false)} />}
    </>
  )
}

function CupPage({ cup, now, minute, lost }: { cup: Cup; now: number; minute: number; lost: boolean }) {
  const t = useT()
  const entry = useCupStore(({ entries }) => entries[cup.id])
  const { rows, rank, isRead } = useCupBoard(cup, entry, minute)
  const status = cupStatus(cup, now)
  return (
    <>
      <CupHero cup={cup} status={status} now={now} onOpenPerson={openPersonSheet} />
      <CupEntryCard cup={cup} now={now} status={status} entry={entry} rank={rank} />
      {cup.bands.length > 0 && (
        <section>
          <h2 className="small px-1 pb-2 font-bold text-ink-muted">{t('cup.prizes')}</h2>
          <PrizeLines lines={cup.bands} />
        </section>
      )}
      <CupBoardList cup={cup} rows={rows} unread={!isRead && (lost ? 'lost' : 'waiting')} />
      {cup.bands.length > 0 && <p className="tiny px-4 text-center text-ink-muted">{t('cup.foot')}</p>}
    </>
  )
}

/** Shown while the cups are loading, after a failure, and if there are none. */
function NoCup({ id, lost, onRetry }: { id?: string; lost: boolean; onRetry: () => unknown }) {
  const t = useT()
  const isKnown = useCompetitions(({ cups }) => cups !== null)
  const all = useLoad(!isKnown && syncCups, [])
  if (id !== undefined && lost) return <OfflineState onRetry={onRetry} />
  if (id === undefined && isKnown)
    return (
      <EmptyState drawing={<img src={TOY_ART.trophy} alt="" width={132} height={132} />} title={t('cup.none')} text={t('cup.none.sub')} />
    )
  if (id === undefined && all.failed) return <OfflineState onRetry={all.reload} />
  return (
    <Bones label={t('cup.title')} className="flex flex-col gap-5 pt-6">
      <Bone className="h-72 rounded-card" />
      <Bone className="h-44 rounded-card" />
      <Bone className="h-60 rounded-card" />
    </Bones>
  )
}
