import { useCount, useT } from '#/core/i18n/hooks'

/** Number of wins, as the last column of a leaderboard. */
export function WinCount({ wins }: { wins: number }) {
  const t = useT()
  const count = useCount()
  return (
    <span className="flex min-w-9 shrink-0 flex-col items-center leading-none">
      <b className="h3 tabular-nums">{count(wins)}</b>
      <span className="tiny text-ink-muted">{t('rank.wins.unit', { n: wins })}</span>
    </span>
  )
}
