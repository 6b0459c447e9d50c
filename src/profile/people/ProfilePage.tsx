import { Ban, Ellipsis, Flag, Share2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Navigate, useLocation } from 'react-router'
import { distanceFromMe } from '#/account/distanceOrigin'
import { useIsMe } from '#/account/ownIdentity'
import { photoSlots } from '#/account/profileStore'
import { useFlavor } from '#/core/access/flavor'
import { useT } from '#/core/i18n/hooks'
import { isSampleId } from '#/core/net/request/sampleIds'
import { useBlocksStore } from '#/people/blocksStore'
import { FollowButton } from '#/people/FollowButton'
import type { Person } from '#/people/person'
import { useUser } from '#/people/useUser'
import { loadMoreUserPosts, useUserPosts } from '#/posts/feed/userPosts'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useWalletStore } from '#/rewards/walletStore'
import { blockUser } from '#/safety/blocks/blockUser'
import { useAskToBlock } from '#/safety/blocks/useAskToBlock'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Card } from '#/ui/kit/Card'
import { NotFoundScreen } from '#/ui/kit/screens/NotFoundScreen'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { BadgeRow } from './BadgeRow'
import { Bio } from './Bio'
import { BlockedPerson } from './BlockedPerson'
import { badgesByIds } from './badgesByIds'
import { recallCardPlace } from './cardMorph'
import { GiftShelf } from './GiftShelf'
import { Membership } from './Membership'
import { PeerTiles } from './PeerTiles'
import { PersonCard } from './PersonCard'
import { type OverPerson, PersonSheets } from './PersonSheets'
import { PostTiles } from './PostTiles'
import { ProfileActionBar } from './ProfileActionBar'
import { ProfileSkeleton } from './ProfileSkeleton'
import { ProfileStats } from './ProfileStats'
import { shareProfile } from './personActions'
import { SharedInterests } from './SharedInterests'
import { useMuteAction } from './useMuteAction'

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
    <NotFoundScreen
      title={t('profile.gone')}
      action={around ? { label: t('profile.gone.back'), onPress: () => navigate('/') } : undefined}
      onRetry={failure === 'offline' ? retry : undefined}
    />
  )
}

function Profile({ person }: { person: Person }) {
  const t = useT()
  const navigate = useNavigate()
  const { around, social } = useFlavor()
  const gold = useWalletStore((wallet) => wallet.gold)
  const posts = useUserPosts(social ? person.id : null)
  const [from] = useState(() => recallCardPlace(person.id))
  const [over, setOver] = useState<OverPerson | 'menu'>(null)
  const scroller = useScrollRestoration()
  const muteAction = useMuteAction(person)
  const [askToBlock, question] = useAskToBlock()
  const leaveProfile = () => navigate('/', { replace: true })

  function blockAndLeave(): void {
    blockUser(person)
    leaveProfile()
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
            distanceKm={distanceFromMe(person)}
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
            <PostTiles posts={posts} shown={6} loadMore={() => loadMoreUserPosts(person.id)} className="aspect-square" />
          </Section>
        )}
        {badges.length > 0 && (
          <Section title={t('profile.badges')}>
            <BadgeRow badges={badges} />
          </Section>
        )}
        <GiftShelf userId={person.id} onSend={() => setOver({ gift: null })} />
        <AdSlot slot="profile.page.peers.above" />
        {around && <PeerTiles person={person} />}
      </Screen>

      <ActionSheet
        open={over === 'menu'}
        onClose={() => setOver(null)}
        title={name}
        actions={[
          muteAction,
          { label: t('profile.report'), icon: <Flag size={19} />, danger: true, onPress: () => setOver('report') },
          {
            label: t('report.block', { name }),
            icon: <Ban size={19} />,
            danger: true,
            onPress: async () => (await askToBlock(person)) && leaveProfile(),
          },
        ]}
      />
      <PersonSheets person={person} open={over === 'menu' ? null : over} onClose={() => setOver(null)} onBlock={blockAndLeave} />
      {question}
    </>
  )
}

function Section({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <Card className="p-4">
      {title && <h2 className="h3 mb-3">{title}</h2>}
      {children}
    </Card>
  )
}
