import type { Translate } from '#/core/i18n/hooks'
import { lastPaid } from '#/core/rules/cups'
import type { Cup, CupEntry } from './cup'

/** The result of a finished cup in a sentence. */
export function cupOutcome(
  cup: Cup,
  { state, rank = 0, prize = 0, matches }: CupEntry,
  t: Translate,
  num: (value: number) => string,
): string {
  if (state === 'paid') return t('cup.mine.paid', { n: num(prize), rank: num(rank) })
  if (state === 'held') return t('cup.mine.held', { n: num(prize) })
  if (state !== 'closed') return t('cup.mine.judging')
  if (!matches.length) return t('cup.mine.unplayed')
  const paid = lastPaid(cup)
  return paid ? t('cup.mine.closed', { rank: num(rank), paid: num(paid) }) : t('cup.mine.placed', { rank: num(rank) })
}
