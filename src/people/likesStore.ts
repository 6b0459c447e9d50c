import { create } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { storedIds } from '#/core/session/withoutAccount'
import { persisted } from '#/core/storage/persistedStore'
import { optionalList, textOf } from '#/lib/readFields'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { takeBackActivity, useActivityLog } from './activityLog'
import { sendBlocksFirst } from './blocksStore'
import { unpass } from './passesStore'

/** Adds or removes a like. */
interface LikeNews {
  id: number
  liked: boolean
  source?: string
}

/** If the server refuses a like, it is undone here. Removing a like is never undone. */
export const likeWrites = queuedWrite<LikeNews>('like', {
  // Each swipe would let a page of the deck be read again, so the deck itself adds what the page lacks.
  changes: [],
  dedupeKey: ({ id }) => id,
  isStillValid: sendBlocksFirst,
  call: ({ id, liked, source }) =>
    liked ? { path: `/users/${id}/like`, json: { source } } : { method: 'DELETE', path: `/users/${id}/like` },
  onRefused: ({ id, liked }) => {
    if (!liked) return
    useLikesStore.setState(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
    // Each listener has to run, also after one has told the user.
    const answers = [...refusals].map((listener) => listener(id))
    if (!answers.includes(true)) showRefusal(id)
  },
})

function showRefusal(id: number): void {
  const entry = useActivityLog.getState().entries.find(({ kind, who }) => kind === 'profile.like' && who === id)
  if (!entry) return
  whenFree('result', () => {
    haptic('warning')
    pushAlert({ id: 'like-refused', title: translate(getLocale(), 'around.refused', { name: entry.subject }), tone: 'warning', ms: 4000 })
  })
}

interface LikesState {
  ids: number[]
  /** Also removes the person from the passed ones. Returns false if they were already liked, so that nothing is celebrated twice. */
  like: (id: number, source?: string) => boolean
  unlike: (id: number) => void
}

/** The people whom the user likes. Changes are sent as soon as possible. */
export const useLikesStore = create<LikesState>()(
  persisted(
    (set, get) => ({
      ids: [],
      like: (id, source = 'around') => {
        const isNew = !get().ids.includes(id)
        if (isNew) set(({ ids }) => ({ ids: [...ids, id] }))
        // The server deals no cards of people whom the user likes. So it has lost this like, for example with a backup.
        if (isNew || source === 'around') void likeWrites.enqueue({ id, liked: true, source })
        void unpass(id)
        return isNew
      },
      unlike: (id) => {
        set(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
        void likeWrites.enqueue({ id, liked: false })
        takeBackActivity('profile.like', `/u/${id}`)
      },
    }),
    {
      name: 'kv.likes',
      scope: 'account',
      version: 2,
      // Older versions stored unsent changes here.
      migrate: ({ ids, unsent }) => {
        for (const { id, liked, source } of optionalList<LikeNews>(unsent, 'object'))
          for (const known of storedIds([id]))
            void likeWrites.enqueue({ id: known, liked: liked === true, source: textOf(source) ?? undefined })
        return { ids: ids as number[] }
      },
      read: ({ ids }) => ({ ids: storedIds(ids) }),
    },
  ),
)

/** Returns whether it has told the user. */
type Refused = (id: number) => boolean
const refusals = new Set<Refused>()
/** Calls the listener for every like that the server refuses. Returns a function that removes it. */
export function onLikeRefused(listener: Refused): () => void {
  refusals.add(listener)
  return () => refusals.delete(listener)
}

export const useIsLiked = (id: number | null): boolean => useLikesStore(({ ids }) => id !== null && ids.includes(id))
