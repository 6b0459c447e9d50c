import { Check } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { BADGE_GROUPS } from '#/core/rules/badges'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Progress } from '#/ui/kit/screens/Progress'
import { Screen } from '#/ui/kit/screens/Screen'
import { BadgeMedallion } from './BadgeMedallion'
import { BadgeBar, BadgeSheet } from './BadgeSheet'
import { MAX_FEATURED, useBadgeStore, useBadgesLoaded } from './badgeStore'
import { syncBadges } from './badgeSync'
import { type BadgeDef, type BadgeGroup, badgesFor, earnedCount, isBadgeEarned } from './badges'

/** All badges, the progress towards each, and which ones are pinned to the profile. */
export function MyBadgesScreen() {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const { counts, earned, featured } = useBadgeStore()
  const [open, setOpen] = useState<BadgeDef | null>(null)
  useLoad(syncBadges, [], { refreshes: true })
  const hasBadge = (badge: BadgeDef) => isBadgeEarned(earned, badge.id)
  const list = badgesFor(earned)
  const all = earnedCount(earned)
  const isKnown = useBadgesLoaded()
  const formatCount = (n: number, most: number) => t('me.badges.of', { n: isKnown ? num(n) : '–', all: num(most) })

  return (
    <>
      <Screen title={t('me.badges')} action={<span className="small px-2 font-bold text-ink-muted">{formatCount(all, list.length)}</span>}>
        <Progress aria-label={t('me.badges')} value={all} max={list.length} tone="gold" />
        {(Object.keys(BADGE_GROUPS) as BadgeGroup[]).map((group) => {
          const badges = list.filter((badge) => badge.group === group)
          return (
            // Rendered only when it gets near the viewport. `content-visibility` clips at the edges, so the padding leaves room for focus
            // rings.
            <section key={group} className="-mx-2 px-2 [contain-intrinsic-size:auto_260px] [content-visibility:auto]">
              <div className="mb-3 flex items-baseline justify-between">
                <h2 className="h2">{pick(BADGE_GROUPS[group])}</h2>
                <span className="tiny text-ink-muted">{formatCount(badges.filter(hasBadge).length, badges.length)}</span>
              </div>
              {/* With large text, four columns leave room for long names. */}
              <div className="grid grid-cols-[repeat(auto-fill,minmax(max(20%-7px,3.8em),1fr))] gap-x-1.5 gap-y-4">
                {badges.map((badge) => (
                  <PlainButton
                    key={badge.id}
                    className="flex min-w-0 flex-col items-center gap-1.5 transition-transform duration-150 active:scale-95"
                    feel="select"
                    onClick={() => setOpen(badge)}
                  >
                    <span className="relative">
                      <BadgeMedallion badge={badge} size={52} locked={!hasBadge(badge)} />
                      {featured.includes(badge.id) && (
                        <span className="absolute end-0 bottom-0 grid size-4.5 place-items-center rounded-full bg-brand text-on-brand ring-2 ring-ground">
                          <Check size={11} strokeWidth={3.5} aria-hidden="true" />
                        </span>
                      )}
                    </span>
                    <span
                      className={cn(
                        'tiny -mx-0.5 line-clamp-2 self-stretch text-center leading-tight',
                        !hasBadge(badge) && 'text-ink-faint',
                      )}
                    >
                      {pick(badge.name)}
                    </span>
                  </PlainButton>
                ))}
              </div>
            </section>
          )
        })}
      </Screen>
      <BadgeSheet
        badge={open}
        onClose={() => setOpen(null)}
        locked={!!open && !hasBadge(open)}
        hideMine
        footer={
          open &&
          (hasBadge(open) ? <PinButton id={open.id} /> : open.target > 1 && <BadgeBar badge={open} counts={counts} earned={earned} />)
        }
      />
    </>
  )
}

function PinButton({ id }: { id: string }) {
  const t = useT()
  const { featured, feature } = useBadgeStore()
  const isPinned = featured.includes(id)
  return (
    <Button
      block
      size="lg"
      variant={isPinned ? 'secondary' : 'primary'}
      onClick={() => {
        haptic('success')
        feature(id)
      }}
    >
      {t(isPinned ? 'me.badges.unpin' : featured.length >= MAX_FEATURED ? 'me.badges.pin.swap' : 'me.badges.pin')}
    </Button>
  )
}
