/*
 * Lists a game's votes, coins and number of players as small facts, each an icon with a translated
 * text. The row may wrap between facts, but not inside one.
 */
import { ThumbsUp, Users } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import type { NextGame } from './nextGamesStore'

const Fact = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
  <span className="flex items-center gap-1 whitespace-nowrap">
    {icon}
    {children}
  </span>
)

/** How popular a game is, and how many can play it. */
export function NextGameStats({ game: { votes, coins, players } }: { game: NextGame }) {
  const t = useT()
  const num = useNum()
  // The pair is the range of players. With [4, 4] the text names one number, 4, and with [2, 6] it
  // names both ends.
  const [fewest, most] = players
  return (
    <span className="tiny flex flex-wrap gap-x-3 gap-y-1 font-medium text-ink-muted">
      <Fact icon={<ThumbsUp aria-hidden="true" size={13} />}>{t('next.votes', { n: num(votes) })}</Fact>
      <Fact icon={<CoinArt size={14} />}>{t('next.coins', { n: num(coins) })}</Fact>
      <Fact icon={<Users aria-hidden="true" size={13} />}>
        {fewest === most ? t('next.players.one', { n: num(most) }) : t('next.players', { a: num(fewest), b: num(most) })}
      </Fact>
    </span>
  )
}
