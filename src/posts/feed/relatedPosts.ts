import { distanceOrigin } from '#/account/distanceOrigin'
import { hasSession } from '#/core/session/tokens'
import { cachedPosts } from '../postRecords'
import { isVisible } from '../visiblePosts'
import { useExploreFeedStore } from './exploreFeed'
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

/** The posts that follow one that was opened on its own. Throws if the feed can't be loaded. */
export async function relatedPosts(id: number): Promise<number[]> {
  if (!hasSession()) return []
  if (!useExploreFeedStore.getState().blocks) await useExploreFeedStore.getState().load()
  const { blocks } = useExploreFeedStore.getState()
  if (!blocks) throw new Error('the feed did not load')
  const settings = useExploreSettings.getState()
  const from = distanceOrigin()
  const posts = cachedPosts(blocks.flatMap(({ ids }) => ids))
  const fitting = posts.filter((post) => post.id !== id && isVisible(post) && postPassesFilters(post, settings, from))
  return looselyShuffled(fitting.map((post) => post.id))
}
