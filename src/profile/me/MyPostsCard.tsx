import { ChevronRight, Plus } from 'lucide-react'
import { useCounts, useCountsLoaded } from '#/account/countsStore'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { MyPostsStrip } from '#/posts/feed/MyPostsStrip'
import { openPostInList } from '#/posts/feed/openPost'
import { loadMyPosts } from '#/posts/loadMyPosts'
import { useMyPosts } from '#/posts/localPosts'
import { useVisible } from '#/posts/visiblePosts'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { MeRow } from './MeRow'

/** The user's latest posts, including those that are still uploading, after a button for a new one. */
export function MyPostsCard({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  const myPosts = useMyPosts()
  const posts = useVisible(myPosts)
  const count = useCounts().posts
  const isKnown = useCountsLoaded()
  // The user may have published a post on another phone.
  useLoad(active && loadMyPosts, [])
  // Until the posts have loaded, the server's count tells whether there are any.
  if (!myPosts.length && !count && isKnown)
    return (
      <MeRow
        lead={
          <IconTile className="size-11 rounded-2xl">
            <Plus size={22} />
          </IconTile>
        }
        title={t('me.posts.first')}
        hint={t('me.posts.first.sub')}
        onOpen={() => navigate('/post/new')}
      />
    )
  return (
    <Card className="overflow-hidden py-3.5 ps-4">
      <header className="flex items-center justify-between pe-4 pb-3">
        <h2 className="h3">{t('me.posts')}</h2>
        <PlainButton className="small hit flex items-center gap-0.5 text-ink-muted" feel="select" onClick={() => navigate('/me/posts')}>
          {t('me.posts.all')}
          <ChevronRight size={16} className="mirror" aria-hidden="true" />
        </PlainButton>
      </header>
      <MyPostsStrip
        posts={posts}
        onNew={() => navigate('/post/new')}
        onOpen={(post) => openPostInList(navigate, posts, posts.indexOf(post))}
      />
    </Card>
  )
}
