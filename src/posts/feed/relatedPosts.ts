import { distanceOrigin } from '#/account/distanceOrigin'
import { hasSession } from '#/core/session/tokens'
import type { Post } from '../post'
import { cachedPosts } from '../postRecords'
import { wasPostViewed } from '../postViewBeacon'
import { isVisible } from '../visiblePosts'
import { FEED, MAX_IN_VAIN, useExploreFeedStore } from './exploreFeed'
import { postPassesFilters, useExploreSettings } from './exploreSettings'

const WIDEST = 24

/** The first picks come from the top of the list. Later ones may come from further down. */
function looselyShuffled<Item>(items: readonly Item[], random = Math.random): Item[] {
  const left = [...items]
  const drawn: Item[] = []
  while (left.length) {
    const reach = Math.min(WIDEST, Math.max(4, Math.round(4 * 1.6 ** drawn.length)), left.length)
    drawn.push(...left.splice(Math.floor(random() * reach), 1))
  }
  return drawn
}

/**
 * More posts of the feed, for the page of a post that was opened on its own. Those that the user has already looked at come only if the feed
 * has no others. `shown`: the posts that the page already has.
 */
export async function relatedPosts(shown: readonly number[]): Promise<number[]> {
  if (!hasSession()) return []
  const feed = useExploreFeedStore.getState
  if (!feed().blocks) await feed().load()
  const settings = useExploreSettings.getState()
  const from = distanceOrigin()
  const isFitting = (post: Post) => !shown.includes(post.id) && isVisible(post) && postPassesFilters(post, settings, from)
  for (let pages = 0; ; pages++) {
    const fitting = cachedPosts(feed().blocks?.flatMap(({ ids }) => ids) ?? []).filter(isFitting)
    const unseen = fitting.filter(({ id }) => !wasPostViewed(id))
    const hasMore = !unseen.length && pages < MAX_IN_VAIN && !!feed().cursors[FEED] && (await feed().more(FEED))
    if (!hasMore) return looselyShuffled((unseen.length ? unseen : fitting).map(({ id }) => id))
  }
}
