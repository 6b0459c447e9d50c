import { Ban, Ellipsis, Flag, Share2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Navigate, useLocation } from 'react-router'
import { distanceFromMe } from '#/account/measuringPoint'
import { haptic } from '#/core/device/haptics'
import { useFlavor } from '#/core/net/flavour'
import { useLoad } from '#/core/net/useLoad'
import { isSampleId, sampleNumber } from '#/lib/sampleIds'
import { useNavigate } from '#/lib/useNavigate'
import { useBlocksStore } from '#/people/blocksStore'
import { FollowButton } from '#/people/FollowButton'
import { useIsMe } from '#/people/ownIdentity'
import type { Person } from '#/people/person'
import { photoSlots } from '#/people/profileStore'
import { useUser } from '#/people/useUser'
import { loadMoreUserPosts, useUserPosts } from '#/posts/feed/userPosts'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { BadgeSheet } from '#/rewards/badges/BadgeSheet'
import type { BadgeDef } from '#/rewards/badges/badges'
import { GiftTile } from '#/rewards/gifts/GiftTile'
import { loadUserGifts, useUserGiftsStore } from '#/rewards/gifts/giftCalls'
import { GIFTS, giftById } from '#/rewards/gifts/gifts'
import { useWalletStore } from '#/rewards/walletStore'
import { blockUser } from '#/safety/blocks/blockUser'
import { useAskToBlock } from '#/safety/blocks/useAskToBlock'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { PersonName } from '#/ui/identity/PersonName'
import { Photo } from '#/ui/identity/Photo'
import { ActionSheet } from '#/ui/kit/ActionSheet'
import { Button } from '#/ui/kit/Button'
import { Card } from '#/ui/kit/Card'
import { Count } from '#/ui/kit/Count'
import { GoneScreen } from '#/ui/kit/GoneScreen'
import { IconButton } from '#/ui/kit/IconButton'
import { LevelBadge } from '#/ui/kit/LevelBadge'
import { Screen } from '#/ui/kit/Screen'
import { useReturn } from '#/ui/kit/useReturn'
import { formatMonthYear } from '#/ui/text/monthYear'
import { BadgeRow } from './BadgeRow'
import { Bio } from './Bio'
import { BlockedPerson } from './BlockedPerson'
import { badgesByIds } from './badgesByIds'
import { recallCardPlace } from './cardMorph'
import { GiftDetailSheet } from './GiftDetailSheet'
import { PersonCard } from './PersonCard'
import { type OverPerson, PersonSheets } from './PersonSheets'
import { PostTiles } from './PostTiles'
import { ProfileActionBar } from './ProfileActionBar'
import { ProfileSkeleton } from './ProfileSkeleton'
import { ProfileStats } from './ProfileStats'
import { shareProfile } from './personActions'
import { SharedInterests } from './SharedInterests'
import { type GiftShelfRow, sampleGiftShelf } from './sampleGiftShelf'
import { useSimilarPeople } from './similarPeople'

/** The profile of a person, by id or username. */
export function ProfilePage({ id }: { id: string }) {
  const t = useT()
  const navigate = useNavigate()
  const { around } = useFlavor()
  const isMe = useIsMe()
  const { state } = useLocation()
  /** The screen that opened the page may have passed on the person. */
  const [given] = useState<Person | null>(state?.person ?? null)
  const { person, pending, failure, retry } = useUser(id, given)
  const blocked = useBlocksStore(({ ids }) => !!person && ids.includes(person.id))

  if (pending) return <ProfileSkeleton />
  if (person && isMe(person.id)) return <Navigate to="/me" replace />
  if (person && !blocked) return <Profile person={person} />
  if (person)
    return (
      <Screen>
        <BlockedPerson person={person} />
      </Screen>
    )
  return (
    <GoneScreen
      title={t('profile.gone')}
      action={around ? { label: t('profile.gone.back'), onPress: () => navigate('/') } : undefined}
      onRetry={failure === 'offline' ? retry : undefined}
    />
  )
}

function Profile({ person }: { person: Person }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const navigate = useNavigate()
  const { around, social } = useFlavor()
  const gold = useWalletStore((wallet) => wallet.gold)
  const posts = useUserPosts(social ? person.id : null)
  const peers = useSimilarPeople(around ? person.id : null)
  const gifts = useGiftShelf(person.id)
  const [from] = useState(() => recallCardPlace(person.id))
  const [over, setOver] = useState<OverPerson | 'menu'>(null)
  const [badge, setBadge] = useState<BadgeDef | null>(null)
  const [gift, setGift] = useState<GiftShelfRow | null>(null)
  const scroller = useReturn()
  const [askToBlock, question] = useAskToBlock()
  const leave = () => navigate('/', { replace: true })

  function block(): void {
    blockUser(person)
    leave()
  }

  const name = person.name
  const badges = badgesByIds(person.badges)
  return (
    <>
      <Screen
        ref={scroller}
        title={name}
        action={
          <IconButton label={t('profile.more.menu')} className="size-11 rounded-full text-ink" onClick={() => setOver('menu')}>
            <Ellipsis size={21} />
          </IconButton>
        }
        picture={
          <PersonCard
            underHeader
            person={person}
            distanceKm={distanceFromMe(person.at)}
            photos={photoSlots(person.photos, gold)}
            scroller={scroller}
            from={from}
          />
        }
        className="gap-3"
        footer={<ProfileActionBar person={person} hearts={around} onGift={() => setOver({ gift: null })} />}
      >
        <div className="flex flex-col items-center gap-2 pt-2">
          {around && <ProfileStats person={person} className="w-full" />}
          <Membership person={person} />
        </div>
        <div className="mb-1.5 flex gap-2.5 *:min-h-12.5 *:min-w-0 *:flex-1">
          <FollowButton person={person} />
          {!isSampleId(person.id) && (
            <Button icon={<Share2 size={18} aria-hidden="true" />} onClick={() => shareProfile(person)}>
              {t('profile.share')}
            </Button>
          )}
        </div>
        {person.bio.trim() && (
          <Section>
            <Bio person={person} />
          </Section>
        )}
        {around && person.interests.length > 0 && (
          <Section title={t('profile.interests')}>
            <SharedInterests person={person} />
          </Section>
        )}
        {posts.length > 0 && (
          <Section title={t('profile.posts')}>
            <PostTiles posts={posts} shown={6} more={() => loadMoreUserPosts(person.id)} className="aspect-square" />
          </Section>
        )}
        {badges.length > 0 && (
          <Section title={t('profile.badges')}>
            <BadgeRow badges={badges} onPick={setBadge} />
          </Section>
        )}
        {gifts.length > 0 && (
          <Section title={t('profile.gifts')} lead={t('profile.gifts.sub')}>
            <div className="flex flex-wrap gap-2.5">
              {gifts.map((row) => (
                <button
                  key={row.gift.id}
                  type="button"
                  aria-label={`${pick(row.gift.name)} · ${t('profile.gifts.count', { n: num(row.n) })}`}
                  className="relative transition duration-150 ease-kv active:scale-94"
                  onClick={() => {
                    haptic('select')
                    setGift(row)
                  }}
                >
                  <GiftTile gift={row.gift} size={60} />
                  {row.n > 1 && <Count value={row.n} tone="neutral" className="-end-1 -top-1 absolute ring-2 ring-surface" />}
                </button>
              ))}
            </div>
          </Section>
        )}
        <AdSlot slot="profile.page.peers.above" />
        {peers.length > 0 && (
          <section className="pt-1.5">
            <h2 className="h3">{t('profile.peers')}</h2>
            <p className="small mb-3 text-ink-muted">{t('profile.peers.sub', { name })}</p>
            <div className="grid grid-cols-3 gap-2">
              {peers.map((peer) => (
                <PeerTile key={peer.id} person={peer} />
              ))}
            </div>
          </section>
        )}
      </Screen>

      <ActionSheet
        open={over === 'menu'}
        onClose={() => setOver(null)}
        title={name}
        actions={[
          { label: t('profile.report'), icon: <Flag size={19} />, danger: true, onPress: () => setOver('report') },
          {
            label: t('report.block', { name }),
            icon: <Ban size={19} />,
            danger: true,
            onPress: async () => (await askToBlock(person)) && leave(),
          },
        ]}
      />
      <PersonSheets person={person} open={over === 'menu' ? null : over} onClose={() => setOver(null)} onBlock={block} />
      {question}
      <BadgeSheet badge={badge} onClose={() => setBadge(null)} />
      <GiftDetailSheet
        row={gift}
        onClose={() => setGift(null)}
        onSend={() => {
          setGift(null)
          setOver({ gift: null })
        }}
      />
    </>
  )
}

/** A person's received gifts, without those that this version of the app doesn't know. */
function useGiftShelf(userId: number): GiftShelfRow[] {
  useLoad(() => loadUserGifts(userId, true), [userId])
  const shelf = useUserGiftsStore(({ byUser }) => byUser[userId]?.shelf) ?? []
  if (isSampleId(userId)) return sampleGiftShelf(sampleNumber(userId), GIFTS)
  return shelf.flatMap(({ ref, n }) => {
    const gift = giftById(ref)
    return gift ? [{ gift, n }] : []
  })
}

/** A person's level, and when they joined. */
function Membership({ person: { level, joinedAt } }: { person: Person }) {
  const t = useT()
  const num = useNum()
  if (level === undefined && !joinedAt) return null
  const parts = [
    level !== undefined && t('profile.level', { n: num(level) }),
    joinedAt && t('profile.since', { when: formatMonthYear(joinedAt) }),
  ]
  return (
    <p className="small flex items-center gap-1.5 text-ink-muted">
      {level !== undefined && <LevelBadge level={level} size={24} showNumber={false} />}
      {parts.filter(Boolean).join(' · ')}
    </p>
  )
}

function Section({ title, lead, children }: { title?: string; lead?: string; children: ReactNode }) {
  return (
    <Card className="p-4">
      {title && <h2 className={lead ? 'h3' : 'h3 mb-3'}>{title}</h2>}
      {lead && <p className="small mb-3 text-ink-muted">{lead}</p>}
      {children}
    </Card>
  )
}

function PeerTile({ person }: { person: Person }) {
  const num = useNum()
  const navigate = useNavigate()
  return (
    <button
      type="button"
      data-theme="dark"
      className="relative aspect-[0.72] overflow-hidden rounded-card text-start text-white transition duration-150 ease-kv active:scale-96"
      onClick={() => {
        haptic('select')
        navigate(`/u/${person.id}`, { state: { person } })
      }}
    >
      <Photo src={person.photos[0]} fallback={person.fallback} />
      <span className="h3 absolute inset-x-0 bottom-0 bg-linear-to-t from-black/85 to-transparent px-3 pt-9 pb-2">
        <PersonName person={person} seal={false}>
          {person.age > 0 && <span className="font-normal">{num(person.age)}</span>}
        </PersonName>
      </span>
    </button>
  )
}
