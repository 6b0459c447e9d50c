import { useNum, useT } from '#/core/i18n/hooks'
import type { League } from './useLeague'

/** The user's distance to the promotion or relegation line. */
export function LeagueCutHint({ row, board, at, cut, zone }: Pick<League, 'row' | 'board' | 'at' | 'cut' | 'zone'>) {
  const t = useT()
  const num = useNum()
  const pointsAt = (place: number) => board[place - 1]?.points ?? 0
  const ownPoints = pointsAt(at + 1)
  const pointsParam = (n: number) => ({ n: num(Math.max(0, n)) })
  if (zone === 'relegate') return t('league.toSafe', pointsParam(pointsAt(cut.size - cut.relegate) - ownPoints + 1))
  // Nobody can move up from the highest league.
  if (row.tier === 'legend') return at === 0 && t('league.top')
  if (zone === 'hold') return t('league.toPromote', pointsParam(pointsAt(cut.promote) - ownPoints + 1))
  return at === 0 ? t('league.top') : t('league.lead', pointsParam(ownPoints - pointsAt(cut.promote + 1)))
}
