import { useEffect } from 'react'
import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { useLocale } from '#/core/i18n/hooks'
import { dedupe } from '#/core/net/dedupe'
import { retryUntilSuccess } from '#/core/net/retry'
import { useLoad } from '#/core/net/useLoad'
import { resyncSession } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { hasSession, useHasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { fetchPostsPage, type PostsPage } from '../fetchPostsPage'
import { loadSamplePosts } from '../loadSamplePosts'
import type { ExploreBlock, Post } from '../post'
import { useCachedPosts } from '../postRecords'

const PAGE = 24
/** The key of the one block that the server sends. */
export const FEED = 'feed'
const OLD_MS = 30 * MINUTE
const NONE: readonly number[] = []

export function fetchExplorePage(cursor: string | null): Promise<PostsPage> {
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  return fetchPostsPage(`/explore?${query}`)
}

interface FeedBlock extends Omit<ExploreBlock, 'posts'> {
  ids: readonly number[]
}

interface ExploreFeedState {
  /** Null until the first page has loaded. */
  blocks: readonly FeedBlock[] | null
  cursors: Readonly<Record<string, string | null>>
  loading: boolean
  /** By block: whether its next page is loading. */
  paging: Readonly<Record<string, boolean>>
  /** The latest request for the first page has failed. */
  failed: boolean
  /** When the first page was last loaded. */
  at: number
  /** Loads the first page. Simultaneous callers share one request. */
  load: () => Promise<void>
  /** Does the same, but only if the first page is old. */
  loadIfOld: () => Promise<void>
  /** Returns false if the block's next page couldn't be loaded. Simultaneous callers share one request. */
  more: (key: string) => Promise<boolean>
}

/** The signed-in user's explore feed, page by page. */
export const useExploreFeedStore = create<ExploreFeedState>()((set, get) => {
  async function loadFirstPage(): Promise<void> {
    // A guest who started offline gets an account first. The feed then loads by itself.
    if (!hasSession()) return resyncSession()
    set({ loading: true })
    try {
      const { ids, cursor } = await fetchExplorePage(null)
      const block: FeedBlock = { key: FEED, title: 'explore.feed.title', fresh: ids.length, ids: [...new Set(ids)] }
      set({ blocks: [block], cursors: { [FEED]: cursor }, loading: false, failed: false, at: serverNow() })
    } catch (error) {
      rethrowBug(error)
      set({ loading: false, failed: true })
    }
  }

  const loadNextPage = dedupe(async (key: string): Promise<boolean> => {
    const cursor = get().cursors[key]!
    set(({ paging }) => ({ paging: { ...paging, [key]: true } }))
    const page = await fetchExplorePage(cursor).catch(orElse(null))
    set((now) => {
      const over = { paging: { ...now.paging, [key]: false } }
      // The feed was reloaded meanwhile, and this page continues the old one.
      if (!page || now.cursors[key] !== cursor) return over
      return {
        ...over,
        cursors: { ...now.cursors, [key]: page.cursor },
        blocks: now.blocks!.map((block) => (block.key === key ? { ...block, ids: [...new Set([...block.ids, ...page.ids])] } : block)),
      }
    })
    return !!page
  })

  return {
    blocks: null,
    cursors: {},
    loading: false,
    paging: {},
    failed: false,
    at: 0,
    load: dedupe(loadFirstPage),
    loadIfOld: async () => {
      if (get().blocks && elapsedSince(get().at) >= OLD_MS) await get().load()
    },
    more: async (key) => !get().cursors[key] || loadNextPage(key),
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
