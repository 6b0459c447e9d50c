import type { BoardNewsItem } from '#/competitions/boardNews'
import { periodEnd } from '#/competitions/ranking/periods'
import type { RankingBoard } from '#/competitions/rankingBoard'
import type { Translate } from '#/core/i18n/hooks'
import { largestUnitText } from '#/core/text/durations'
import { MINUTE } from '#/lib/time'

/** How many more wins the user needs for the last place that is paid. Null if they have reached it, have no rank, or nobody is paid. */
export function winsToPrize({ rows, me, prize }: Pick<RankingBoard, 'rows' | 'me' | 'prize'>): number | null {
  const last = rows[Math.min(prize.paidTo, rows.length) - 1]
  if (!last || me.rank === null || me.played === 0 || me.rank <= prize.paidTo) return null
  return Math.max(1, last.wins - me.wins + 1)
}

export const weekEndOf = ({ endsAt }: Pick<RankingBoard, 'endsAt'>, now: number): number => endsAt ?? periodEnd('week', now)!

interface LineTexts {
  t: Translate
  num: (value: number) => string
}

/** The lines of the ranking tile: who moves up, the user's rank, and how much of the week is left. */
export function rankingLines(board: RankingBoard, news: readonly BoardNewsItem[], now: number, { t, num }: LineTexts) {
  const { rank, played } = board.me
  const gap = winsToPrize(board)
  const left = weekEndOf(board, now) - now
  // The end of last week isn't news about this one.
  if (left <= 0) return []
  const time = largestUnitText(left / MINUTE, { day: 'rank.tile.days', hour: 'rank.tile.hours', min: 'rank.tile.mins' }, t, num)
  return [
    ...news.map(({ kind, person }) => ({
      text: t(kind === 'lead' ? 'rank.tile.lead' : 'rank.tile.up', { name: person.name }),
      personId: person.id,
    })),
    ...(rank !== null && played > 0 ? [{ text: rank === 1 ? t('rank.tile.youLead') : t('rank.tile.rank', { rank: num(rank) }) }] : []),
    ...(gap === null ? [] : [{ text: t('rank.tile.gap', { n: num(gap), rank: num(board.prize.paidTo) }) }]),
    { text: time },
  ]
}
