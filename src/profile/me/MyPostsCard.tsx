import { ChevronRight } from 'lucide-react'
import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { MyPostsStrip } from '#/posts/feed/MyPostsStrip'
import { openPostInList } from '#/posts/feed/openPost'
import { loadMyPosts } from '#/posts/localPosts'
import { useMyPosts } from '#/posts/ownPosts'
import { useT } from '#/ui/i18n/hooks'
import { Card } from '#/ui/kit/Card'

/** The person's latest posts, also those that are still on their way, after the way to a new one. */
export function MyPostsCard() {
  const t = useT()
  const navigate = useNavigate()
  const posts = useMyPosts()
  useEffect(() => void loadMyPosts(), [])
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
