import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
// The screens that change the profile load it, too.
import '#/account/profileValues'
import { useProfileStore } from '#/account/profileStore'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { apiRequest } from '#/core/net/request/apiClient'
import { resyncSession } from '#/core/session/resync'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { allCities } from '#/core/text/cities'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { EMPTY_PERSON } from '#/people/person'
import { useDraftsStore } from '#/posts/compose/draftsStore'
import type { MediaItem } from '#/posts/compose/mediaItem'
import { toFrame } from '#/posts/compose/postInput'
import { publishPost } from '#/posts/compose/uploadQueue'
import { useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { keepSessionInSync, syncSession } from './sessionSync'

vi.mock('#/safety/screening/screenMedia', () => ({ screenPhoto: async () => ({ level: 'clean', score: 0 }) }))

const { script } = claimStandIn()
const PHOTO: MediaItem = { id: 'a', kind: 'photo', cover: drawnPhoto(80, 100) }

beforeAll(() => keepSessionInSync())
beforeEach(async () => {
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  await syncSession()
})

/** The server's data of the current user. */
async function onServer() {
  const user = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  const posts = fieldsOf(await apiRequest(`/users/${user.id}/posts`)).data as { caption: string }[]
  const { name, interests, photos } = user
  return { name, interests, photos: (photos as unknown[]).length, posts: posts.map(({ caption }) => caption) }
}

test.each([
  ['keeps the guest’s account', false],
  ['creates another account', true],
])('a guest becomes a member with all their data: the server %s', async (_, isOdd) => {
  await script('odd', { on: isOdd })
  // At first the server can't be reached, so there is no account.
  await script('trouble', { on: 'POST /auth/guest', status: 503, times: 1000 })
  useSessionStore.getState().enterAsGuest(null, null)
  await useDraftsStore.getState().save({ id: `draft ${isOdd}`, at: 1, items: [PHOTO], caption: 'Later', tags: [] })
  publishPost({ author: EMPTY_PERSON, frames: [await toFrame(PHOTO, true, undefined)], caption: 'Waits', tags: [] })
  await script('endTroubles')
  await resyncSession()
  await expect.poll(() => useSessionStore.getState().userId).not.toBeNull()
  const guest = useSessionStore.getState().userId

  const profile = useProfileStore.getState()
  profile.setName('Sara')
  profile.setPhotoAt(0, drawnPhoto(300, 300), false)
  profile.toggleInterest('music')
  profile.setPlace({ mode: 'manual', cityId: allCities()[0]!.id })
  await expect.poll(onServer).toMatchObject({ name: 'Sara', photos: 1, posts: ['Waits'] })
  await useDraftsStore.getState().save({ id: `second ${isOdd}`, at: 2, items: [PHOTO], caption: 'Too', tags: [] })
  const coins = useWalletStore.getState().coins

  const identity = { channel: 'email', value: `sara-${isOdd}@example.com` } as const
  await requestOtp(identity)
  expect(await verifyOtp(identity, '12345')).toMatchObject({ ok: true })
  await resyncSession()
  expect(useSessionStore.getState().userId === guest).toBe(!isOdd)
  await expect.poll(onServer).toMatchObject({ name: 'Sara', photos: 1, interests: ['music'] })
  expect(useProfileStore.getState()).toMatchObject({ name: 'Sara', interests: ['music'], place: { cityId: allCities()[0]!.id } })
  await expect.poll(() => numberOf(useWalletStore.getState().coins)).toBeGreaterThanOrEqual(coins)
  // Loads them as the next start does.
  useDraftsStore.setState({ drafts: [] })
  await useDraftsStore.getState().load()
  expect(useDraftsStore.getState().drafts.map(({ caption }) => caption)).toEqual(['Too', 'Later'])
})
