import { useState } from 'react'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { chatGameNameKey, GAME_NAME_KEYS } from '#/games/platform/gameCatalogue'
import { PLACE_CUPS } from '#/rewards/competitionArt'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { GameChips } from './GameChips'
import { HistorySummary } from './HistorySummary'
import { PastPeriodRow } from './PastPeriodRow'
import { RANK_HISTORY_DEPTH, tallyPeriods } from './pastPeriods'
import { type EndingPeriod, endedPeriod, periodLabel, serverPeriodKey } from './periods'
import { prizeRule } from './prizes'
import { usePastPeriods } from './usePastPeriods'

export interface RankHistoryListProps {
  game: string
  /** The server's key of the period to show first. */
  meant: string | null
}

export function RankHistoryList({ game: given, meant }: RankHistoryListProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const [game, setGame] = useState(given)
  const [period, setPeriod] = useState<EndingPeriod>(endedPeriod(meant) ?? 'week')
  const { periods, prizes, unread, retry } = usePastPeriods(game, period)
  const isEmpty = periods.every(({ podium, me }) => !podium.length && me.rank === null && me.played === 0)
  const rule = prizeRule(prizes, t, num)
  const isJudged = periods.some(({ pending }) => pending)
  const note = [rule && t('rank.prize.note'), rule, isJudged && t('rank.hist.judging.note')]
  const tally = tallyPeriods(periods)
  const n = RANK_HISTORY_DEPTH[period]
  const dry = t(`rank.hist.dry.${period}`, { n: num(n), game: t(chatGameNameKey(game)) })
  return (
    <div className="flex flex-col gap-4">
      <div className="sticky -top-1 z-1 -mx-5 -mt-1 -mb-2 bg-bg pt-1 pb-2">
        <GameChips game={game} names={GAME_NAME_KEYS} onChoose={setGame} className="px-5" />
      </div>
      {periods.length > 0
        ? (tally.paid > 0 || !isJudged) && <HistorySummary tally={tally} total={n} dry={dry} rule={rule} />
        : unread === 'waiting' && <Skeleton className="h-27.5 rounded-card" />}
      <Segmented
        value={period}
        onChange={setPeriod}
        label={t('rank.hist')}
        options={[
          { value: 'week', label: t('rank.hist.week') },
          { value: 'month', label: t('rank.hist.month') },
        ]}
      />
      {isEmpty && unread === 'lost' ? (
        <OfflineState onRetry={retry} />
      ) : isEmpty && unread ? (
        <ListSkeleton rows={4} />
      ) : isEmpty ? (
        <EmptyState
          small
          drawing={<img src={PLACE_CUPS[1]} alt="" width={150} height={150} />}
          title={t('rank.hist.empty')}
          text={t('rank.hist.empty.sub')}
        />
      ) : (
        <ol>
          {periods.map((past, k) => (
            <PastPeriodRow
              key={past.key}
              meant={game === given && serverPeriodKey(past.period, past.startsAt) === meant}
              past={past}
              first={k === 0}
              last={k === periods.length - 1}
              label={periodLabel(past.period, past.startsAt, locale)}
            />
          ))}
        </ol>
      )}
      <p className="tiny text-pretty px-1 text-ink-muted">{note.filter(Boolean).join(' ')}</p>
    </div>
  )
}
