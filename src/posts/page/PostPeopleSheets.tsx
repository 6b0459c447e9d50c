import { Eye, Heart, Sparkles } from 'lucide-react'
import { memo, useEffect, useEffectEvent } from 'react'
import { useIsMe } from '#/account/ownIdentity'
import { useCount, useDigits, useNum, usePercent, usePick, useT } from '#/core/i18n/hooks'
import { FacesList } from '#/people/FacesList'
import { FollowButton } from '#/people/FollowButton'
import { useFollowRelation } from '#/people/followStore'
import type { Person } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { Avatar } from '#/ui/identity/Avatar'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { LongList } from '#/ui/kit/lists/LongList'
import { FirstHello, NothingFound, QuietCity } from '#/ui/kit/pictures/drawings'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'
import { useLastValue } from '#/ui/kit/useLastValue'
import type { Post } from '../post'
import { likesNow, usePostActions, viewsNow } from '../postActions'
import { newViewsSince, usePostViewsStore } from '../postViewsStore'
import { usePostLikers, usePostViewers } from './postPeople'

const DETENTS = [0.62, 0.94]

interface SheetProps {
  /** The sheet is open while this is set. */
  post: Post | null
  onClose: () => void
}

/** How often an own post was seen, and by whom. */
export function PostViewsSheet({ post, onClose }: SheetProps) {
  const t = useT()
  return (
    <Sheet open={post !== null} onClose={onClose} title={t('views.title')} tall>
      {post && <Views post={post} />}
    </Sheet>
  )
}

function Views({ post }: { post: Post }) {
  const t = useT()
  const num = useNum()
  const count = useCount()
  const gold = useWalletStore((wallet) => wallet.gold)
  const views = usePostActions((done) => viewsNow(done, post))
  const fresh = usePostViewsStore(({ seen }) => newViewsSince(seen, post.id, views))
  // Also views that arrive while the sheet is open stay new until it closes.
  const markSeen = useEffectEvent(() => usePostViewsStore.getState().markSeen(post.id, views))
  useEffect(() => () => markSeen(), [])
  const { people: viewers, total, ready, failed, cursor, more, retry } = usePostViewers(post.id)
  const people = viewers.map(({ photos, fallback, name }) => ({ src: photos[0], avatar: fallback, name }))
  return (
    <div className="flex flex-col gap-4 pb-3">
      <div className="flex gap-2">
        <ViewsStat label={t('views.total')} value={count(views)} />
        <ViewsStat label={t('views.fresh')} value={fresh > 0 ? `+${num(fresh)}` : num(0)} lit={fresh > 0} />
      </div>
      {views === 0 ? (
        <EmptyState small drawing={<QuietCity />} title={t('views.none')} />
      ) : ready && total === 0 ? (
        // Views of people who browse invisibly or were blocked have no name.
        <EmptyState small drawing={<QuietCity />} title={t(views > 1 ? 'views.unnamed' : 'views.onlyYou')} />
      ) : gold ? (
        <section>
          <h3 className="h3 pb-1">{t('views.who')}</h3>
          {failed ? (
            <OfflineState onRetry={retry} />
          ) : ready ? (
            <FacesList faces={people} />
          ) : (
            <ListSkeleton rows={4} faces className="-mx-3" />
          )}
          {cursor && <InfiniteSentinel onMore={more} />}
        </section>
      ) : (
        <Card className="flex flex-col items-center gap-2 bg-gold-soft p-5 text-center">
          <span aria-hidden="true" className="flex h-16 blur-[7px]">
            {people.slice(0, 4).map(({ src, avatar }, k) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: blurred faces have no ids
              <Avatar key={k} src={src} fallback={avatar} size="lg" className="-ms-2.5 first:ms-0" />
            ))}
          </span>
          <h3 className="h3 text-gold-strong">{t('views.who')}</h3>
          <p className="small text-ink-muted">{t('views.locked')}</p>
        </Card>
      )}
    </div>
  )
}

const ViewsStat = ({ label, value, lit = false }: { label: string; value: string; lit?: boolean }) => (
  <div className="flex-1 rounded-card bg-fill px-4 py-3">
    <span className="tiny flex items-center gap-1.5 text-ink-muted">
      <Eye aria-hidden="true" size={14} />
      {label}
    </span>
    <bdi className={cn('h1 block w-fit tabular-nums', lit && 'text-brand')}>{value}</bdi>
  </div>
)

interface PostLikersSheetProps extends SheetProps {
  onPerson: (person: Person) => void
}

/** The people who like a post. */
export function PostLikersSheet({ post, onClose, onPerson }: PostLikersSheetProps) {
  const t = useT()
  const count = useCount()
  const last = useLastValue(post)
  const likes = usePostActions((done) => (last ? likesNow(done, last) : 0))
  const { people, total, ready, failed, isGone, cursor, more, retry } = usePostLikers(
    post?.id ?? null,
    last ? { authorId: last.author.id, likes } : undefined,
  )
  return (
    <Sheet
      open={post !== null}
      onClose={onClose}
      detents={DETENTS}
      title={t('likers.word', { n: count(total ?? likes) })}
      header={
        <header className="flex items-center gap-3 px-5 pb-4">
          <IconTile tone="love" className="size-12 rounded-full bg-love-fill text-white">
            <Heart aria-hidden="true" size={24} fill="currentColor" />
          </IconTile>
          <h2 className="h1 tabular-nums">{t('likers.word', { n: count(total ?? likes) })}</h2>
        </header>
      }
    >
      {!people.length && !ready && <ListSkeleton faces className="-mx-3" />}
      {!people.length && failed && <OfflineState onRetry={retry} />}
      {isGone && <EmptyState small drawing={<NothingFound />} title={t('post.gone')} />}
      {!people.length && ready && !failed && !isGone && <EmptyState small drawing={<FirstHello />} title={t('likers.none')} />}
      <LongList items={people} rowHeight={64} className="divide-y divide-line">
        {(person) => <LikerRow key={person.id} person={person} onOpen={onPerson} />}
      </LongList>
      {cursor && <InfiniteSentinel onMore={more} />}
    </Sheet>
  )
}

const LikerRow = memo(function LikerRow({ person, onOpen }: { person: Person; onOpen: (person: Person) => void }) {
  const t = useT()
  const pick = usePick()
  const digits = useDigits()
  const percent = usePercent()
  const isOwn = useIsMe()(person.id)
  const relation = useFollowRelation(person.id)
  const city = pick(person.city)
  return (
    <div className="flex min-h-16 items-center gap-3">
      <PlainButton className="flex min-w-0 flex-1 items-center gap-3 py-2 text-start" feel="select" onClick={() => onOpen(person)}>
        <PersonAvatar person={person} presence />
        <span className="min-w-0 flex-1">
          <PersonName person={person} className="h3">
            {person.age > 0 && <span className="font-normal text-ink-muted">{digits(person.age)}</span>}
          </PersonName>
          <span className="small flex items-center gap-2 text-ink-muted">
            {city && <span className="truncate">{city}</span>}
            {person.match > 0 && !isOwn && (
              <span className="flex shrink-0 items-center gap-1 text-brand">
                <Sparkles aria-hidden="true" size={13} />
                {t('explore.search.match', { p: percent(person.match) })}
              </span>
            )}
          </span>
        </span>
      </PlainButton>
      {!isOwn &&
        (relation === 'none' ? (
          <FollowButton person={person} size="sm" />
        ) : (
          <Badge tone="neutral">{t(relation === 'friends' ? 'profile.follow.friends' : 'profile.follow.on')}</Badge>
        ))}
    </div>
  )
})
