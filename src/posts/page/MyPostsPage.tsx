import { Eye, Heart, Plus } from 'lucide-react'
import { useCounts, useCountsLoaded } from '#/account/countsStore'
import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { StatRow } from '#/ui/kit/lists/StatRow'
import { EmptyAlbum } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { openPostInList } from '../feed/openPost'
import { loadMoreMyPosts, loadMyPosts } from '../loadMyPosts'
import { useLocalPosts, useMyPosts } from '../localPosts'
import { useUploadText } from '../PostMarks'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'
import { likesNow, usePostActions, viewsNow } from '../postActions'

const TILE = 'relative aspect-square overflow-hidden rounded-2xl transition-transform active:scale-97'
const MAX_BONES = 8

async function loadMoreIds(): Promise<readonly number[]> {
  await loadMoreMyPosts()
  return useLocalPosts.getState().ids
}

/** All posts of the user, with the sum of their likes and views. */
export function MyPostsPage() {
  const t = useT()
  const num = useNum()
  const count = useCount()
  const navigate = useNavigate()
  const posts = useMyPosts()
  const loading = useLocalPosts((state) => state.loading)
  const cursor = useLocalPosts((state) => state.cursor)
  const counted = useCounts().posts
  const isKnown = useCountsLoaded()
  useLoad(loadMyPosts, [], { refreshes: true })
  const unread = useLocalPosts((state) => state.at === null && !state.failed)
  const failed = useLocalPosts((state) => state.at === null && state.failed)
  /** Number of placeholders while the first posts load. */
  const coming = unread && !posts.length ? (isKnown ? Math.min(counted, MAX_BONES) : MAX_BONES) : 0
  const isEmpty = !posts.length && !coming && !failed
  const actions = usePostActions()
  const formatTotal = (figure: typeof likesNow | typeof viewsNow) => {
    if (failed) return '–'
    if (coming) return '…'
    // More posts are still to be loaded.
    return `${count(posts.reduce((total, post) => total + figure(actions, post), 0))}${cursor ? '+' : ''}`
  }

  return (
    <Screen
      ref={useScrollRestoration()}
      title={t('me.posts')}
      action={
        <span className="small px-2 text-ink-muted">
          {t('me.posts.count', { n: (failed || (coming && !isKnown)) && !counted ? '–' : num(Math.max(posts.length, counted)) })}
        </span>
      }
    >
      <Card className="py-4">
        <StatRow
          stats={[
            { label: t('me.stat.likes'), value: formatTotal(likesNow), icon: <Heart size={14} />, tone: 'love' },
            { label: t('me.posts.views'), value: formatTotal(viewsNow), icon: <Eye size={14} /> },
          ]}
        />
      </Card>
      {isEmpty ? (
        <EmptyState
          drawing={<EmptyAlbum />}
          title={t('me.posts.first')}
          text={t('me.posts.first.sub')}
          action={{ label: t('me.posts.new'), icon: <Plus size={20} />, onPress: () => navigate('/post/new') }}
        />
      ) : (
        <div className="grid grid-cols-3 gap-2">
          <PlainButton
            className={`${TILE} small flex flex-col items-center justify-center gap-1.5 border-[1.5px] border-line-strong border-dashed text-ink-muted`}
            feel="select"
            onClick={() => navigate('/post/new')}
          >
            <Plus aria-hidden="true" size={24} className="text-brand" />
            {t('me.posts.new')}
          </PlainButton>
          {Array.from({ length: coming }, (_, k) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: placeholders are all the same
            <Skeleton key={k} className="aspect-square rounded-2xl" />
          ))}
          {posts.map((post, k) => (
            <OwnTile key={post.id} post={post} onOpen={() => openPostInList(navigate, posts, k, loadMoreIds)} />
          ))}
        </div>
      )}
      {failed && <OfflineState onRetry={() => loadMyPosts(true)} />}
      {cursor && <InfiniteSentinel loading={loading} onMore={loadMoreMyPosts} />}
    </Screen>
  )
}

function OwnTile({ post, onOpen }: { post: Post; onOpen: () => void }) {
  const t = useT()
  const upload = useUploadText(post.id)
  return (
    <PlainButton
      aria-label={[upload, t('me.posts.open'), post.caption].filter(Boolean).join(' ')}
      className={TILE}
      feel="light"
      onClick={onOpen}
    >
      <PostPicture post={post} marks="own" />
    </PlainButton>
  )
}
