import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { ensureSettingSent } from '#/account/settingsSync'
import { apiRequest } from '#/core/net/apiClient'
import { createBeacon } from '#/core/net/beacon'
import { onBackground } from '#/lib/foreground'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { useWalletStore } from '#/rewards/walletStore'
import { usePostActions } from './postActions'
import { usePostViewsStore } from './postViewsStore'

/** `keepalive` sends the request even if the app is closed right after it. */
const sendViewedIds = (path: string, ids: number[]) =>
  apiRequest(path, { method: 'POST', json: { ids }, keepalive: true, fireAndForget: true })

const profileViews = createBeacon<number>({
  idOf: (id) => id,
  send: (ids) => ensureSettingSent(PRIVACY.invisible).then(() => sendViewedIds('/views', ids)),
})
const postViews = createBeacon<{ id: number; views: number }>({
  idOf: ({ id }) => id,
  async send(posts) {
    await ensureSettingSent(PRIVACY.invisible)
    const ids = posts.map(({ id }) => id)
    const ownIds = optionalList<number>(fieldsOf(await sendViewedIds('/posts/views', ids)).own, 'number')
    for (const { id, views } of posts.filter((post) => ownIds.includes(post.id))) {
      usePostActions.getState().ownViewed(id, views)
      usePostViewsStore.getState().absorbOwn(id)
    }
  },
})

/** If a view made while invisible were sent later, it would include the user's name. */
function dropViews(): void {
  profileViews.discardItems()
  postViews.discardItems()
}
usePrivacyStore.subscribe(({ invisible }, before) => {
  if (before.invisible && !invisible) dropViews()
})
// Browsing invisibly ends with Gold.
useWalletStore.subscribe(({ gold }, before) => {
  if (before.gold && !gold && usePrivacyStore.getState().invisible) dropViews()
})

export const queueProfileView = (userId: number): void => profileViews.queueItem(userId)
export const flushProfileViews = profileViews.flush
/** `views`: the current view count in the post's record. */
export const queuePostView = (id: number, views = 0): void => postViews.queueItem({ id, views })
export const flushPostViews = postViews.flush

onBackground(() => {
  flushProfileViews()
  flushPostViews()
})
