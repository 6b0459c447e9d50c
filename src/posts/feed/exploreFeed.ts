import { useEffect } from 'react'
import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { currentVisit, useTokenStore } from '#/core/net/tokens'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, idOf } from '#/lib/readFields'
import { type ExploreBlock, type Post, toPosts } from '../post'

const PAGE = 24
/** The key of the one block that the server sends. */
export const FEED = 'feed'

export interface PostsPage {
  posts: Post[]
  /** Where the next page begins; null at the end. */
  cursor: string | null
}

/** A reply with a page of posts, the first of which has place `from` in its list. */
export function readPostsPage(reply: unknown, from = 0): PostsPage {
  const { data, meta } = fieldsOf(reply)
  return { posts: toPosts(data, from), cursor: idOf(fieldsOf(meta).cursor) }
}

export async function fetchExplorePage(cursor: string | null, offset: number): Promise<PostsPage> {
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  return readPostsPage(await apiRequest(`/explore?${query}`), offset)
}

/** The first of each post, and every advertisement. */
export function dedupePosts<Entry extends Post | 'ad'>(entries: readonly Entry[], before: readonly (Post | 'ad')[] = []): Entry[] {
  const known = new Set(before.flatMap((entry) => (entry === 'ad' ? [] : entry.id)))
  return entries.filter((entry) => entry === 'ad' || (!known.has(entry.id) && known.add(entry.id)))
}

interface ExploreFeedState {
  /** Null until the first page has come. */
  blocks: readonly ExploreBlock[] | null
  cursors: Readonly<Record<string, string | null>>
  loading: boolean
  /** By block: its next page is on its way. */
  paging: Readonly<Record<string, boolean>>
  /** The first page didn't come when it was last asked for. */
  failed: boolean
  /** Reads the first page; all who ask meanwhile wait for the same one. */
  load: () => Promise<void>
  /** False: the block's next page didn't come. */
  more: (key: string) => Promise<boolean>
}

/** The explore feed of who is signed in, page after page. */
export const useExploreFeedStore = create<ExploreFeedState>()((set, get) => {
  async function readFirst(): Promise<void> {
    const visit = currentVisit()
    set({ loading: true })
    const page = await fetchExplorePage(null, 0).catch(() => null)
    if (visit !== currentVisit()) return
    if (!page) {
      set({ loading: false, failed: true })
      return
    }
    const posts = dedupePosts(page.posts)
    const block: ExploreBlock = { key: FEED, title: 'explore.feed.title', fresh: posts.length, posts }
    set({ blocks: [block], cursors: { [FEED]: page.cursor }, loading: false, failed: false })
  }

  return {
    blocks: null,
    cursors: {},
    loading: false,
    paging: {},
    failed: false,
    load: sharedRead(readFirst),
    more: async (key) => {
      const { blocks, cursors, paging } = get()
      const block = blocks?.find((one) => one.key === key)
      const cursor = cursors[key]
      if (!block || !cursor || paging[key]) return true
      const visit = currentVisit()
      set({ paging: { ...paging, [key]: true } })
      const page = await fetchExplorePage(cursor, block.posts.length).catch(() => null)
      if (visit !== currentVisit()) return false
      set((now) => {
        const over = { paging: { ...now.paging, [key]: false } }
        // The feed was read afresh meanwhile: this page continues one that is gone.
        if (!page || now.cursors[key] !== cursor) return over
        return {
          ...over,
          cursors: { ...now.cursors, [key]: page.cursor },
          blocks: now.blocks!.map((one) =>
            one.key === key ? { ...one, posts: [...one.posts, ...dedupePosts(page.posts, one.posts)] } : one,
          ),
        }
      })
      return !!page
    },
  }
})
forgetWithOwner(useExploreFeedStore)

/** The blocks of the feed, which is read when it is first asked for; null while nobody is signed in, and until it is there. */
export function useExploreFeed(): readonly ExploreBlock[] | null {
  const signedIn = useTokenStore(({ has }) => has)
  const blocks = useExploreFeedStore((feed) => feed.blocks)
  const missing = signedIn && !blocks
  useEffect(() => {
    if (missing) void useExploreFeedStore.getState().load()
  }, [missing])
  return signedIn ? blocks : null
}
