import { chosenCity } from '#/account/chosenCity'
import { useProfileStore } from '#/account/profileStore'
import { placeValue } from '#/account/profileValues'
import { getFlavor } from '#/core/access/flavor'
import { loadTexts } from '#/core/i18n/dictionaries'
import { formatNum } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { pick, translate } from '#/core/i18n/translate'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { currentAccountId } from '#/core/session/sessionStore'
import { type City, cityById } from '#/core/text/cities'
import { serverCityId } from '#/people/citySlug'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { replacePlace } from './compose/createPost'
import { fetchPostsPage } from './fetchPostsPage'
import { cachedPosts, cacheOwnPost } from './postRecords'

const NOTICE_MS = 10_000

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

let isWatching = false
/** Posts keep the city in which their author lived. Once the user has chosen another one, this offers to remove the former city from them. */
export function watchChosenCity(): void {
  if (isWatching) return
  isWatching = true
  useProfileStore.subscribe((profile, { place }) => {
    // The server would refuse to list or change the posts.
    if (!getFlavor().social) return
    const city = chosenCity(profile)
    // The phone also knows a city that was hidden. It shows on the posts again, now that the user shows one.
    const former = cityById(place.cityId)
    // If the server already knows the new city, the user has chosen it on another phone.
    if (city && former && city !== former && placeValue.known().place?.cityId !== city.id)
      void retryUntilSuccess(() => offerRemoval(former))
  })
}

async function offerRemoval({ id, name }: City): Promise<void> {
  await placeValue.send()
  const posts = await findPostsIn(id)
  if (!posts.length) return
  await loadTexts()
  whenFree('result', () => {
    // The user may have chosen it again.
    if (chosenCity(useProfileStore.getState())?.id === id) return
    const locale = getLocale()
    pushAlert({
      id: 'former-city',
      title: translate(locale, 'privacy.posts.city', { city: pick(name, locale) }),
      body: translate(locale, 'privacy.posts.city.sub', { n: formatNum(posts.length, locale) }),
      ms: NOTICE_MS,
      action: { label: translate(locale, 'privacy.posts.city.yes'), onPress: () => removePlaces(posts) },
    })
  })
}
