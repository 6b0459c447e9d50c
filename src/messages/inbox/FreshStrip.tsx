import { Gamepad2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { sharedInterests } from '#/account/sharedInterests'
import { haptic } from '#/core/device/haptics'
import { useList, useLocale, usePercent, useT } from '#/core/i18n/hooks'
import { pick } from '#/core/i18n/translate'
import { langAndDir } from '#/core/text/langAndDir'
import type { ChatThread } from '#/messages/records'
import { noteMatchesSeen } from '#/messages/store/list/newMatches'
import { MatchRing } from '#/messages/thread/MatchRing'
import type { Person } from '#/people/person'
import { useAdsConfig } from '#/rewards/ads/adsConfig'
import { openPartnerSite } from '#/rewards/ads/creatives'
import { useWalletStore } from '#/rewards/walletStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { Badge } from '#/ui/kit/text/Badge'

interface FreshStripProps {
  /** New people come first. */
  threads: readonly ChatThread[]
  /** How many of them are new. */
  newCount: number
  /** Whether the strip is on the visible page. */
  active: boolean
  onOpen: (id: number) => void
  onPlay: (id: number) => void
}

/** How many cards are rendered at first, and how many are added whenever the user comes near the end. */
const PORTION = 30
const NEAR_PX = 900

/** People with whom the user hasn't exchanged any messages yet, side by side. */
export function FreshStrip({ threads, newCount, active, onOpen, onPlay }: FreshStripProps) {
  const t = useT()
  const gold = useWalletStore((wallet) => wallet.gold)
  const hasAd = useAdsConfig().enabled['messages.online.ring'] === true && !gold
  const [drawn, setDrawn] = useState(PORTION)
  const strip = useRef<HTMLDivElement>(null)
  const ids = threads.map(({ id }) => id)
  useImpression(strip, active ? ids.join() : null, () => noteMatchesSeen(ids))
  return (
    <Scroller
      ref={strip}
      className="-mx-4 flex gap-2 px-4"
      onScroll={({ currentTarget: { scrollLeft, clientWidth, scrollWidth } }) => {
        // In right-to-left layouts the scroll position is negative.
        if (drawn < threads.length && scrollWidth - clientWidth - Math.abs(scrollLeft) < NEAR_PX) setDrawn(drawn + PORTION)
      }}
    >
      {threads.slice(0, drawn).map((thread, k) => (
        <FreshCard
          key={thread.id}
          person={thread.person}
          isNew={k < newCount}
          onOpen={() => onOpen(thread.id)}
          onPlay={() => onPlay(thread.id)}
        />
      ))}
      {hasAd && drawn >= threads.length && (
        <PlainButton
          className="flex w-text-36 shrink-0 flex-col items-center gap-2 p-3 text-center"
          feel="select"
          onClick={() => openPartnerSite('messages.fresh')}
        >
          <span className="tiny grid size-14 place-items-center rounded-full border border-line-strong border-dashed text-ink-muted">
            {t('ads.label')}
          </span>
          <span className="tiny text-ink-muted">{t('ads.dock.fendra.title')}</span>
        </PlainButton>
      )}
    </Scroller>
  )
}

interface FreshCardProps {
  person: Person
  isNew: boolean
  onOpen: () => void
  onPlay: () => void
}

function FreshCard({ person, isNew, onOpen, onPlay }: FreshCardProps) {
  const t = useT()
  const locale = useLocale()
  const percent = usePercent()
  const list = useList()
  const [common] = sharedInterests(person)
  const line = common
    ? t('msg.fresh.both', { x: pick(common, locale) })
    : person.online
      ? t('around.online')
      : (person.area && pick(person.area, locale)) || person.bio
  return (
    <Card className="relative flex w-text-36 shrink-0 flex-col bg-linear-to-b from-love-soft to-60% to-transparent p-3">
      <PlainButton
        aria-label={list([
          t('msg.fresh.open', { name: person.name }),
          person.match > 0 && `${percent(person.match)} ${t('profile.matchShort')}`,
        ])}
        className="mb-2.5 flex flex-1 flex-col rounded-card items-center text-center"
        feel="select"
        onClick={onOpen}
      >
        <MatchRing percent={person.match} size={72} dim={!person.online}>
          <PersonAvatar person={person} size={60} presence={person.online} />
        </MatchRing>
        <PersonName person={person} className="h3 mt-1.5 justify-center" />
        {isNew && (
          <Badge tone="love" className="absolute start-2 top-2">
            {t('msg.fresh.new')}
          </Badge>
        )}
        <span
          {...langAndDir(line)}
          className={cn('tiny mt-0.5 max-w-full truncate', !common && person.online ? 'text-live' : 'text-ink-muted')}
        >
          {line}
        </span>
      </PlainButton>
      <Button
        size="sm"
        variant="tonal"
        icon={<Gamepad2 size={15} />}
        onClick={() => {
          haptic('medium')
          onPlay()
        }}
      >
        {t('msg.fresh.play')}
      </Button>
    </Card>
  )
}
