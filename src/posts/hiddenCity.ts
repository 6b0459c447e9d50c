import { currentAccountId } from '#/core/session/sessionStore'
import { serverCityId } from '#/people/citySlug'
import { replacePlace } from './compose/createPost'
import { fetchPostsPage } from './fetchPostsPage'
import { cachedPosts, cacheOwnPost } from './postRecords'

/** The user's posts that name this city themselves, so that hiding it on the profile doesn't change them. Throws without a response. */
export async function findPostsIn(city: string): Promise<number[]> {
  const placeId = serverCityId(city)
  const ids = new Set<number>()
  let cursor: string | null = null
  do {
    const known = ids.size
    const page = await fetchPostsPage(`/users/${currentAccountId()}/posts?limit=24`, cursor)
    for (const id of page.ids) ids.add(id)
    // A server that ignores the cursor sends the first page again.
    cursor = ids.size > known ? page.cursor : null
  } while (cursor)
  return cachedPosts([...ids]).flatMap((post) => (post.placeId === placeId ? post.id : []))
}

export function removePlaces(ids: readonly number[]): void {
  for (const post of cachedPosts(ids)) {
    cacheOwnPost({ ...post, place: undefined, placeId: null })
    replacePlace(post.id, null)
  }
}
