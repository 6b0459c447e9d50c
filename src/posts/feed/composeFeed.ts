import type { LngLat } from '#/lib/geo'
import { haversineKm } from '#/lib/geo'
import type { ExploreFilter } from '../exploreTopics'
import type { ExploreBlock, Post } from '../post'
import { isVisible, type Unwanted } from '../visiblePosts'
import { activeFilterCount, type ExploreFilters, postPassesFilters } from './exploreSettings'

const NEAR_RADIUS_KM = 5
const MINE_BLOCK_POSTS = 3
export const MINE = 'mine'

const isPost = (entry: Post | 'ad'): entry is Post => entry !== 'ad'
export const postsOf = (blocks: readonly ExploreBlock[]): Post[] => blocks.flatMap(({ posts }) => posts).filter(isPost)

/** Keeps only the first occurrence of each post, but all advertisements. */
export function dedupePosts<Entry extends Post | 'ad'>(entries: readonly Entry[]): Entry[] {
  const known = new Set<number>()
  return entries.filter((entry) => entry === 'ad' || (!known.has(entry.id) && known.add(entry.id)))
}

export interface Viewer extends Unwanted {
  filters: ExploreFilters
  /** The origin for distances; null if it is unknown. */
  from: LngLat | null
  /** The user's own city. Everybody there is near, because no distances are known within a city. */
  cityId?: string | null
}

/** Removes the user's own posts from the feed, and adds a block of them before it. */
export function putOwnPostsFirst(
  blocks: readonly ExploreBlock[],
  ownPosts: readonly Post[],
  isMe: (id: unknown) => boolean,
  viewer: Unwanted,
): ExploreBlock[] {
  const others = blocks.map((block) => {
    const posts = block.posts.filter((entry) => !isPost(entry) || !isMe(entry.author.id))
    return posts.length === block.posts.length ? block : { ...block, posts }
  })
  const posts = ownPosts.filter((post) => isVisible(post, viewer)).slice(0, MINE_BLOCK_POSTS)
  if (!posts.length) return others
  return [{ key: MINE, title: 'explore.mine', hint: 'explore.mine.hint', fresh: posts.length, posts }, ...others]
}

function isNear({ author: { at, cityId } }: Post, { from, cityId: ownCity }: Viewer): boolean {
  if (!from) return false
  return (!!cityId && cityId === ownCity) || (!!at && haversineKm(from, at) <= NEAR_RADIUS_KM)
}

function passesChip(post: Post, chip: ExploreFilter, viewer: Viewer): boolean {
  if (chip === 'near') return isNear(post, viewer)
  if (chip === 'online') return post.author.online
  return chip === 'all' || post.kind === chip
}

/** The visible part of the blocks, and the number of posts that the filters for gold members would find. */
export function composeFeed(blocks: readonly ExploreBlock[], chip: ExploreFilter, viewer: Viewer) {
  const { filters, from } = viewer
  const isShown = (post: Post) => isVisible(post, viewer) && postPassesFilters(post, filters, from)
  const seen = blocks.map((block) => ({ ...block, posts: block.posts.filter((entry) => !isPost(entry) || isShown(entry)) }))
  const all = postsOf(seen)
  const others = postsOf(seen.filter(({ key }) => key !== MINE))
  const withAds = chip === 'all' && activeFilterCount(filters) === 0
  const shown = seen
    .map((block) => ({ ...block, posts: block.posts.filter((entry) => (isPost(entry) ? passesChip(entry, chip, viewer) : withAds)) }))
    .filter(({ posts }) => posts.some(isPost))
  return {
    blocks: shown as ExploreBlock[],
    /** All visible posts, whatever the chosen filter chip. */
    all,
    /** The same without the user's own. */
    others,
    /** The posts through which the user can swipe, in order. */
    swipeOrder: dedupePosts(postsOf(shown)),
    counts: { near: others.filter((post) => isNear(post, viewer)).length, online: others.filter(({ author }) => author.online).length },
  }
}
