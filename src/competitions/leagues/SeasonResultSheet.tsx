import { useEffect, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { tierIndex } from '#/core/rules/leagues'
import { PrizeArt } from '#/rewards/celebrations/PrizeArt'
import { RewardTiles } from '#/rewards/RewardTiles'
import type { Reward } from '#/rewards/reward'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { LeagueBadge } from '../widgets/LeagueBadge'
import { leagueTierKey } from '../widgets/leagueLook'
import type { LeagueSettlement } from './league'
import { findUnseenResult, markSeasonSeen } from './leagueActions'
import { useLeagueStore } from './leagueStore'

function tierChange({ from, to }: LeagueSettlement): 'up' | 'down' | 'stay' {
  if (from === to) return 'stay'
  return tierIndex(to) > tierIndex(from) ? 'up' : 'down'
}

/** Pause between two sheets, so that a double tap doesn't close the next one unread. */
const REST_MS = 400

/** Shows the result of the last league week once, for one game after another. */
export function SeasonResultSheet() {
  const t = useT()
  const num = useNum()
  const settled = useLeagueStore((store) => store.settled)
  const unseen = findUnseenResult(settled)
  /** Keeps the content while the sheet closes. */
  const [key, setKey] = useState(unseen)
  useEffect(() => {
    if (!unseen || unseen === key) return
    const timer = setTimeout(() => setKey(unseen), REST_MS)
    return () => clearTimeout(timer)
  }, [unseen, key])
  const isTurn = useWhenFree('season', !!unseen)
  const shown = key && settled[key]
  if (!shown) return null

  const course = tierChange(shown)
  const rewards: Reward[] = [
    { kind: 'gem' as const, amount: shown.gems },
    { kind: 'goldDays' as const, amount: shown.goldDays },
  ].filter(({ amount }) => amount > 0)
  const closeResult = () => markSeasonSeen(key)
  return (
    <Sheet
      open={isTurn && key === unseen}
      onClose={closeResult}
      title={t('league.result.title')}
      header={
        <PrizeArt
          key={shown.seasonId}
          tone={course === 'up' || rewards.length ? 'gold' : 'brand'}
          confetti={course === 'up' ? 'pop' : undefined}
        >
          <LeagueBadge tier={shown.to} size={132} />
        </PrizeArt>
      }
    >
      <p className="small text-center text-ink-muted">{t(`game.${shown.game}`)}</p>
      <h2 className="h1 text-center">{t(`league.result.${course}`, { tier: t(leagueTierKey(shown.to)) })}</h2>
      <p className="mt-1 mb-5 text-center text-ink-muted">
        {t('league.result.rank', { n: num(shown.rank), tier: t(leagueTierKey(shown.from)) })}
      </p>
      {rewards.length ? <RewardTiles rewards={rewards} /> : <p className="text-center text-ink-muted">{t('league.result.none')}</p>}
      <Button variant={rewards.length ? 'gold' : 'primary'} size="lg" block className="mt-6" onClick={closeResult}>
        {t('league.result.ok')}
      </Button>
    </Sheet>
  )
}
