import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { toldFirst } from '#/account/settingsSync'
import { apiRequest } from '#/core/net/apiClient'
import { createBeacon } from '#/core/net/beacon'
import { whenAway } from '#/lib/foreground'
import { fieldsOf, listOf } from '#/lib/readFields'
import { useWalletStore } from '#/rewards/walletStore'
import { usePostActions } from './postActions'
import { usePostViewsStore } from './postViewsStore'

/** `keepalive` sends the request even if the app is closed right after it. */
const post = (path: string, ids: number[]) => apiRequest(path, { method: 'POST', json: { ids }, keepalive: true, mayBeLost: true })

const profileViews = createBeacon<number>({
  idOf: (id) => id,
  send: (ids) => toldFirst(PRIVACY.invisible).then(() => post('/views', ids)),
})
const postViews = createBeacon<{ id: number; views: number }>({
  idOf: ({ id }) => id,
  async send(posts) {
    await toldFirst(PRIVACY.invisible)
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

/** If a view made while invisible were sent later, it would include the user's name. */
function dropViews(): void {
  profileViews.drop()
  postViews.drop()
}
usePrivacyStore.subscribe(({ invisible }, before) => {
  if (before.invisible && !invisible) dropViews()
})
// Browsing invisibly ends with Gold.
useWalletStore.subscribe(({ gold }, before) => {
  if (before.gold && !gold && usePrivacyStore.getState().invisible) dropViews()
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
