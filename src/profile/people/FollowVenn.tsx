import type { Counts } from '#/account/countsStore'
import { haptic } from '#/core/device/haptics'
import { useCount, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import './FollowVenn.css'

export type FollowFacet = 'friends' | 'followers' | 'following'

interface FollowVennProps {
  counts: Counts
  facet: FollowFacet
  onFacet: (facet: FollowFacet) => void
}

/** Two circles for followers and followed people. Friends are where they overlap. */
export function FollowVenn({ counts, facet, onFacet }: FollowVennProps) {
  const t = useT()
  const count = useCount()
  const facetProps = (which: FollowFacet) => ({
    type: 'button' as const,
    'aria-pressed': facet === which,
    onClick: () => {
      if (facet === which) return
      haptic('select')
      onFacet(which)
    },
  })
  return (
    <figure>
      <div className="venn">
        <PlainButton {...facetProps('following')} className="venn-circle tone-brand">
          <b className="h2 tabular-nums">{count(counts.following)}</b>
          <span className="tiny">{t('profile.stats.following')}</span>
        </PlainButton>
        <PlainButton {...facetProps('followers')} className="venn-circle tone-gold">
          <b className="h2 tabular-nums">{count(counts.followers)}</b>
          <span className="tiny">{t('profile.stats.followers')}</span>
        </PlainButton>
        <span aria-hidden="true" className="venn-lens" />
        <PlainButton {...facetProps('friends')} aria-label={`${t('me.stat.friends')}: ${count(counts.friends)}`} className="venn-middle">
          <b className={cn('h1 tabular-nums', facet === 'friends' && 'text-live')}>{count(counts.friends)}</b>
        </PlainButton>
      </div>
      <figcaption className="tiny mt-2 flex items-center justify-center gap-1.5 text-ink-muted">
        <span aria-hidden="true" className="size-2 rounded-full bg-live" />
        {t('people.venn.lens')}
      </figcaption>
    </figure>
  )
}
