import type { BoardNewsItem } from '#/competitions/boardNews'
import { periodEnd } from '#/competitions/ranking/periods'
import type { RankingBoard } from '#/competitions/rankingBoard'
import type { Translate } from '#/ui/i18n/hooks'
import type { Bilingual } from '#/ui/i18n/locale'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS

/** So many wins more bring the person to the last place that is paid; null when they are there, have no rank, or nobody is paid. */
export function winsToPrize({ rows, me, prize }: Pick<RankingBoard, 'rows' | 'me' | 'prize'>): number | null {
  const last = rows[Math.min(prize.paidTo, rows.length) - 1]
  if (!last || me.rank === null || me.played === 0 || me.rank <= prize.paidTo) return null
  return Math.max(1, last.wins - me.wins + 1)
}

export const weekEndOf = ({ endsAt }: Pick<RankingBoard, 'endsAt'>, now: number): number => endsAt ?? periodEnd('week', now)!

interface Told {
  t: Translate
  num: (value: number) => string
  pick: (name: Bilingual) => string
}

/** What the ranking's tile has to tell of a week: who moves, where the person stands, and how long it lasts. */
export function rankingLines(board: RankingBoard, news: readonly BoardNewsItem[], now: number, { t, num, pick }: Told) {
  const { rank, played } = board.me
  const gap = winsToPrize(board)
  const left = weekEndOf(board, now) - now
  const time = () => {
    if (left >= DAY_MS) return t('rank.tile.days', { n: num(Math.floor(left / DAY_MS)) })
    if (left >= HOUR_MS) return t('rank.tile.hours', { n: num(Math.floor(left / HOUR_MS)) })
    return t('rank.tile.mins', { n: num(Math.floor(left / MINUTE_MS)) })
  }
  return [
    ...news.map(({ kind, person }) => ({
      text: t(kind === 'lead' ? 'rank.tile.lead' : 'rank.tile.up', { name: pick(person.name) }),
      personId: person.id,
    })),
    ...(rank !== null && played > 0 ? [{ text: rank === 1 ? t('rank.tile.youLead') : t('rank.tile.rank', { rank: num(rank) }) }] : []),
    ...(gap === null ? [] : [{ text: t('rank.tile.gap', { n: num(gap) }) }]),
    ...(left > 0 ? [{ text: time() }] : []),
  ]
}
