import { create } from 'zustand'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { storedIds } from '#/core/session/withoutAccount'
import { persisted } from '#/core/storage/persistedStore'
import { isOnServer } from './isOnServer'

const MAX_HIDDEN = 500

interface HiddenPostsState {
  ids: readonly number[]
  hide: (id: number) => void
  /** Hides a post without a request, because the server no longer has it. */
  drop: (id: number) => void
}

/** Posts that the user has hidden. The server leaves them out of the feed, but not everywhere. */
export const useHiddenPosts = create<HiddenPostsState>()(
  persisted(
    (set, get) => ({
      ids: [],
      hide: (id) => {
        get().drop(id)
        if (isOnServer(id)) void writes.enqueue({ id })
      },
      drop: (id) => set(({ ids }) => ({ ids: [...ids, id] })),
    }),
    {
      name: 'kv.posts.hidden',
      scope: 'account',
      // Posts that exist only on this phone get new ids at each start.
      partialize: ({ ids }) => ({ ids: ids.filter((id) => id > 0).slice(-MAX_HIDDEN) }),
      read: ({ ids }) => ({ ids: storedIds(ids) }),
    },
  ),
)

const writes = queuedWrite<{ id: number }>('post.hide', {
  changes: [],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/posts/${id}/hide` }),
  onRefused: null,
})
