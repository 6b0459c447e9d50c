import { ChevronRight, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { toSampleId } from '#/core/net/request/sampleIds'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { BadgeMedallion } from '#/rewards/badges/BadgeMedallion'
import { MAX_FEATURED, useBadgeStore, useBadgesLoaded } from '#/rewards/badges/badgeStore'
import { BADGES, badgeById, badgesFor, earnedCount, isBadgeEarned, nextBadge } from '#/rewards/badges/badges'
import { GiftTile } from '#/rewards/gifts/GiftTile'
import { loadInventory, useShelf, useShelfCount } from '#/rewards/gifts/giftInventory'
import { giftById } from '#/rewards/gifts/gifts'
import type { GiftRecord } from '#/rewards/gifts/giftsStore'
import { Avatar } from '#/ui/identity/Avatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { useNavigate } from '#/ui/navigation/useNavigate'

const SLOTS = MAX_FEATURED

/** The user's badges and received gifts, three of each. */
export function BadgesGiftsCard() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { earned, featured, counts } = useBadgeStore()
  const got = useShelf()
  const giftCount = useShelfCount()
  const badgesKnown = useBadgesLoaded()
  useLoad(loadInventory, [])

  const pinned = featured.flatMap((id) => badgeById(id) ?? [])
  const others = BADGES.filter((badge) => isBadgeEarned(earned, badge.id) && !pinned.includes(badge))
  const badges = [...pinned, ...others].slice(0, SLOTS)
  const next = badges.length < SLOTS ? nextBadge(counts, earned) : undefined
  return (
    <Card className="flex divide-x divide-line">
      <Half
        title={t('me.badges')}
        count={t('me.badges.of', { n: badgesKnown ? num(earnedCount(earned)) : '–', all: num(badgesFor(earned).length) })}
        onAll={() => navigate('/me/badges')}
      >
        {badges.map((badge) => (
          <BadgeMedallion key={badge.id} badge={badge} size={44} />
        ))}
        {next && <BadgeMedallion badge={next} size={44} locked lock />}
        {!badges.length && !next && <EmptySlot />}
      </Half>
      <Half title={t('me.gifts')} count={giftCount === null ? '–' : num(giftCount)} onAll={() => navigate('/me/gifts')}>
        {got.slice(0, SLOTS).map((record) => (
          <ReceivedGift key={record.key} record={record} />
        ))}
        {got.length < SLOTS && <EmptySlot />}
      </Half>
    </Card>
  )
}

interface HalfProps {
  title: string
  count: string
  onAll: () => void
  children: ReactNode
}

function Half({ title, count, onAll, children }: HalfProps) {
  const t = useT()
  return (
    <section className="relative min-w-0 flex-1 basis-0 p-3.5">
      <header className="flex items-center gap-0.5">
        <h2 className="h3 min-w-0 flex-1 truncate">{title}</h2>
        <span className="tiny text-ink-muted">{count}</span>
        <ChevronRight size={15} aria-hidden="true" className="mirror text-ink-faint" />
      </header>
      <PlainButton
        aria-label={`${title}: ${t('me.seeAll')}`}
        className="absolute inset-0 rounded-card active:bg-fill"
        feel="select"
        onClick={onAll}
      />
      <div className="pointer-events-none relative mt-3 flex justify-between gap-px [&_button]:pointer-events-auto">{children}</div>
    </section>
  )
}

/** A gift with the sender's face. Opens the sender's profile. */
function ReceivedGift({ record }: { record: GiftRecord }) {
  const navigate = useNavigate()
  const sample = useSamplePeople().find(({ id }) => !record.whoName && id === toSampleId(record.who))
  const {
    gift: id,
    who,
    whoName,
    whoPhoto,
    whoFallback,
  } = sample
    ? { ...record, who: String(sample.id), whoName: sample.name, whoPhoto: sample.photos[0], whoFallback: sample.fallback }
    : record
  const gift = giftById(id)
  if (!gift) return null
  return (
    <span className="relative">
      <GiftTile gift={gift} size={44} radius={15} />
      {whoName && (
        <PlainButton
          aria-label={whoName}
          className="hit -end-1 -bottom-1 absolute! rounded-full ring-2 ring-ground"
          feel="select"
          onClick={() => {
            if (Number(who) > 0) navigate(`/u/${who}`)
          }}
        >
          <Avatar src={whoPhoto} fallback={whoFallback} size={20} />
        </PlainButton>
      )}
    </span>
  )
}

const EmptySlot = () => (
  <span className="grid size-11 place-items-center rounded-full border border-line-strong border-dashed text-ink-faint">
    <Plus size={18} aria-hidden="true" />
  </span>
)
