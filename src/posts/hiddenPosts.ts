import { create } from 'zustand'
import { queuedWrite } from '#/core/net/writeQueue'
import { storedIds } from '#/core/session/withoutAccount'
import { persisted } from '#/core/storage/persistedStore'
import { isOnServer } from './isOnServer'

const MAX_HIDDEN = 500

/** Posts that the user has hidden. The server leaves them out of the feed, but not everywhere. */
export const useHiddenPosts = create<{ ids: readonly number[] }>()(
  persisted((): { ids: readonly number[] } => ({ ids: [] }), {
    name: 'kv.posts.hidden',
    scope: 'account',
    // Posts that exist only on this phone get new ids at each start.
    partialize: ({ ids }) => ({ ids: ids.filter((id) => id > 0).slice(-MAX_HIDDEN) }),
    read: ({ ids }) => ({ ids: storedIds(ids) }),
  }),
)

const writes = queuedWrite<{ id: number }>('post.hide', { dedupeKey: ({ id }) => id, call: ({ id }) => ({ path: `/posts/${id}/hide` }) })

/** Hides a post without a request, because the server no longer has it. */
export const hideDeletedPost = (id: number): void => void useHiddenPosts.setState(({ ids }) => ({ ids: [...ids, id] }))

export function hidePost(id: number): void {
  hideDeletedPost(id)
  if (isOnServer(id)) void writes.enqueue({ id })
}
