import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { withoutSignature } from '#/lib/fileAddress'
import { fnv1a } from '#/lib/fnv1a'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'

const server = standInForTests()
let user: User
/** The simulated classifier reads its results from the picture's content: `clean`, or `unknown/clean` for two checks. */
vi.mock('#/safety/screening/screenMedia', () => {
  const checks: Record<string, number> = {}
  const levelOf = (url: string) => {
    const levels = url.startsWith('data:') ? atob(url.split(',')[1]!).split(' ')[0]!.split('/') : ['clean']
    checks[url] = (checks[url] ?? -1) + 1
    return levels[checks[url]] ?? levels.at(-1)
  }
  return { screenPhoto: async (url: string) => ({ level: levelOf(url), score: 0 }) }
})
/** The server's photos, by the addresses that phones get, without their signatures. */
const onServer = (who = user) => ((who.me.photos ?? []) as { url: string }[]).map(({ url }) => server.origin + url)
const picture = (level: string, name = '') => `data:image/webp;base64,${btoa(`${level} ${name}`)}`

beforeEach(() => {
  user = server.standIn.world.addUser({ name: 'Sara', me: { birth_date: '1999-04-07', gender: 'w', bio: 'Hello' } })
})

/** Starts the app. Storage survives from the previous start, whose app no longer sends or stores anything. */
async function start() {
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { apiRequest } = await import('#/core/net/request/apiClient')
  const { parseMe } = await import('#/app/session/parseMe')
  const { applyProfile } = await import('#/app/session/applyMe')
  const { useProfileStore } = await import('./profileStore')
  const sync = { ...(await import('./profileSync')), ...(await import('./profileValues')) }
  const photos = await import('./profilePhotos')
  const requestMe = async () => (await apiRequest('/me')) as { user: object }
  const applyMe = async (reply: { user: object }) => {
    const me = parseMe(reply)
    await applyProfile(me)
    if (me.user.photos) photos.applyServerPhotos(me.user.photos, me.requestedAt)
    // The photos are compared now.
    await pause(0)
  }
  const isSaved = () => !Object.keys(sync.profileValues.pending()).length
  const own = () => {
    const state = useProfileStore.getState()
    return { ...state, photos: state.photos.map(withoutSignature) }
  }
  return { ...sync, ...photos, requestMe, applyMe, own, isSaved }
}
const calls = (on: string) => server.standIn.calls.filter(({ method, path }) => `${method} ${path}` === on)
/** After a failed upload, the app tries again by itself. Here, only the test does. */
const withoutRetries = () => withoutTimeout(2 * SECOND)
/** Edits are collected for almost a second, and the machine may be busy. */
const waitUntil = (check: () => void) => vi.waitFor(check)
const saves = () => calls('PATCH /me/profile').map(({ body }) => body)
/** The fields whose refusal the user sees. */
const refused = () => {
  const { entries } = JSON.parse(localStorage.getItem('kv.writes')!).state as { entries: { dedupeKey: string; status?: string }[] }
  return entries.flatMap((entry) => (entry.status === 'refused' ? entry.dedupeKey : []))
}

test('only the differences are sent', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  expect(app.own()).toMatchObject({ name: 'Sara', bio: 'Hello', birth: { y: 1999, m: 4, d: 7 }, gender: 'woman' })
  app.own().setName('S')
  app.own().setBio(' ')
  app.own().setBirth({ y: 1998, m: 1, d: 2 })
  await waitUntil(() => expect(saves()).toEqual([{ bio: null }, { birth_date: '1998-01-02' }]))
  app.own().setName('Sa')
  await waitUntil(() => expect(user.name).toBe('Sa'))
})

test('unsent edits survive a restart, are sent then, and no response undoes them', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  server.standIn.trouble({ on: 'PATCH /me/profile', status: 503, times: 99 })
  server.standIn.trouble({ on: 'PUT /me/place', status: 503, times: 99 })
  first.startProfileSync()
  first.own().setBio('Night skies')
  for (const cityId of ['shiraz', 'tehran']) first.own().setPlace({ mode: 'manual', cityId })
  await waitUntil(() => expect(saves()).not.toEqual([]))
  await first.applyMe(await first.requestMe())
  expect(first.own()).toMatchObject({ bio: 'Night skies', place: { cityId: 'tehran' } })

  const second = await start()
  server.standIn.endTroubles()
  // Meanwhile the name was changed on another phone.
  user.name = 'Sara R'
  const { useBootstrapStore } = await import('#/core/access/bootstrapStore')
  useBootstrapStore.getState().set({ cities: [{ id: 1, slug: 'tehran' }] })
  await second.applyMe(await second.requestMe())
  expect(second.own()).toMatchObject({ name: 'Sara R', bio: 'Night skies', place: { mode: 'manual', cityId: 'tehran' } })
  second.startProfileSync()
  await waitUntil(() => expect(user.me).toMatchObject({ bio: 'Night skies', place: { mode: 'manual', city_id: 1 } }))
  expect(user.name).toBe('Sara R')
})

test('a response from before a save doesn’t restore the old text', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  const late = await app.requestMe()
  app.own().setBio('New')
  await waitUntil(() => expect(app.isSaved()).toBe(true))
  await app.applyMe(late)
  expect(app.own().bio).toBe('New')
  await app.saveProfileNow()
  expect(saves()).toHaveLength(1)
})

test.each(['before', 'after'] as const)(
  'an interest whose request was lost %s it arrived stays when another one is added',
  async (drop) => {
    const app = await start()
    await app.applyMe(await app.requestMe())
    server.standIn.trouble({ on: 'PATCH /me/profile', drop })
    app.own().toggleInterest('music')
    await app.saveProfileNow()
    app.own().toggleInterest('film')
    await app.saveProfileNow()
    await waitUntil(() => expect(user.me.interests).toEqual(['music', 'film']))
    expect(app.own().interests).toEqual(['music', 'film'])
  },
)

test('a text whose request was lost is sent again if the user returns to it before the account was read', async () => {
  const app = await start()
  server.standIn.trouble({ on: 'PATCH /me/profile', drop: 'before' })
  app.own().setBio('Stars')
  await app.saveProfileNow()
  app.own().setBio('')
  app.own().setBio('Stars')
  await app.saveProfileNow()
  expect(user.me.bio).toBe('Stars')
})

test('interests that two phones have added are never too many', async () => {
  const seven = ['music', 'film', 'games', 'books', 'podcast', 'anime', 'standup']
  user.me.interests = seven
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().toggleInterest('cafe')
  user.me.interests = [...seven, 'food']
  await app.saveProfileNow()
  await waitUntil(() => expect(user.me.interests).toEqual([...seven, 'cafe']))
})

test('an interest that was added and removed again stays removed, even if the first response was lost and another phone has added one', async () => {
  user.me.interests = ['film']
  const app = await start()
  await app.applyMe(await app.requestMe())
  server.standIn.trouble({ on: 'PATCH /me/profile', drop: 'after', times: 99 })
  app.own().toggleInterest('music')
  await app.saveProfileNow()
  app.own().toggleInterest('music')
  user.me.interests = ['film', 'music', 'food']
  await app.applyMe(await app.requestMe())
  expect(app.own().interests).toEqual(['film', 'food'])
})

test('an interest that was added in an earlier version of the app is still sent', async () => {
  user.me.interests = ['film']
  const interests = ['film', 'food']
  const call = { method: 'PATCH', path: '/me/profile', json: { interests } }
  const write = {
    kind: 'profile',
    dedupeKey: 'interests',
    key: 'k',
    data: { field: 'interests', value: interests },
    at: Date.now(),
    ...call,
  }
  localStorage.setItem('kv.writes', JSON.stringify({ state: { entries: [write] }, version: 0 }))
  localStorage.setItem('kv.profile', JSON.stringify({ state: { name: 'Sara', interests }, version: 5 }))
  const app = await start()
  await app.applyMe(await app.requestMe())
  await waitUntil(() => expect([user.me.interests, app.own().interests]).toEqual([interests, interests]))
})

test('a response from before an added interest doesn’t remove it', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  const late = await app.requestMe()
  app.own().toggleInterest('music')
  await app.saveProfileNow()
  app.own().toggleInterest('film')
  await app.applyMe(late)
  expect(app.own().interests).toEqual(['music', 'film'])
})

test('after an offline start, a half-typed name gives way to the one before', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  const app = await start()
  const before = app.own()
  before.setName('S')
  app.dropBlockedTexts(before)
  expect(app.own().name).toBe('Sara')
})

test('a refused field is reported, delays no other field, and is cleared by restoring the old value', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  const birth = app.own().birth
  app.own().setBirth({ y: new Date().getFullYear() - 3, m: 1, d: 1 })
  app.own().setBio('Stars')
  await waitUntil(() => expect(user.me.bio).toBe('Stars'))
  await waitUntil(() => expect(refused()).toEqual(['birth_date']))
  expect(user.me.birth_date).toBe('1999-04-07')
  app.own().setBirth(birth)
  expect(refused()).toEqual([])
})

test('a refused name is sent again after a restart, but isn’t shown as the user’s before the server accepts it', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  first.startProfileSync()
  server.standIn.trouble({ on: 'PATCH /me/profile', status: 422 })
  first.own().setName('Star Team')
  await waitUntil(() => expect(refused()).toEqual(['name']))

  const letGo = server.standIn.hold('PATCH /me/profile')
  const second = await start()
  const { shownText } = await import('#/core/net/writing/shownText')
  const { useStoredWrites } = await import('#/core/net/writing/storedWrites')
  const shown = () => shownText('profile', 'name', second.own().name, useStoredWrites.getState().entries)
  await letGo.reached
  expect(shown()).toBe('Sara')
  letGo()
  await waitUntil(() => expect(shown()).toBe('Star Team'))
})

test('texts that break the rules are never sent, and after a restart the server’s texts replace them', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  first.startProfileSync()
  first.own().setName('Sara 09121234567')
  first.own().setBirth({ y: 1998, m: 1, d: 2 })
  await waitUntil(() => expect(first.isSaved()).toBe(true))
  expect(saves()).toEqual([{ birth_date: '1998-01-02' }])
  await first.applyMe(await first.requestMe())
  expect(first.own().name).toBe('Sara 09121234567')

  const second = await start()
  await second.applyMe(await second.requestMe())
  second.startProfileSync()
  expect(second.own().name).toBe('Sara')
})

test('the refusal of a value ends with the next change, even offline, and holds back no other field', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  server.standIn.trouble({
    on: 'PATCH /me/profile',
    saying: 'interests',
    status: 422,
    body: { fields: { 'interests.0': ['unknown'], 'interests.1': ['unknown'] } },
  })
  app.own().toggleInterest('film')
  app.own().toggleInterest('food')
  app.own().setBio('Stars')
  await waitUntil(() => expect(user.me.bio).toBe('Stars'))
  await waitUntil(() => expect(refused()).toEqual(['interests']))
  server.standIn.trouble({ on: 'PATCH /me/profile', drop: 'before', times: 99 })
  app.own().toggleInterest('food')
  expect(refused()).toEqual([])
})

const SANCTIONED = { status: 403, body: { error: 'sanctioned', sanction_id: 1, scope: 'profile_edit' } }

test('changes that a restriction refuses are undone, so that the user sees what others see', async () => {
  user.me.place = { mode: 'manual', city_id: 1 }
  const app = await start()
  const { useBootstrapStore } = await import('#/core/access/bootstrapStore')
  useBootstrapStore.getState().set({ cities: [{ id: 1, slug: 'tehran' }] })
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  server.standIn.trouble({ on: 'PATCH /me/profile', ...SANCTIONED, times: 2 })
  server.standIn.trouble({ on: 'PUT /me/place', ...SANCTIONED })
  app.own().setBio('Buy now')
  app.own().setBirth({ y: 1998, m: 1, d: 2 })
  app.own().setPlace({ mode: 'off', cityId: 'tehran' })
  await waitUntil(() => expect(saves()).toHaveLength(2))
  await waitUntil(() =>
    expect(app.own()).toMatchObject({ bio: 'Hello', birth: { y: 1999, m: 4, d: 7 }, place: { mode: 'manual', cityId: 'tehran' } }),
  )
  // The same changes can be sent again later.
  app.own().setPlace({ mode: 'off', cityId: 'tehran' })
  app.own().setBio('Buy now')
  await waitUntil(() => expect(user.me).toMatchObject({ bio: 'Buy now', place: { mode: 'off' } }))
  expect(calls('PUT /me/place')).toHaveLength(2)
})

test('a text that is still being typed isn’t sent as soon as an earlier part was answered', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  const letGo = server.standIn.hold('PATCH /me/profile')
  app.own().setBio('Night')
  await letGo.reached
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  const sent = sendQueuedWrites()
  app.own().setBio('Night sk')
  letGo()
  await sent
  app.own().setBio('Night skies')
  await waitUntil(() => expect(user.me.bio).toBe('Night skies'))
  expect(saves()).toEqual([{ bio: 'Night' }, { bio: 'Night skies' }])
})

test('a text that is still being typed isn’t sent when the account is read', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  const { useAccountStore } = await import('#/core/access/accountStore')
  app.own().setBio('Night')
  useAccountStore.getState().hydrate({ sanctions: [] })
  await pause(100)
  app.own().setBio('Night skies')
  await waitUntil(() => expect(user.me.bio).toBe('Night skies'))
  expect(saves()).toEqual([{ bio: 'Night skies' }])
})

test('if the server refuses two versions of a text, the one that it has returns', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  const letGo = server.standIn.hold('PATCH /me/profile', SANCTIONED)
  app.own().setBio('Buy')
  await letGo.reached
  server.standIn.trouble({ on: 'PATCH /me/profile', ...SANCTIONED })
  app.own().setBio('Buy now')
  letGo()
  await waitUntil(() => expect(app.own().bio).toBe('Hello'))
  expect(saves()).toHaveLength(2)
})

test('a value that was changed back counts as unsent if the server may have got the change', async () => {
  user.me.place = { mode: 'manual', city_id: 1 }
  const app = await start()
  const { useBootstrapStore } = await import('#/core/access/bootstrapStore')
  useBootstrapStore.getState().set({ cities: [{ id: 1, slug: 'tehran' }] })
  await app.applyMe(await app.requestMe())
  const { default: React } = await import('react')
  // Calls a hook outside of a component.
  vi.spyOn(React, 'useSyncExternalStore').mockImplementation((_, getSnapshot) => getSnapshot())
  vi.spyOn(React, 'useCallback').mockImplementation((callback) => callback)
  vi.spyOn(React, 'useRef').mockImplementation((current) => ({ current }))
  vi.spyOn(React, 'useDebugValue').mockImplementation(() => {})
  const isPending = app.placeValue.useIsPending
  const { place } = app.own()
  app.own().setPlace({ mode: 'off', cityId: 'tehran' })
  expect(isPending()).toBe(true)
  app.own().setPlace(place)
  expect(isPending()).toBe(false)
  server.standIn.trouble({ on: 'PUT /me/place', drop: 'after', times: 99 })
  app.own().setPlace({ mode: 'off', cityId: 'tehran' })
  await app.placeValue.send()
  app.own().setPlace(place)
  expect([user.me.place, isPending()]).toMatchObject([{ mode: 'off' }, true])
  vi.restoreAllMocks()
})

test('the last letters of a deleted name are never sent, and the old name returns if a restriction refuses the new one', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setName('Sa')
  app.own().setName('')
  app.own().setBio('Stars')
  await waitUntil(() => expect(user.me.bio).toBe('Stars'))
  expect(saves()).toEqual([{ bio: 'Stars' }])
  server.standIn.trouble({ on: 'PATCH /me/profile', ...SANCTIONED })
  app.own().setName('Buy now')
  await waitUntil(() => expect(app.own().name).toBe('Sara'))
})

test.each([
  ['paused', true, 'name'],
  ['paused', true, 'photo'],
  ['paused', true, 'city'],
  ['showAge', false, 'birth date'],
  ['showBirthday', false, 'birth date'],
  ['showDistance', false, 'city'],
] as const)(
  'after a user has set `%s` to %s, their %s isn’t published until the server has the setting',
  async (setting, value, edited) => {
    const app = await start()
    await app.applyMe(await app.requestMe())
    const { usePrivacyStore } = await import('./privacyStore')
    const { useBootstrapStore } = await import('#/core/access/bootstrapStore')
    useBootstrapStore.getState().set({ cities: [{ id: 1, slug: 'tehran' }] })
    const [edit, request] = {
      name: [() => app.own().setName('Niloufar'), 'PATCH /me/profile'],
      photo: [() => app.own().setPhotoAt(0, picture('clean'), false), 'POST /me/photos'],
      city: [() => app.own().setPlace({ mode: 'manual', cityId: 'tehran' }), 'PUT /me/place'],
      'birth date': [() => app.own().setBirth({ y: 1998, m: 1, d: 2 }), 'PATCH /me/profile'],
    }[edited] as [() => void, string]
    const send = () => Promise.all([app.saveProfileNow(), app.placeValue.send(), app.syncProfilePhotos()])
    server.standIn.trouble({ on: 'PATCH /me/settings', status: 503, times: 99 })
    usePrivacyStore.setState({ [setting]: value })
    edit()
    await send()
    expect(calls(request)).toEqual([])
    server.standIn.endTroubles()
    await send()
    expect(calls(request)).toHaveLength(1)
  },
)

test('the first reading of the user’s place doesn’t count as a change, and each later change does', async () => {
  const { placeValue, own } = await start()
  const move = vi.fn()
  placeValue.onChange(move)
  placeValue.applyServerValues({ place: { mode: 'manual', cityId: 'tehran' } }, performance.now())
  await null
  expect(move).not.toHaveBeenCalled()
  placeValue.applyServerValues({ place: { mode: 'manual', cityId: 'shiraz' } }, performance.now())
  await null
  expect(move).toHaveBeenCalledOnce()
  own().setPlace({ mode: 'off', cityId: null })
  await placeValue.send()
  expect(move).toHaveBeenCalledTimes(2)
})

test('unsent changes are counted after the session has ended, too', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setBio('Night skies')
  const { storeTokens } = await import('#/core/session/tokens')
  await storeTokens(null)
  expect(await app.unsentProfile.count()).toBe(1)
})

test.each([
  ['clean', 1, /files/],
  ['unsure', 1, /files/],
  ['unknown', 0, /^data:/],
  ['explicit', 0, /^$/],
])('a picture that is %s', async (level, sent, own) => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture(level), false)
  await app.syncProfilePhotos()
  expect((user.me.photos as unknown[] | undefined) ?? []).toHaveLength(sent)
  expect(String(app.own().photos)).toMatch(own)
})

test('a photo is checked again, without any change, after a check that gave no result', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('unknown/clean'), false)
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([])
  await waitUntil(() => expect(onServer()).toHaveLength(1))
})

test('a guest’s profile is copied to the account that they create', async () => {
  const { world } = server.standIn
  Object.assign(user, { guest: true })
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean'), false)
  await app.syncProfilePhotos()
  const [photo] = app.own().photos

  const made = world.addUser()
  const { useSessionStore } = await import('#/core/session/sessionStore')
  const { storeTokens } = await import('#/core/session/tokens')
  useSessionStore.setState({ guestAt: 1 })
  await storeTokens(world.issueTokens(made))
  useSessionStore.getState().signIn(String(made.id), null, null, null, true)
  await app.applyMe(await app.requestMe())
  expect(app.own()).toMatchObject({ name: 'Sara', bio: 'Hello', photos: [photo] })
  app.startProfileSync()
  await waitUntil(() => expect(made).toMatchObject({ name: 'Sara', me: { bio: 'Hello', gender: 'w', photos: [{ is_avatar: true }] } }))
  await waitUntil(() => expect(app.own().photos).toEqual(onServer(made)))
})

test.each([
  ['is dropped if the server no longer gives it away', 403, 0],
  ['waits if the server is overloaded', 503, 1],
])('a guest’s photo that has to be copied to their new account %s', async (_, status, waiting) => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  const { newSlot } = await import('./photoSlots')
  const { useProfileStore, withSlots } = await import('./profileStore')
  useProfileStore.setState(withSlots([newSlot(`${server.origin}/v1/files/1`)]))
  server.standIn.trouble({ on: 'GET /files/:id', status })
  await app.syncProfilePhotos()
  expect(app.countPendingPhotos()).toBe(waiting)
})

test('a photo whose upload response was lost exists once after a restart', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  first.own().setPhotoAt(0, picture('clean'), false)
  server.standIn.trouble({ on: 'POST /me/photos', drop: 'after' })
  await first.syncProfilePhotos()
  expect(first.own().photos).toEqual([picture('clean')])

  const second = await start()
  await second.applyMe(await second.requestMe())
  await second.syncProfilePhotos()
  expect(onServer()).toHaveLength(1)
  expect(second.own().photos).toEqual(onServer())
})

test('a photo that was removed or replaced offline stays so, whatever the server lists, until it is deleted there', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  for (const name of ['a', 'b', 'c']) first.own().setPhotoAt(3, picture('clean', name), true)
  await first.syncProfilePhotos()
  const [a, b, c] = first.own().photos
  expect(onServer()).toEqual([a, b, c])

  server.standIn.trouble({ on: 'DELETE /me/photos/:id', status: 503, times: 99 })
  first.own().setPhotoAt(0, null, true)
  first.own().movePhoto(1, 0)
  await first.syncProfilePhotos()
  await first.applyMe(await first.requestMe())
  expect(first.own().photos).toEqual([c, b])
  // A user who signs out now is told of the deletion and the order.
  expect(await first.unsentProfile.count()).toBe(2)

  const second = await start()
  await second.applyMe(await second.requestMe())
  expect(second.own().photos).toEqual([c, b])
  server.standIn.endTroubles()
  const stale = await second.requestMe()
  await second.syncProfilePhotos()
  expect(onServer()).toEqual([c, b])
  expect(server.origin + user.me.avatar).toBe(c)
  await second.applyMe(stale)
  expect(second.own().photos).toEqual([c, b])
})

test('a removed photo stays so although each response signs its address anew', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean'), false)
  await app.syncProfilePhotos()
  await app.applyMe(await app.requestMe())
  expect(app.own().photos).toEqual(onServer())

  server.standIn.trouble({ on: 'DELETE /me/photos/:id', status: 503, times: 99 })
  app.own().setPhotoAt(0, null, false)
  await app.syncProfilePhotos()
  await app.applyMe(await app.requestMe())
  expect(app.own().photos).toEqual([])
  server.standIn.endTroubles()
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([])
})

test('a replacement photo is uploaded before the old one is deleted, which stays until the new one was checked', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean', 'a'), false)
  await app.syncProfilePhotos()
  const [old] = onServer()
  app.own().setPhotoAt(0, picture('unknown', 'b'), false)
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([old])
  server.standIn.calls.length = 0
  app.own().setPhotoAt(0, picture('clean', 'c'), false)
  await app.syncProfilePhotos()
  const changes = server.standIn.calls.filter(({ path }) => path.startsWith('/me/photos')).map(({ method }) => method)
  expect(changes.slice(0, 2)).toEqual(['POST', 'DELETE'])
  expect(onServer()).toEqual(app.own().photos)
  expect(onServer()).not.toContain(old)
})

test.each([
  ['refuses it', { status: 422 }, 'Your new profile photo wasn’t accepted.'],
  ['has restricted the account', SANCTIONED, undefined],
])('a new photo gives way to the old one if the server %s', async (_, error, alertTitle) => {
  const app = await start()
  const { setLocale } = await import('#/core/i18n/locale')
  const { currentAlert } = await import('#/ui/kit/notices/alertStore')
  setLocale('en')
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean', 'a'), false)
  await app.syncProfilePhotos()
  const old = onServer()
  server.standIn.trouble({ on: 'POST /me/photos', ...error })
  app.own().setPhotoAt(0, picture('clean', 'b'), false)
  await app.syncProfilePhotos()
  expect([app.own().photos, onServer()]).toEqual([old, old])
  await waitUntil(() => expect(currentAlert()?.title).toBe(alertTitle))
})

test.each([
  ['refuses it', { status: 422 }, 'The change to your profile photos wasn’t accepted.'],
  ['has restricted the account', SANCTIONED, undefined],
])('a deletion and a new order are undone if the server %s', async (_, error, alertTitle) => {
  const app = await start()
  const { setLocale } = await import('#/core/i18n/locale')
  const { currentAlert } = await import('#/ui/kit/notices/alertStore')
  setLocale('en')
  await app.applyMe(await app.requestMe())
  for (const name of 'abc') app.own().setPhotoAt(3, picture('clean', name), true)
  await app.syncProfilePhotos()
  const all = onServer()
  const main = user.me.avatar
  for (const [on, change] of [
    ['DELETE /me/photos/:id', () => app.own().setPhotoAt(0, null, true)],
    ['PUT /me/photos/order', () => app.own().movePhoto(2, 0)],
  ] as const) {
    server.standIn.trouble({ on, ...error })
    change()
    await app.syncProfilePhotos()
    await app.syncProfilePhotos()
    expect([app.own().photos, onServer(), user.me.avatar]).toEqual([all, all, main])
    await waitUntil(() => expect(currentAlert()?.title).toBe(alertTitle))
  }
})

test('an order that was chosen during an offline start is kept until the server’s photos are known', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  for (const name of 'ab') first.own().setPhotoAt(3, picture('clean', name), true)
  await first.syncProfilePhotos()
  const [a, b] = onServer()
  const app = await start()
  app.own().movePhoto(1, 0)
  await app.syncProfilePhotos()
  await app.applyMe(await app.requestMe())
  expect(app.own().photos).toEqual([b, a])
})

test('a photo that was removed during an offline start is deleted, even if another upload ends while the account is being read', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  for (const name of 'ab') first.own().setPhotoAt(3, picture('clean', name), true)
  await first.syncProfilePhotos()
  const [, b] = onServer()
  const app = await start()
  app.own().setPhotoAt(0, null, true)
  app.own().setPhotoAt(3, picture('clean', 'c'), true)
  const late = await app.requestMe()
  await app.syncProfilePhotos()
  await app.applyMe(late)
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([b, expect.any(String)])
  expect(app.own().photos).toEqual(onServer())
})

test('the account of a verified user is read again only after they have changed the main photo', async () => {
  const app = await start()
  const { provideSessionSync } = await import('#/core/session/resync')
  const refresh = vi.fn(async () => {})
  provideSessionSync({ refresh, resync: refresh })
  await app.applyMe(await app.requestMe())
  for (const name of 'ab') app.own().setPhotoAt(3, picture('clean', name), true)
  await app.syncProfilePhotos()
  app.own().setVerify('verified')
  // This server doesn't say which photo is the main one.
  const photos = user.me.photos as { id: number }[]
  app.applyServerPhotos(
    photos.map(({ id }, k) => ({ id, url: onServer()[k] })),
    performance.now(),
  )
  await app.syncProfilePhotos()
  expect(refresh).not.toHaveBeenCalled()
  app.own().movePhoto(1, 0)
  await app.syncProfilePhotos()
  expect(refresh).toHaveBeenCalledOnce()
})

test('a photo that was replaced several times on a bad line waits until there is room', async () => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  server.standIn.trouble({ on: 'POST /me/photos', drop: 'after', times: 99 })
  for (const name of 'abcd') {
    app.own().setPhotoAt(0, picture('clean', name), false)
    await app.syncProfilePhotos()
  }
  server.standIn.endTroubles()
  server.standIn.trouble({ on: 'GET /me', drop: 'before', times: 99 })
  app.own().setPhotoAt(0, picture('clean', 'e'), false)
  await app.syncProfilePhotos()
  expect(app.own().photos).toEqual([picture('clean', 'e')])
  server.standIn.endTroubles()
  await app.syncProfilePhotos()
  expect(onServer()).toHaveLength(1)
  expect(app.own().photos).toEqual(onServer())
})

test('a new photo waits until the removed one, which takes up its room, can be deleted', async () => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  for (const name of 'abc') app.own().setPhotoAt(3, picture('clean', name), true)
  await app.syncProfilePhotos()
  server.standIn.trouble({ on: 'DELETE /me/photos/:id', status: 503, times: 99 })
  server.standIn.trouble({ on: 'POST /me/photos', status: 409, times: 99 })
  app.own().setPhotoAt(0, null, true)
  app.own().setPhotoAt(3, picture('clean', 'd'), true)
  await app.syncProfilePhotos()
  expect(app.own().photos).toContain(picture('clean', 'd'))
  server.standIn.endTroubles()
  await app.syncProfilePhotos()
  expect(onServer()).toHaveLength(3)
  expect(app.own().photos).toEqual(onServer())
})

test.each([
  ['sent', 'clean', { drop: 'before' }],
  ['checked', 'unknown/clean', {}],
] as const)('a photo that can’t be %s at first doesn’t hold back the next one, and stays in front of it', async (_, level, trouble) => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  if ('drop' in trouble) server.standIn.trouble({ on: 'POST /me/photos', ...trouble })
  for (const [name, of] of [level, 'clean'].entries()) app.own().setPhotoAt(3, picture(of, `${name}`), true)
  await app.syncProfilePhotos()
  const [second] = onServer()
  expect(app.own().photos).toEqual([picture(level, '0'), second])
  await app.applyMe(await app.requestMe())
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([expect.any(String), second])
  expect(app.own().photos).toEqual(onServer())
  expect(server.origin + user.me.avatar).toBe(onServer()[0])
})

test('photos keep their order if the first upload has failed and the response to the second was lost', async () => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  server.standIn.trouble({ on: 'POST /me/photos', drop: 'before' })
  server.standIn.trouble({ on: 'POST /me/photos', drop: 'after', times: 9 })
  for (const name of 'ab') app.own().setPhotoAt(3, picture('clean', name), true)
  await app.syncProfilePhotos()
  const [second] = onServer()
  server.standIn.endTroubles()
  await app.syncProfilePhotos()
  await app.applyMe(await app.requestMe())
  expect(onServer()).toEqual([expect.any(String), second])
  expect(app.own().photos).toEqual(onServer())
})

test('a photo that the server can’t delete doesn’t hold back new ones', async () => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean', 'a'), true)
  await app.syncProfilePhotos()
  server.standIn.trouble({ on: 'DELETE /me/photos/:id', status: 500, times: 99 })
  app.own().setPhotoAt(0, null, true)
  app.own().setPhotoAt(0, picture('clean', 'b'), true)
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([expect.any(String), ...app.own().photos])
})

test('a photo that is chosen again during its upload is sent once', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(0, picture('clean'), false)
  await letGo.reached
  app.own().setPhotoAt(0, picture('clean'), false)
  letGo()
  await waitUntil(() => expect(app.own().photos).toEqual(onServer()))
  expect([onServer().length, calls('POST /me/photos').length]).toEqual([1, 1])
})

test('an unsent photo is stored once', async () => {
  const app = await start()
  app.own().setPhotoAt(0, picture('clean'), false)
  expect(localStorage.getItem('kv.profile')!.split(picture('clean'))).toHaveLength(2)
  expect((await start()).own().photos).toEqual([picture('clean')])
})

test.each([
  ['accepts', [{ status: 409, times: 1 }], 'new'],
  [
    'refuses',
    [
      { status: 409, times: 1 },
      { status: 422, times: 1 },
    ],
    'old',
  ],
])('if a server has no room for a replacement beside the old photo and then %s it, one photo is left', async (_, answers, left) => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  app.own().setPhotoAt(0, picture('clean', 'old'), false)
  await waitUntil(() => expect(app.own().photos).toEqual(onServer()))
  for (const answer of answers) server.standIn.trouble({ on: 'POST /me/photos', ...answer })
  server.standIn.calls.length = 0
  app.own().setPhotoAt(0, picture('clean', 'new'), false)
  await waitUntil(() => expect(calls('POST /me/photos')).toHaveLength(answers.length + 1))
  await waitUntil(() => expect(app.own().photos).toEqual(onServer()))
  expect(await (await fetch(onServer()[0]!)).text()).toBe(`clean ${left}`)
  expect([onServer().length, app.own().slots.length]).toEqual([1, 1])
})

test.each([
  ['takes the place of an old one that its host doesn’t let this phone copy', true],
  ['waits if there is no connection to copy the old one', false],
])('a new photo %s', async (_, isForbidden) => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean', 'old'), false)
  await app.syncProfilePhotos()
  const [old] = onServer()
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    if (withoutSignature(`${request[0]}`) !== old) return fetch(...request)
    if (isForbidden && request[1]?.mode === 'no-cors') return new Response()
    throw new TypeError('Failed to fetch')
  })
  onTestFinished(() => void vi.stubGlobal('fetch', fetch))
  server.standIn.trouble({ on: 'POST /me/photos', status: 409 })
  app.own().setPhotoAt(0, picture('clean', 'new'), false)
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([isForbidden ? expect.not.stringMatching(old!) : old])
  expect(app.own().photos).toEqual(isForbidden ? onServer() : [picture('clean', 'new')])
})

test('a removed photo is deleted even if another one can’t be checked, and selfies wait for the main photo', async () => {
  const app = await start()
  const { submitVerification } = await import('./verification')
  await app.applyMe(await app.requestMe())
  for (const name of 'ab') app.own().setPhotoAt(3, picture('clean', name), true)
  await app.syncProfilePhotos()
  const [, b] = onServer()
  app.own().setPhotoAt(0, null, true)
  app.own().setPhotoAt(3, picture('unknown'), true)
  app.own().movePhoto(1, 0)
  await app.syncProfilePhotos()
  expect(onServer()).toEqual([b])
  await expect(submitVerification([picture('selfie')])).rejects.toThrow()
  expect(calls('POST /me/verification')).toEqual([])
})

test('selfies count as sent only after a response with the state', async () => {
  const app = await start()
  const { submitVerification } = await import('./verification')
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean'), false)
  const send = () => submitVerification(['a', 'b', 'c'].map((name) => picture('selfie', name)))
  server.standIn.trouble({ on: 'POST /me/verification', drop: 'body' })
  await expect(send()).rejects.toThrow()
  await send()
  expect(app.own().verify.state).toBe('pending')
})

test.each([
  ['forgets', false],
  ['repeats', true],
])('new photos take the slots of photos that were removed offline; the server %s its refusals', async (_, isOdd) => {
  server.standIn.world.isOdd = isOdd
  const app = await start()
  await app.applyMe(await app.requestMe())
  const add = (names: string) => {
    for (const name of names) app.own().setPhotoAt(3, picture('clean', name), true)
  }
  add('abc')
  await app.syncProfilePhotos()
  for (const _ of 'abc') app.own().setPhotoAt(0, null, true)
  add('def')
  await app.syncProfilePhotos()
  server.standIn.world.isOdd = false
  expect(app.own().photos).toHaveLength(3)
  expect(onServer()).toEqual(app.own().photos)
})

test.each([
  ['comes late', undefined, false],
  ['is lost', 'after', false],
  ['is lost and the app restarts', 'after', true],
] as const)('a photo that is removed during its upload is deleted, even if the response %s', async (_, drop, restarts) => {
  let app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  const letGo = server.standIn.hold('POST /me/photos', { drop })
  app.own().setPhotoAt(0, picture('clean'), false)
  await letGo.reached
  await waitUntil(() => expect(onServer()).toHaveLength(1))
  app.own().setPhotoAt(0, null, true)
  // Meanwhile the account is read, and includes the photo.
  await app.applyMe(await app.requestMe())
  if (restarts) {
    app = await start()
    await app.applyMe(await app.requestMe())
    app.startProfileSync()
  }
  letGo()
  await waitUntil(() => expect([onServer(), app.own().photos]).toEqual([[], []]))
})

test('a photo that was removed during its upload in an earlier version of the app is still deleted', async () => {
  const first = await start()
  await first.applyMe(await first.requestMe())
  const [removed, key] = [picture('clean'), 'a-key-of-an-earlier-version']
  const { apiRequest } = await import('#/core/net/request/apiClient')
  const form = new FormData()
  form.append('file', new Blob(['clean ']), 'photo.jpg')
  form.append('nsfw', 'ok')
  await apiRequest('/me/photos', { method: 'POST', body: form, changes: [], idempotencyKey: key })
  expect(onServer()).toHaveLength(1)
  const state = { keys: { [fnv1a(removed)]: key }, unwanted: [{ picture: removed, known: [], at: 1 }] }
  localStorage.setItem('kv.photo.keys', JSON.stringify({ state, version: 0 }))
  localStorage.setItem('kv.profile', JSON.stringify({ state: { photos: [] }, version: 5 }))
  const next = await start()
  await next.applyMe(await next.requestMe())
  await next.syncProfilePhotos()
  expect([onServer(), next.own().photos]).toEqual([[], []])
})

test('removing a wrong photo during its upload ends that, and the photo that it was to replace returns', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean'), false)
  await app.syncProfilePhotos()
  const [old] = onServer()
  const fetching = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => fetching.mockRestore())
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(0, picture('clean wrong'), false)
  void app.syncProfilePhotos()
  await letGo.reached
  const upload = fetching.mock.calls.find(([, request]) => request?.body instanceof FormData)!
  app.own().setPhotoAt(0, null, false)
  expect([upload[1]!.signal!.aborted, app.own().photos]).toEqual([true, [old]])
  letGo()
})

test('a photo that was chosen by mistake and corrected twice leaves the old one when it is removed', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean'), false)
  await app.syncProfilePhotos()
  const [old] = onServer()
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(0, picture('clean wrong'), false)
  void app.syncProfilePhotos()
  await letGo.reached
  app.own().setPhotoAt(0, picture('clean wrong too'), false)
  app.own().setPhotoAt(0, null, false)
  expect(app.own().photos).toEqual([old])
  letGo()
})

test('the repeated upload that finds a removed photo goes on while the user edits the profile', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  const fetching = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => fetching.mockRestore())
  const uploads = () => fetching.mock.calls.filter(([, request]) => request?.body instanceof FormData)
  const first = server.standIn.hold('POST /me/photos', { drop: 'after' })
  app.own().setPhotoAt(0, picture('clean'), false)
  const sync = app.syncProfilePhotos()
  await first.reached
  app.own().setPhotoAt(0, null, false)
  first()
  await sync
  const second = server.standIn.hold('POST /me/photos')
  void app.syncProfilePhotos()
  await second.reached
  app.own().setBio('Hi')
  expect(uploads().at(-1)![1]!.signal!.aborted).toBe(false)
  second()
  await waitUntil(() => expect(onServer()).toEqual([]))
})

test('a photo that is removed before its upload is never published', async () => {
  withoutRetries()
  const app = await start()
  await app.applyMe(await app.requestMe())
  server.standIn.trouble({ on: 'POST /me/photos', drop: 'before' })
  app.own().setPhotoAt(0, picture('clean'), false)
  await app.syncProfilePhotos()
  app.own().setPhotoAt(0, null, true)
  server.standIn.calls.length = 0
  await app.syncProfilePhotos()
  expect(calls('GET /me')).toHaveLength(1)
  // By now the server can't still be processing the upload.
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  for (let time = 0; time < 2; time++) await app.syncProfilePhotos()
  vi.useRealTimers()
  expect(server.standIn.calls.map(({ method, path }) => `${method} ${path}`)).toEqual(['GET /me', 'GET /me'])
})

test('a photo appears once while its response is pending, beside one from another phone', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(3, picture('clean'), true)
  await letGo.reached
  await waitUntil(() => expect(onServer()).toHaveLength(1))
  const photos = user.me.photos as object[]
  photos.push({ id: 1, url: '/v1/files/1', is_avatar: false })
  await app.applyMe(await app.requestMe())
  expect(app.own().photos).toEqual([picture('clean')])
  letGo()
  await waitUntil(() => expect(app.countPendingPhotos()).toBe(0))
  await app.applyMe(await app.requestMe())
  expect(app.own().photos).toEqual(onServer())
  expect(onServer()).toHaveLength(2)
})

test('a photo that was removed on another phone disappears while this phone is sending one', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.own().setPhotoAt(0, picture('clean', 'old'), false)
  await app.syncProfilePhotos()
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(1, picture('clean', 'new'), true)
  const sending = app.syncProfilePhotos()
  await letGo.reached
  user.me.photos = (user.me.photos as object[]).slice(1)
  await app.applyMe(await app.requestMe())
  expect(app.own().photos).toEqual([picture('clean', 'new')])
  letGo()
  await sending
  expect(app.own().photos).toEqual(onServer())
})

test('two phones remove the same photo, and one of them another one, which disappears here, too', async () => {
  const app = await start()
  const { provideSessionSync } = await import('#/core/session/resync')
  provideSessionSync({ refresh: async () => app.applyMe(await app.requestMe()), resync: async () => {} })
  await app.applyMe(await app.requestMe())
  for (const name of 'abc') app.own().setPhotoAt(3, picture('clean', name), true)
  await app.syncProfilePhotos()
  user.me.photos = (user.me.photos as object[]).slice(0, 1)
  const me = await app.requestMe()
  app.own().setPhotoAt(1, null, true)
  await app.syncProfilePhotos()
  await app.applyMe(me)
  await waitUntil(() => expect(app.own().photos).toEqual(onServer()))
})

test('the photos keep the order that was chosen last, whatever is still being sent', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  for (const name of ['a', 'b']) app.own().setPhotoAt(3, picture('clean', name), true)
  await waitUntil(() => expect(onServer()).toEqual(app.own().photos))

  // During its upload, the third photo is moved to the front; the account is read meanwhile and lists it last.
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(3, picture('clean', 'c'), true)
  await letGo.reached
  app.own().movePhoto(2, 0)
  await waitUntil(() => expect(onServer()).toHaveLength(3))
  await app.applyMe(await app.requestMe())
  const [a, b, c] = onServer()
  letGo()
  await waitUntil(() => expect([onServer(), app.own().photos, server.origin + user.me.avatar]).toEqual([[c, a, b], [c, a, b], c]))

  // While that order is being sent, another photo is moved to the front.
  const letOrderGo = server.standIn.hold('PUT /me/photos/order')
  app.own().movePhoto(2, 0)
  await letOrderGo.reached
  app.own().movePhoto(2, 0)
  letOrderGo()
  await waitUntil(() => expect([onServer(), server.origin + user.me.avatar]).toEqual([[a, b, c], a]))
  // The photo in between never became the main photo.
  expect(server.standIn.calls.filter(({ path }) => path.endsWith('/avatar'))).toHaveLength(2)
})

test('a photo that replaces the main one is the main photo, also if the account is read during its upload', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  for (const name of ['a', 'b']) app.own().setPhotoAt(3, picture('clean', name), true)
  await waitUntil(() => expect(onServer()).toEqual(app.own().photos))
  const [, b] = onServer()
  const letGo = server.standIn.hold('POST /me/photos')
  app.own().setPhotoAt(0, picture('clean', 'c'), true)
  await letGo.reached
  await app.applyMe(await app.requestMe())
  letGo()
  await waitUntil(() => expect(app.countPendingPhotos()).toBe(0))
  const [main] = onServer()
  // The main photo is chosen after the upload.
  await waitUntil(() => expect([onServer(), app.own().photos, server.origin + user.me.avatar]).toEqual([[main, b], [main, b], main]))
})

test('of two new photos, the one that is moved to the front during the upload is first on the server, too', async () => {
  const app = await start()
  await app.applyMe(await app.requestMe())
  app.startProfileSync()
  const letGo = server.standIn.hold('POST /me/photos')
  for (const name of ['a', 'b']) app.own().setPhotoAt(3, picture('clean', name), true)
  await letGo.reached
  app.own().movePhoto(1, 0)
  letGo()
  const ids = () => (user.me.photos as { id: number }[]).map(({ id }) => id)
  await waitUntil(() => expect([ids(), app.own().photos]).toEqual([ids().toSorted((a, b) => b - a), onServer()]))
  expect(ids()).toHaveLength(2)
})

test('a user who accepted an older version of the terms can accept the new one, and the server is told', async () => {
  const app = await start()
  const { useProfileStore } = await import('./profileStore')
  useProfileStore.setState({ consent: { version: '0.9', at: 1 } })
  app.startProfileSync()
  app.own().accept()
  await waitUntil(() => expect(user.me.consents).toMatchObject({ terms: '1.0', privacy: '1.0' }))
})

test('accepted terms that the server has refused are sent again after the next reading', async () => {
  const app = await start()
  server.standIn.trouble({ on: 'POST /me/consents', status: 422, times: 2 })
  app.own().accept()
  await app.consentValues.send()
  expect(user.me.consents).toBeUndefined()
  await app.applyMe(await app.requestMe())
  await app.consentValues.send()
  expect(user.me.consents).toMatchObject({ terms: '1.0', privacy: '1.0' })
})
