import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { toldFirst } from '#/account/settingsSync'
import { apiRequest } from '#/core/net/apiClient'
import { createBeacon } from '#/core/net/beacon'
import { whenAway } from '#/lib/foreground'
import { fieldsOf, listOf } from '#/lib/readFields'
import { usePostActions } from './postActions'
import { usePostViewsStore } from './postViewsStore'

/** `keepalive` sends the request even if the app is closed right after it. */
const post = (path: string, ids: number[]) => apiRequest(path, { method: 'POST', json: { ids }, keepalive: true, mayBeLost: true })

const profileViews = createBeacon<number>({
  idOf: (id) => id,
  send: (ids) => toldFirst(PRIVACY.invisible).then(() => post('/views', ids)),
})
// If a view made while invisible were sent later, it would include the user's name.
usePrivacyStore.subscribe(({ invisible }, before) => {
  if (before.invisible && !invisible) profileViews.drop()
})

const postViews = createBeacon<{ id: number; views: number }>({
  idOf: ({ id }) => id,
  async send(posts) {
    const reply = await post(
      '/posts/views',
      posts.map(({ id }) => id),
    )
    const own = listOf<number>(fieldsOf(reply).own, 'number')
    for (const { id, views } of posts)
      if (own?.includes(id)) {
        usePostActions.getState().ownViewed(id, views)
        usePostViewsStore.getState().absorbOwn(id)
      }
  },
})

export const queueProfileView = (userId: number): void => profileViews.queue(userId)
export const flushProfileViews = profileViews.flush
/** `views`: the current view count in the post's record. */
export const queuePostView = (id: number, views = 0): void => postViews.queue({ id, views })
export const flushPostViews = postViews.flush

whenAway(() => {
  flushProfileViews()
  flushPostViews()
})
