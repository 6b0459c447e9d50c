import { createViewBeacon } from '#/account/viewBeacon'
import { onNewDay } from '#/core/clock/newDay'
import { perUserMemory } from '#/core/storage/persistedStore'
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

/** The posts that the user has looked at since the app started. */
const viewed = perUserMemory(() => new Set<number>())
export const wasPostViewed = (id: number): boolean => viewed().has(id)

/** `views`: the current view count in the post's record. */
export function queuePostView(id: number, views = 0): void {
  viewed().add(id)
  postViews.queueItem({ id, views })
}
export const flushPostViews = postViews.flush
onBackground(flushPostViews)
// Each day has its own missions, such as opening five posts.
onNewDay(postViews.forgetItems)
