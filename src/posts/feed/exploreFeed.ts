import { useEffect } from 'react'
import { create } from 'zustand'
import { elapsedSince } from '#/core/clock/serverClock'
import { useLocale } from '#/core/i18n/hooks'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { joinEntries, NOT_REQUESTED, pagedRequests, type RequestState } from '#/core/net/reading/pagedRequests'
import { useLoad } from '#/core/net/reading/useLoad'
import { resyncSession } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { hasSession, useHasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { MINUTE } from '#/lib/time'
import { fetchPostsPage, type PostsPage } from '../fetchPostsPage'
import { loadSamplePosts } from '../loadSamplePosts'
import type { ExploreBlock, Post } from '../post'
import { useCachedPosts } from '../postRecords'

/** The key of the one block that the server sends. */
export const FEED = 'feed'
const OLD_MS = 30 * MINUTE
/** After this many pages without a post that can be shown, the app stops looking for one. */
export const MAX_IN_VAIN = 8
const NONE: readonly number[] = []

export const fetchExplorePage = (cursor: string | null): Promise<PostsPage> => fetchPostsPage('/explore?limit=24', cursor)

interface FeedBlock extends Omit<ExploreBlock, 'posts'> {
  ids: readonly number[]
}

interface ExploreFeedState extends RequestState {
  /** Null until the first page has loaded. */
  blocks: readonly FeedBlock[] | null
  cursors: Readonly<Record<string, string | null>>
  /** By block: whether its next page is loading. */
  paging: Readonly<Record<string, boolean>>
  /** Loads the first page. Simultaneous callers share one request. */
  load: () => Promise<void>
  /** Does the same, but only if the first page is old. `isAtTop`: whether the new page may be shown when it comes. */
  loadIfOld: (isAtTop: () => boolean) => Promise<void>
  /** Returns false if the block's next page couldn't be loaded. Simultaneous callers share one request. */
  more: (key: string) => Promise<boolean>
}

/** The signed-in user's explore feed, page by page. */
export const useExploreFeedStore = create<ExploreFeedState>()((set, get) => {
  let isReplaceable = () => true
  const requests = pagedRequests({
    fetchPage: async (cursor) => {
      const page = await fetchExplorePage(cursor)
      // Counts as a failure, so the next return to the top loads it again.
      if (!cursor && !isReplaceable()) throw new Error('the user has scrolled down')
      return page
    },
    getState: () => ({ cursor: get().cursors[FEED] ?? null }),
    setState: set,
    setPaging: (isPaging) => set({ paging: { [FEED]: isPaging } }),
    showFirst: ({ ids, cursor }) =>
      set({
        blocks: [{ key: FEED, title: 'explore.feed.title', fresh: ids.length, ids: joinEntries([], ids) }],
        cursors: { [FEED]: cursor },
      }),
    showNext: ({ ids, cursor }) =>
      set(({ blocks }) => ({
        blocks: blocks!.map((block) => ({ ...block, ids: joinEntries(block.ids, ids) })),
        cursors: { [FEED]: cursor },
      })),
  })

  return {
    blocks: null,
    cursors: {},
    paging: {},
    ...NOT_REQUESTED,
    load: async () => {
      isReplaceable = () => true
      // A guest who started offline gets an account first. The feed then loads by itself.
      await (hasSession() ? requests.load() : resyncSession())
    },
    loadIfOld: async (isAtTop) => {
      const { at, load } = get()
      if (at === null || elapsedSince(at) < OLD_MS) return
      const loading = load()
      isReplaceable = isAtTop
      await loading
    },
    more: requests.loadMore,
  }
})
resetPerUser(useExploreFeedStore)

/** Loads the feed if it is missing, and tries again until it has loaded or `wanted` returns false. */
export const retryLoadingFeed = (wanted: () => boolean): Promise<boolean> =>
  retryUntilSuccess(async () => {
    if (wanted()) await useExploreFeedStore.getState().load()
    return !wanted() || useExploreFeedStore.getState().blocks !== null
  })

/** The server's feed, which is loaded when it is first needed, or the samples while nobody is signed in. */
export function useExploreFeed() {
  const signedIn = useHasSession()
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  const failed = useExploreFeedStore((feed) => feed.failed)
  const block = useExploreFeedStore((feed) => feed.blocks?.[0])
  const posts: readonly Post[] = useCachedPosts(block?.ids ?? NONE)
  const locale = useLocale()
  const sampled = !signedIn && !entered
  // `sampled` is a dependency, so that the samples disappear when somebody signs in.
  const { data: samples } = useLoad(sampled && loadSamplePosts, [sampled])
  const missing = signedIn && !block
  useEffect(() => {
    if (!missing) return
    let isCancelled = false
    void retryLoadingFeed(() => !isCancelled)
    return () => {
      isCancelled = true
    }
  }, [missing])
  const loaded = signedIn && !!block
  const blocks: readonly ExploreBlock[] = loaded ? [{ ...block, posts }] : (samples?.sampleBlocks(locale) ?? [])
  const isOffline = signedIn ? failed : entered
  const state = loaded || blocks.length ? 'ready' : isOffline ? 'offline' : 'loading'
  return { blocks, loaded, state } as const
}
