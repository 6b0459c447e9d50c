import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { enterCup } from '#/competitions/competitionApi'
import { useCupStore } from '#/competitions/cups/cupStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { useBlocksStore } from '#/people/blocksStore'
import { useFollowStore } from '#/people/followStore'
import { useLikesStore } from '#/people/likesStore'
import { recordPass, usePassesStore } from '#/people/passesStore'
import { usePostActions } from '#/posts/postActions'
import { sendGift } from '#/rewards/gifts/giftCalls'
import { redeemCode } from '#/rewards/invites/referralStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { spinWheel } from '#/rewards/wheel/wheelSpins'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { useStyleStore } from '#/ui/identity/styleStore'
import { matchPath } from '../../../dev/server/route'
import { openCup } from '../../../dev/server/routes/competitions'
import { publishPost } from '../../../dev/server/routes/posts'
import { holdingsOf } from '../../../dev/server/routes/session'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import { apiRequest } from './apiClient'
import { sendDeeds } from './deeds'
import { setPassword } from './securityApi'
import { buyHandle, changeUsername } from './usernameApi'

const server = standInForTests()
let other: User
let post: number
let cup: string

interface Deed {
  /** The call that meets the trouble. */
  on: string
  /** A second tap means the same. */
  tap: () => unknown
  /** What the person has of it, besides their purse. */
  shows?: () => unknown
  /** It holds here whatever the server says. */
  stands?: true
}

const coins = () => useWalletStore.getState()
const actions = () => usePostActions.getState()

/** Everything that spends, sends or answers. A new deed is a line here, and meets each trouble below. */
const deeds: Record<string, Deed> = {
  'a like': { on: 'POST /users/:id/like', tap: () => useLikesStore.getState().like(other.id), shows: () => useLikesStore.getState().ids },
  'a pass': {
    on: 'POST /users/:id/pass',
    tap: () => recordPass({ id: other.id, name: { fa: 'رضا', en: 'Reza' }, age: 30, fallback: '', at: 1 }),
    shows: () => usePassesStore.getState().people.length,
    stands: true,
  },
  'a follow': {
    on: 'POST /users/:id/follow',
    tap: () => useFollowStore.getState().follow(other.id),
    shows: () => useFollowStore.getState().following,
  },
  'a block': {
    on: 'POST /blocks',
    tap: () => useBlocksStore.getState().block(other.id),
    shows: () => useBlocksStore.getState().ids,
    stands: true,
  },
  'a report': {
    on: 'POST /reports',
    tap: () => useReportQueue.getState().queue.length || useReportQueue.getState().add({ key: 'u7', reasons: ['scam'], note: '' }),
    shows: () => useReportQueue.getState().queue.length,
    stands: true,
  },
  'a post’s like': { on: 'POST /posts/:id/like', tap: () => actions().like(post, false), shows: () => actions().liked[post] ?? false },
  'a hidden post': { on: 'POST /posts/:id/hide', tap: () => actions().hide(post), shows: () => actions().hidden.has(post), stands: true },
  'a pack of cards': { on: 'POST /around/extra', tap: () => coins().extra || coins().buyPack(), shows: () => coins().extra },
  'ludo dice': { on: 'POST /games/cosmetics', tap: () => coins().buyDice('ruby', 60), shows: () => coins().dice },
  'a rented style': {
    on: 'POST /style/:id/rent',
    tap: () => useStyleStore.getState().worn.aura || useStyleStore.getState().rent('aura.glow', ''),
    shows: () => useStyleStore.getState().worn,
  },
  'a cup': {
    on: 'POST /cups/:id/enter',
    tap: () => useCupStore.getState().entries[cup] || enterCup(cup),
    shows: () => useCupStore.getState().entries[cup]?.state,
  },
  'a gift': { on: 'POST /users/:id/gift', tap: () => sendGift(other.id, 'rose') },
  'a spin': { on: 'POST /wheel/spin', tap: () => spinWheel(1) },
  'a special name': { on: 'POST /me/handle', tap: () => buyHandle('nova') },
  'a username': { on: 'PATCH /me/username', tap: () => changeUsername('parvaneh') },
  'a password': { on: 'POST /me/password', tap: () => setPassword('long enough') },
  'a conversation': { on: 'POST /conversations/with/:id', tap: () => openThreadWith(other.id) },
  'an invitation': { on: 'POST /me/referral/redeem', tap: () => redeemCode('parisa', 'manual').catch(() => null) },
}
const all = Object.entries(deeds)

const purse = () => ({ coins: coins().coins, diamonds: coins().diamonds })
const shown = (deed: Deed) => ({ ...purse(), shows: deed.shows?.() })
/** As many deeds as the server was asked for. */
const asked = ({ on }: Deed) => {
  const [verb, place] = on.split(' ') as [string, string]
  const calls = server.standIn.calls.filter(({ method, path }) => method === verb && matchPath(place, path))
  return new Set(calls.map(({ headers }) => headers['idempotency-key'])).size
}

async function enter(): Promise<User> {
  const { world } = server.standIn
  // Whoever was here before has taken the names.
  for (const user of world.users.values()) if (['nova', 'parvaneh'].includes(user.username)) user.username = `user${user.id}`
  server.standIn.calls.length = 0
  const user = await server.signIn({ me: { coins: 5000, diamonds: 5000 } })
  await syncWallet()
  return user
}

beforeEach(async () => {
  const { world } = server.standIn
  other = world.addUser({ name: 'Reza' })
  if (!world.findUser(({ username }) => username === 'parisa')) world.addUser({ username: 'parisa' })
  post = publishPost(world, other, { media: [], caption: '' }).id
  cup = openCup(world).id
})
afterEach(() => void vi.useRealTimers())

/** What there is without any trouble. */
async function without(deed: Deed): Promise<unknown> {
  await enter()
  await deed.tap()
  await sendDeeds()
  return deed.shows?.()
}
/** Done once, and the purse holds what the server says. */
const isGood = (deed: Deed, user: User, good: unknown) => () => {
  const { coins, diamonds } = holdingsOf(user)
  expect(shown(deed)).toEqual({ coins, diamonds, shows: good })
  expect(asked(deed)).toBe(1)
}
const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 10_000, interval: 30 })

describe.each(all)('%s', (_, deed) => {
  test('whose reply is lost is done once, and the purse is right', async () => {
    const good = await without(deed)
    const user = await enter()
    server.standIn.trouble({ on: deed.on, drop: 'after' })
    await deed.tap()
    await soon(isGood(deed, user, good))
  })

  test('that is refused after a while leaves everything as it was', async () => {
    await enter()
    const before = shown(deed)
    const letGo = server.standIn.hold(deed.on, { status: 409, body: { error: 'closed' } })
    const tap = deed.tap()
    await letGo.reached
    letGo()
    await tap
    await soon(() => expect(deed.stands ? purse() : shown(deed)).toEqual(deed.stands ? { coins: 5000, diamonds: 5000 } : before))
  })

  test('that nobody answers is given up, and done once when it is tapped again', async () => {
    const good = await without(deed)
    const user = await enter()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    for (let k = 0; k < 3; k++) server.standIn.hold(deed.on)
    let over = false
    const tap = Promise.resolve(deed.tap()).then(() => {
      over = true
    })
    for (let second = 0; second < 45 && !over; second++) {
      vi.advanceTimersByTime(1000)
      await new Promise(setImmediate)
    }
    vi.useRealTimers()
    server.standIn.calm()
    await tap
    await deed.tap()
    await sendDeeds()
    await syncWallet()
    await soon(isGood(deed, user, good))
  })

  test('that is answered with nothing breaks nothing', async () => {
    await enter()
    server.standIn.trouble({ on: deed.on, status: 200, body: null })
    await deed.tap()
    await sendDeeds()
    expect(JSON.stringify(shown(deed))).not.toContain('null')
  })

  test('whose answer comes when another person is here is none of theirs', async () => {
    await enter()
    const letGo = server.standIn.hold(deed.on)
    const tap = deed.tap()
    await letGo.reached
    await enter()
    const begun = shown(deed)
    server.standIn.calls.length = 0
    letGo()
    await tap
    await apiRequest('/me')
    await sendDeeds()
    expect(shown(deed)).toEqual(begun)
    expect(server.standIn.calls.map(({ method, path }) => `${method} ${path}`)).toEqual(['GET /me'])
  })
})
