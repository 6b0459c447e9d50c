/*
 * Draws the tiers from lowest to highest with a connecting line before each one but the first. The
 * index of the user's tier decides what is filled: lines up to and including it, and tiers below
 * it. The user's own tier is marked as the current step instead, with a ring and a larger badge,
 * and higher tiers are dimmed.
 */
import { Fragment } from 'react'
import { useT } from '#/core/i18n/hooks'
import { LEAGUE_TIERS, type LeagueTier, tierIndex } from '#/core/rules/leagues'
import { cn } from '#/ui/kit/cn'
import { LeagueBadge } from './LeagueBadge'
import { leagueTierKey } from './leagueLook'

/** All league tiers in a row, filled up to the user's. */
export function LeagueLadder({ tier }: { tier: LeagueTier }) {
  const t = useT()
  // For index 2, the lines before tiers 1 and 2 and the tiers 0 and 1 count as done, four elements
  // in all.
  const reached = tierIndex(tier)
  return (
    <ol aria-label={t('league.ladder')} className="flex items-start">
      {LEAGUE_TIERS.map((step, k) => (
        <Fragment key={step}>
          {k > 0 && (
            <li
              aria-hidden="true"
              data-done={k <= reached || undefined}
              className={cn('mt-[15px] h-0.5 min-w-2 flex-1 rounded-full', k <= reached ? 'bg-brand' : 'bg-line-strong')}
            />
          )}
          <li
            aria-current={step === tier ? 'step' : undefined}
            data-done={k < reached || undefined}
            className="flex w-11 flex-col items-center gap-1.5"
          >
            <span
              className={cn(
                'grid size-8 place-items-center rounded-full',
                step === tier && 'ring-2 ring-brand ring-offset-2 ring-offset-ground',
                k > reached && 'opacity-45',
              )}
            >
              <LeagueBadge tier={step} size={step === tier ? 32 : 24} />
            </span>
            <span className={cn('tiny whitespace-nowrap', step === tier ? 'font-bold text-ink' : 'text-ink-muted')}>
              {t(leagueTierKey(step))}
            </span>
          </li>
        </Fragment>
      ))}
    </ol>
  )
}
