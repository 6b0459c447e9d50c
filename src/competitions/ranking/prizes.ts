import type { Translate } from '#/core/i18n/hooks'
import { useCompetitions } from '../competitionsStore'
import type { PrizeTable, RankPeriod, RankPrizeBand } from '../rankingBoard'

export const NO_PRIZES: PrizeTable = { bands: [], paidTo: 0, floor: 0, tail: { minPlayed: 0, coins: 0 } }

/** `paidTo` is computed from the bands, whatever the server says. */
export const prizeTable = (bands: RankPrizeBand[], floor = 0, tail = NO_PRIZES.tail): PrizeTable => ({
  bands,
  floor,
  tail,
  paidTo: Math.max(0, ...bands.map(({ to }) => to)),
})

/** Without an account there are no prizes, because nobody would pay them. */
export function usePrizeTable(game: string, period: RankPeriod): PrizeTable {
  const board = useCompetitions(({ rankings }) => rankings[`${game}:${period}`])
  return board ? prizeTable(board.prize.bands, board.prize.floor, board.prize.tail) : NO_PRIZES
}

export const bandFor = ({ bands }: Pick<PrizeTable, 'bands'>, rank: number): RankPrizeBand | undefined =>
  bands.find(({ from, to }) => from <= rank && rank <= to)

/** A sentence that says who wins prizes: the first ranks, and, if there is a prize for everyone else, what they have to do for it. */
export function prizeRule({ paidTo, tail }: PrizeTable, t: Translate, num: (value: number) => string): string {
  if (!paidTo) return ''
  const n = num(paidTo)
  if (tail.coins <= 0) return t('rank.hist.dry.sub', { n })
  return `${t('rank.hist.dry.main', { n })} ${t('rank.hist.rest', { n: num(tail.minPlayed), c: num(tail.coins) })}`
}

export type Prize = Pick<RankPrizeBand, 'diamonds' | 'coins' | 'goldDays'>

export const hasPrize = (prize: Prize | undefined): prize is Prize =>
  !!prize && (prize.diamonds > 0 || prize.coins > 0 || prize.goldDays > 0)

const PARTS = [
  ['diamonds', 'rank.prize.d'],
  ['coins', 'rank.prize.c'],
  ['goldDays', 'rank.prize.g'],
] as const

export interface PrizePart {
  kind: keyof Prize
  amount: number
  key: (typeof PARTS)[number][1]
}

/** The parts of a prize in display order. */
export const partsOf = (prize: Prize): PrizePart[] =>
  PARTS.map(([kind, key]) => ({ kind, key, amount: prize[kind] })).filter(({ amount }) => amount > 0)

/** "100 gems + 7 days of Gold". */
export const prizeWords = (prize: Prize, t: Translate, num: (value: number) => string): string =>
  partsOf(prize)
    .map(({ key, amount }) => t(key, { n: num(amount) }))
    .join(' + ')
