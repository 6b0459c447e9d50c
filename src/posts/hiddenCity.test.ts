import { expect, test, vi } from 'vitest'
import { allCities } from '#/core/text/cities'
import { pause } from '#/lib/time'
import { postsOf, publishPost } from '../../dev/server/routes/posts'
import { standInForTests } from '../../dev/server/standInForTests'

const server = standInForTests()
const [former, next] = allCities().map(({ id }) => id) as [string, string]

/** Signs in a user who lives in the former city and has published a post there. */
async function signInAuthor() {
  vi.resetModules()
  const user = server.standIn.world.addUser({ me: { place: { mode: 'manual', city_id: 1 } } })
  await server.signIn(user)
  const { useBootstrapStore } = await import('#/core/access/bootstrapStore')
  const { useProfileStore } = await import('#/account/profileStore')
  const { placeValue } = await import('#/account/profileValues')
  const { currentAlert } = await import('#/ui/kit/notices/alertStore')
  const { watchChosenCity } = await import('./hiddenCity')
  useBootstrapStore.getState().set({ cities: [former, next].map((slug, k) => ({ id: k + 1, slug })) })
  watchChosenCity()
  // Their city loads.
  placeValue.applyServerValues({ place: { mode: 'manual', cityId: former } }, performance.now())
  const { id } = publishPost(server.standIn.world, user, { media: [], caption: 'Home' })
  return { id, currentAlert, setPlace: useProfileStore.getState().setPlace }
}

test.each([
  ['moves', ['manual']],
  ['hides their city, and later shows another one', ['off', 'manual']],
] as const)('a user who %s is asked whether the former city stays on their posts', async (_, modes) => {
  const { id, currentAlert, setPlace } = await signInAuthor()
  // The connection breaks at that moment.
  server.standIn.trouble({ on: 'GET /users/:id/posts', drop: 'before' })
  for (const mode of modes) {
    expect(currentAlert()).toBeNull()
    setPlace({ mode, cityId: mode === 'off' ? former : next })
  }
  await expect.poll(currentAlert, { timeout: 4000 }).toMatchObject({ id: 'former-city' })
  expect(postsOf(server.standIn.world).get(id)).not.toHaveProperty('place')
  currentAlert()!.action!.onPress()
  await expect.poll(() => postsOf(server.standIn.world).get(id)!.place).toBeNull()
})

test('a user who picks a wrong city and corrects it before they leave the editor is asked nothing', async () => {
  const { currentAlert, setPlace } = await signInAuthor()
  const { setUserActivity, useSheetQueue } = await import('#/ui/navigation/interruptions/whenFree')
  setUserActivity('make')
  setPlace({ mode: 'manual', cityId: next })
  await expect.poll(() => useSheetQueue.getState().waiting.length).toBe(1)
  setPlace({ mode: 'manual', cityId: former })
  setUserActivity('browse')
  await expect.poll(() => useSheetQueue.getState().waiting.length).toBe(0)
  expect(currentAlert()).toBeNull()
})

test('a user without posts in their app isn’t asked about them', async () => {
  const { currentAlert, setPlace } = await signInAuthor()
  const { useAccessStore } = await import('#/core/access/accessStore')
  useAccessStore.getState().refused('social')
  setPlace({ mode: 'manual', cityId: next })
  await pause(300)
  expect(currentAlert()).toBeNull()
})
