/*
 * Plays through the ways in which a user can reach their account, and checks that the app takes
 * over the settings on the server without sending its own. storeChoices puts a set of choices into
 * the server's world, applyChoices makes them through the app's stores, and `shown` reads them
 * back in the same shape, so both sides compare directly. ONCE and SINCE differ in every field, so
 * that a leftover of one is visible in the other. The log of calls is shared by all tests, so a
 * test empties it just before the part whose writes it judges.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { DAY, MINUTE } from '#/lib/time'
import { startStandIn } from '../../../dev/server/standIn'
import { blocksOf } from '../../../dev/server/town/bonds'
import type { User } from '../../../dev/server/world'
import { giveWholeApps, openWholeApp } from '../../../dev/wholeApp'

giveWholeApps()

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  // The people whom the choices mute have to exist on the server under these ids. ONCE and SINCE
  // are declared further down, but this callback runs only after the whole module has been
  // evaluated.
  for (const id of [...ONCE.muted, ...SINCE.muted]) server.standIn.world.addUser({ id })
})
afterAll(() => server.stop())
// Some tests move the clock. Without this, the next one would start at the moved time.
afterEach(() => void vi.useRealTimers())

/** A user's settings, in the app's format. */
const ONCE = {
  bio: 'Night skies',
  interests: ['music', 'film'],
  showsCity: true,
  showAge: false,
  promos: false,
  enterSends: true,
  dice: 'amber',
  board: 'ivy',
  maxKm: 12,
  muted: [77],
}
type Choices = typeof ONCE
const SINCE: Choices = {
  bio: 'Mountains',
  interests: ['film', 'art', 'coffee'],
  showsCity: false,
  showAge: true,
  promos: true,
  enterSends: false,
  dice: 'jade',
  board: 'courtyard',
  maxKm: 25,
  muted: [78],
}

/** Changes them on the server, as another phone would. */
function storeChoices(user: User, { bio, interests, showsCity, showAge, promos, enterSends, dice, board, maxKm, muted }: Choices): User {
  // `place` and `settings` are replaced as whole objects, so nothing of an earlier set of choices
  // remains. Two fields change their form: showAge is stored inverted as ageHidden, and the board
  // 'courtyard' is stored as null. So ONCE gives ludoBoard 'ivy' and ageHidden true, while SINCE
  // gives null and false.
  Object.assign(user.me, {
    bio,
    interests,
    place: showsCity ? { mode: 'manual', city_id: 1 } : { mode: 'off' },
    settings: {
      theme: 'dark',
      privacy: { ageHidden: !showAge },
      notify: { promos },
      chat: { enterSends },
      games: { dice, ludoBoard: board === 'courtyard' ? null : board },
      discovery: { radiusKm: maxKm },
    },
  })
  // Mutes are kept apart from `user.me`, so a test that compares `me` has to compare them
  // separately.
  blocksOf(server.standIn.world, user).mute = new Set(muted)
  return user
}

/**
 * Numbers the email addresses, so that each added user signs in to an account of their own.
 */
let people = 0
const addUser = (choices: Choices): User =>
  storeChoices(
    server.standIn.world.addUser({
      name: 'Sara',
      email: `sara${++people}@example.com`,
      me: {
        birth_date: '1999-04-07',
        gender: 'w',
        photos: [5, 6].map((id) => ({ id, url: `${id}.webp`, is_avatar: id === 5 })),
        consents: { terms: '1.0' },
        flags: { profile_completed: true },
      },
    }),
    choices,
  )

async function openApp(stored?: Map<string, string>, onLine = true) {
  const phone = await openWholeApp(server.origin, stored, onLine)
  // Gathers the exports and the stores of this phone's app in one object. The stores' getState
  // functions are kept, not their results, so each call such as `app.profile()` reads the current
  // state.
  const app = await phone.runOnPhone(async () => {
    return {
      ...(await import('#/core/signIn/signInApi')),
      ...(await import('#/core/session/resync')),
      ...(await import('#/core/session/leaving')),
      ...(await import('#/core/session/sessionStore')),
      ...(await import('#/core/net/request/apiClient')),
      ...(await import('#/account/profileSync')),
      ...(await import('#/games/ludo/stall/ludoLoadout')),
      profile: (await import('#/account/profileStore')).useProfileStore.getState,
      privacy: (await import('#/account/privacyStore')).usePrivacyStore.getState,
      notes: (await import('#/notifications/notificationsStore')).useNotificationsStore.getState,
      chat: (await import('#/messages/chatSettingsStore')).useChatSettingsStore.getState,
      dice: (await import('#/games/dice/wornDice')).useWornDice.getState,
      filters: (await import('#/discovery/deck/deckFiltersStore')).useDeckFiltersStore.getState,
      blocks: (await import('#/people/blocksStore')).useBlocksStore.getState,
    }
  })
  // On a slow machine, some data is still unsent, and the app asks whether to leave anyway. The answer is yes.
  app.useLeaveQuestion.subscribe(({ question }) => question?.answer(true))
  return {
    ...phone,
    app,
    // Reads all stores anew at each call, so that expect.poll can repeat it until the settings
    // have arrived. Any mode of the place other than 'off' counts as showing the city.
    shown: (): Choices => ({
      bio: app.profile().bio,
      interests: app.profile().interests,
      showsCity: app.profile().place.mode !== 'off',
      showAge: app.privacy().showAge,
      promos: app.notes().channels.promos,
      enterSends: app.chat().enterSends,
      dice: app.dice().id,
      board: app.useLudoSet.getState().boards,
      maxKm: app.filters().filters.maxKm,
      muted: app.blocks().muted,
    }),
    // Takes only the email from the user, so a copy or a partial user will do. The check of the
    // result makes a failed sign-in stop here, and not later as a puzzling difference in settings.
    enter: ({ email }: User) =>
      phone.runOnPhone(async () => {
        const identity = { channel: 'email', value: email! } as const
        await app.requestOtp(identity)
        expect(await app.verifyOtp(identity, '12345')).toMatchObject({ ok: true })
        await app.resyncSession()
      }),
    /** Waits until all queued writes are sent. */
    settle: () =>
      phone.runOnPhone(async () => {
        // One call may leave writes behind, so it is repeated until it returns an empty list. The
        // request after it adds one more full round trip before the caller compares anything.
        await expect.poll(() => app.sendBeforeLeaving()).toEqual([])
        await app.apiRequest('/me')
      }),
  }
}
type App = Awaited<ReturnType<typeof openApp>>

/** Requests that a phone may send without a tap: presence, push registration, and settings that the account lacks. */
const UNASKED = /^(POST \/(auth\/|broadcasting\/auth|me\/presence|me\/badges\/signal)|PATCH \/me\/settings$)/
/**
 * Lists the user's writes as text, so that a failing test shows what was sent. `slice(7)` cuts
 * "Bearer " off the header. A request whose token belongs to nobody counts as the user's, so that
 * it isn't overlooked. Users are compared by identity, so `user` must be the object from the
 * server's world and not a copy. Changes sent with PATCH /me/settings aren't listed, which is why
 * the test of WAYS also compares `user.me`.
 */
const writesBy = (user: User) =>
  server.standIn.calls.flatMap(({ method, path, headers, body }) => {
    const call = `${method} ${path}`
    const by = server.standIn.world.userOf(headers.authorization?.slice(7)) ?? user
    return method === 'GET' || by !== user || UNASKED.test(call) ? [] : `${call} ${JSON.stringify(body)}`
  })

/**
 * Moves Date alone. Real timers keep running, so polls and requests go on as usual.
 */
const advanceClock = (ms: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + ms })

/**
 * Callers go on to change the account or to kill the phone, so the phone must have taken over the
 * current settings first. Otherwise its storage might not hold the old choices that a later start
 * has to give up.
 */
async function enterOnNewPhone(user: User, choices: Choices): Promise<App> {
  const phone = await openApp()
  await phone.enter(user)
  await expect.poll(phone.shown).toEqual(choices)
  return phone
}

/** Ways to reach an account whose settings may have changed on another phone meanwhile. */
const WAYS: Record<string, (sara: User) => Promise<App>> = {
  'on a new phone': (sara) => enterOnNewPhone(sara, ONCE),
  'on a new phone that opens with the own profile': async (sara) => {
    const phone = await openApp()
    // Starts the profile's sync before anybody has signed in, so that it is already running when
    // Sara's account arrives.
    phone.runOnPhone(phone.app.startProfileSync)
    await phone.enter(sara)
    return phone
  },
  'from a guest’s account': async (sara) => {
    const phone = await openApp()
    await phone.runOnPhone(phone.app.signInGuest)
    await phone.runOnPhone(phone.app.resyncSession)
    // The guest's changes aren't settled, so some may still be waiting to be sent when Sara signs
    // in. They must reach neither her account nor her screen.
    phone.runOnPhone(() => applyChoices(phone, SINCE))
    await phone.enter(sara)
    return phone
  },
  'from a guest’s phone that had found no server': async (sara) => {
    const phone = await openApp(undefined, false)
    // The phone is offline, so the guest enters through the session store and not by signInGuest.
    // The changes are thus made before the server knows of any guest.
    phone.runOnPhone(() => phone.app.useSessionStore.getState().enterAsGuest(null, null))
    phone.runOnPhone(() => applyChoices(phone, SINCE))
    phone.setOnLine(true)
    await phone.enter(sara)
    return phone
  },
  'from somebody else’s account': async (sara) => {
    const phone = await enterOnNewPhone(addUser(SINCE), SINCE)
    await phone.enter(sara)
    return phone
  },
  'with a later start, after a week': async (sara) => {
    // The account holds SINCE first, so that the phone stores it. Then ONCE takes its place on the
    // server, and the phone comes back with settings that are out of date.
    const before = await enterOnNewPhone(storeChoices(sara, SINCE), SINCE)
    advanceClock(7 * DAY)
    storeChoices(sara, ONCE)
    return openApp(before.kill())
  },
  'with a start without a network, which then returns': async (sara) => {
    const before = await enterOnNewPhone(storeChoices(sara, SINCE), SINCE)
    storeChoices(sara, ONCE)
    const phone = await openApp(before.kill(), false)
    phone.setOnLine(true)
    return phone
  },
  'in an app that was open all the while': async (sara) => {
    const phone = await enterOnNewPhone(storeChoices(sara, SINCE), SINCE)
    // The clock moves before the phone reports its network, so that what the app loaded is ten
    // minutes old by then.
    advanceClock(10 * MINUTE)
    storeChoices(sara, ONCE)
    phone.setOnLine(true)
    return phone
  },
  'after their session was ended': async (sara) => {
    const phone = await enterOnNewPhone(storeChoices(sara, SINCE), SINCE)
    storeChoices(sara, ONCE)
    server.standIn.world.revoke(({ userId }) => userId === sara.id)
    // The app learns from this refused request that its session has ended. The error is expected
    // and therefore dropped.
    await phone.runOnPhone(() => phone.app.apiRequest('/me').catch(() => {}))
    await phone.enter(sara)
    return phone
  },
}

test.each(Object.entries(WAYS))(
  'a user who reaches their account %s finds their settings unchanged, and the phone doesn’t overwrite them',
  async (_, come) => {
    const sara = addUser(ONCE)
    // A copy, because several of the ways rewrite `sara.me` in place, and a mere reference would
    // always match itself.
    const before = structuredClone(sara.me)
    server.standIn.calls.length = 0
    const phone = await come(sara)
    await expect.poll(phone.shown).toEqual(ONCE)
    // A late write would escape a check that came right after the settings had appeared, so
    // everything queued is sent first.
    await phone.settle()
    expect(writesBy(sara)).toEqual([])
    expect(sara.me).toMatchObject(before)
    expect([...blocksOf(server.standIn.world, sara).mute]).toEqual(ONCE.muted)
    phone.kill()
  },
)

/** Changes the settings as taps would. */
function applyChoices({ app }: App, { bio, showsCity, showAge, promos, enterSends, dice, board, maxKm, interests, muted }: Choices): void {
  app.profile().setBio(bio)
  // Interests can only be toggled, so only those whose presence differs are touched. From ONCE to
  // SINCE the loop visits film, art, coffee and music: film stays, art and coffee are switched on,
  // and music is switched off. The store is read again at each step, because each toggle changes
  // it.
  for (const id of new Set([...interests, ...app.profile().interests]))
    if (interests.includes(id) !== app.profile().interests.includes(id)) app.profile().toggleInterest(id)
  app.profile().setPlace({ ...app.profile().place, mode: showsCity ? 'manual' : 'off' })
  app.privacy().setShowAge(showAge)
  app.notes().setChannel('promos', promos)
  app.chat().set({ enterSends })
  app.wearLudoItem('dice', dice)
  app.wearLudoItem('boards', board)
  app.filters().set({ ...app.filters().filters, maxKm })
  // Unmuting everybody first leaves exactly the people in `muted` at the end.
  for (const id of app.blocks().muted) app.blocks().unmute(id)
  for (const id of muted) app.blocks().mute(id)
}

test('a guest who becomes a member keeps their settings, and nothing is sent again', async () => {
  const phone = await openApp()
  await phone.runOnPhone(phone.app.signInGuest)
  await phone.runOnPhone(phone.app.resyncSession)
  phone.runOnPhone(() => applyChoices(phone, SINCE))
  await phone.settle()
  const { userId } = phone.app.useSessionStore.getState()
  // The session keeps the user's id as a string and the server as a number, hence the conversion.
  const member = server.standIn.world.findUser(({ id }) => String(id) === userId)!
  const before = structuredClone(member.me)
  server.standIn.calls.length = 0
  // The email is added to a copy only. `member` can thus have it at the end only if the server has
  // turned the guest's own account into the member's.
  await phone.enter({ ...member, email: 'new@example.com' })
  await phone.settle()
  expect(phone.shown()).toEqual(SINCE)
  expect(writesBy(member)).toEqual([])
  expect(member).toMatchObject({ email: 'new@example.com', me: before })
  phone.kill()
})

test('a guest who gets another account from the server keeps their settings, blocks and mutes', async () => {
  const phone = await openApp()
  await phone.runOnPhone(phone.app.signInGuest)
  await phone.runOnPhone(phone.app.resyncSession)
  phone.runOnPhone(() => applyChoices(phone, { ...ONCE, showsCity: false }))
  phone.runOnPhone(() => phone.app.blocks().block(78))
  await phone.settle()
  const guest = phone.app.useSessionStore.getState().userId
  // While this is set, the server answers the sign-in with another account. The comparison of the
  // two ids below proves that this happened, as the test would otherwise repeat the previous one.
  server.standIn.world.isOdd = true
  await phone.enter({ email: 'another@example.com' } as User)
  server.standIn.world.isOdd = false
  await phone.settle()
  const { userId } = phone.app.useSessionStore.getState()
  expect(userId).not.toBe(guest)
  // Game items stay with the account that owns them.
  const { bio, interests, showAge, promos, enterSends, maxKm, muted } = ONCE
  expect(phone.shown()).toMatchObject({ bio, interests, showAge, promos, enterSends, maxKm, muted })
  expect(phone.app.blocks().ids).toEqual([78])
  expect(blocksOf(server.standIn.world, server.standIn.world.users.get(Number(userId))!)).toEqual({
    block: new Set([78]),
    mute: new Set(muted),
  })
  expect(server.standIn.world.users.get(Number(userId))!.me).toMatchObject({
    bio,
    interests,
    settings: { privacy: { ageHidden: !showAge }, notify: { promos }, chat: { enterSends }, discovery: { radiusKm: maxKm } },
  })
  phone.kill()
})

test('fields that are missing in a response stay unchanged, and aren’t sent again', async () => {
  const sara = addUser(ONCE)
  // Gives the profile a seal that would disappear if missing flags were taken for flags that are
  // off.
  Object.assign(sara.me.flags as object, { good: true })
  const phone = await enterOnNewPhone(sara, ONCE)
  await phone.settle()
  server.standIn.trouble({ on: 'GET /me', status: 200, body: { user: { id: sara.id, bio: ONCE.bio } } })
  // This answer has no list of muted people, and the one above has little more than the bio. It is
  // given up to nine times, as the blocks may be read repeatedly, and endTroubles() removes what
  // remains of it for the next test.
  server.standIn.trouble({ on: 'GET /me/blocks', status: 200, body: { people: [], blocked: [] }, times: 9 })
  server.standIn.calls.length = 0
  await phone.runOnPhone(phone.app.refreshMe)
  await phone.settle()
  expect(phone.shown()).toEqual(ONCE)
  expect(phone.app.profile().seal).toBe('good')
  expect(writesBy(sara)).toEqual([])
  server.standIn.endTroubles()
  phone.kill()
})

test('changes on one phone show on the other, and neither undoes the other’s', async () => {
  const sara = addUser(ONCE)
  // The storage of the first phone, which still holds ONCE while the second phone changes the
  // account to SINCE.
  const kept = (await enterOnNewPhone(sara, ONCE)).kill()
  const two = await enterOnNewPhone(sara, ONCE)
  two.runOnPhone(() => applyChoices(two, SINCE))
  await two.settle()
  two.kill()

  const phone = await openApp(kept)
  await expect.poll(phone.shown).toEqual(SINCE)
  // The other phone adds an interest while this app stays open.
  advanceClock(10 * MINUTE)
  // This phone doesn't know of 'travel' when it adds 'music'. If it sent its own list as the whole
  // truth, 'travel' would be lost. The server has film, art, coffee and travel, the phone has
  // film, art, coffee and music, and the result must hold all five.
  sara.me.interests = [...SINCE.interests, 'travel']
  phone.runOnPhone(() => phone.app.profile().toggleInterest('music'))
  await phone.settle()
  expect(sara.me.interests).toEqual([...SINCE.interests, 'music', 'travel'])
})

test('a hidden city stays on the phone, so that it can be shown again, even after a restart', async () => {
  const sara = addUser(ONCE)
  const before = await enterOnNewPhone(sara, ONCE)
  // Taken while the city is still shown. The server then keeps nothing but the mode 'off', so
  // after the restart the rest of this place can come only from the phone's storage.
  const { place, setPlace } = before.app.profile()
  before.runOnPhone(() => setPlace({ ...place, mode: 'off' }))
  await before.settle()
  expect(sara.me.place).toEqual({ mode: 'off' })

  server.standIn.calls.length = 0
  const phone = await openApp(before.kill())
  await phone.runOnPhone(phone.app.refreshMe)
  await phone.settle()
  expect(phone.app.profile().place).toEqual({ ...place, mode: 'off' })
  expect(writesBy(sara)).toEqual([])
})
