import { createViewBeacon } from '#/account/viewBeacon'
import { onBackground } from '#/lib/foreground'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { usePostActions } from './postActions'
import { usePostViewsStore } from './postViewsStore'

const postViews = createViewBeacon<{ id: number; views: number }>({
  path: '/posts/views',
  idOf: ({ id }) => id,
  onSent: (posts, response) => {
    const ownIds = optionalList<number>(fieldsOf(response).own, 'number')
    for (const { id, views } of posts.filter((post) => ownIds.includes(post.id))) {
      usePostActions.getState().ownViewed(id, views)
      usePostViewsStore.getState().absorbOwn(id)
    }
  },
})

/** `views`: the current view count in the post's record. */
export const queuePostView = (id: number, views = 0): void => postViews.queueItem({ id, views })
export const flushPostViews = postViews.flush
onBackground(flushPostViews)
