import { ChevronRight } from 'lucide-react'
import { useNavigate } from 'react-router'
import { useMyUserId } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { MyPostsStrip } from '#/posts/feed/MyPostsStrip'
import { openPostInList } from '#/posts/feed/openPost'
import { useUserPosts } from '#/posts/feed/userPosts'
import { useT } from '#/ui/i18n/hooks'
import { Card } from '#/ui/kit/Card'

/** The person's latest posts, after the way to a new one. */
export function MyPostsCard() {
  const t = useT()
  const navigate = useNavigate()
  const posts = useUserPosts(useMyUserId())
  return (
    <Card className="overflow-hidden py-3.5 ps-4">
      <header className="flex items-center justify-between pe-4 pb-3">
        <h2 className="h3">{t('me.posts')}</h2>
        <button
          type="button"
          className="small hit flex items-center gap-0.5 text-ink-muted"
          onClick={() => {
            haptic('select')
            navigate('/me/posts')
          }}
        >
          {t('me.posts.all')}
          <ChevronRight size={16} className="mirror" aria-hidden="true" />
        </button>
      </header>
      <MyPostsStrip
        posts={posts}
        onNew={() => navigate('/post/new')}
        onOpen={(post) => openPostInList(navigate, posts, posts.indexOf(post))}
      />
    </Card>
  )
}
