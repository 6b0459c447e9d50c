import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { buyHandle, changeUsername } from '#/account/usernameApi'
import { ackSettlement, enterCup } from '#/competitions/competitionApi'
import { useCupStore } from '#/competitions/cups/cupStore'
import { syncCompetitions } from '#/competitions/syncCompetitions'
import { useAccountStore } from '#/core/access/accountStore'
import { apiRequest } from '#/core/net/request/apiClient'
import { queuedKinds, sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { createAroundDeck } from '#/discovery/deck/aroundDeck'
import { sendMoveLater } from '#/games/chess/online/chessApi'
import { useFootballStore } from '#/games/football/footballStore'
import { chooseSetting } from '#/games/football/lobby/settings'
import { buyLudoItem } from '#/games/ludo/stall/ludoStall'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { useReactionsStore } from '#/games/platform/reactions/gameReactions'
import { declineGameInvite } from '#/games/platform/rooms/inviteCalls'
import { leaveRoom } from '#/games/platform/rooms/roomCalls'
import { useNextGamesStore } from '#/games/tab/upcoming/nextGamesStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { useBlocksStore } from '#/people/blocksStore'
import { syncFollows, useFollowStore } from '#/people/followStore'
import { useLikesStore } from '#/people/likesStore'
import { recordPass, usePassesStore } from '#/people/passesStore'
import { useHiddenPosts } from '#/posts/hiddenPosts'
import { usePostActions } from '#/posts/postActions'
import { payPromotionWithCredit, usePromotionStore } from '#/posts/promotion/promotionStore'
import { setPassword } from '#/profile/settings/security/securityApi'
import { saveFeaturedBadges, useBadgeStore } from '#/rewards/badges/badgeStore'
import { markBadgesSeen, syncBadges } from '#/rewards/badges/badgeSync'
import { scratchRewardCard } from '#/rewards/cards/rewardCards'
import { noteWelcomeSeen } from '#/rewards/celebrations/winStore'
import { saveWishes, sendGift } from '#/rewards/gifts/giftCalls'
import { useGiftsStore } from '#/rewards/gifts/giftsStore'
import { redeemCode } from '#/rewards/invites/referralStore'
import { claimMission, openMissionChest, submitLater, syncMissions } from '#/rewards/missions/missionsApi'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { useStyleStore } from '#/rewards/style/styleStore'
import { exchangeGems } from '#/rewards/wallet/walletCalls'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { useChestStore } from '#/rewards/wheel/chests'
import { spinWheel, upgradeSpin } from '#/rewards/wheel/wheelSpins'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { sendAppeal } from '#/safety/standing/notices'
import { type Match, openMatch } from '../../dev/server/matches/matches'
import { openRoom } from '../../dev/server/matches/rooms'
import { matchPath } from '../../dev/server/route'
import { medalsOf } from '../../dev/server/routes/badges'
import { leagueOf, openCup } from '../../dev/server/routes/competitions'
import { createInvite } from '../../dev/server/routes/invites'
import { missionsOf } from '../../dev/server/routes/missions'
import { plannedGames } from '../../dev/server/routes/nextGames'
import { publishPost } from '../../dev/server/routes/posts'
import { issueRewardCard } from '../../dev/server/routes/rewardCards'
import { holdingsOf } from '../../dev/server/routes/session'
import { addSanction } from '../../dev/server/routes/standing'
import { wheelOf } from '../../dev/server/routes/wheel'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'

const server = standInForTests()
let other: User
let post: number
let cup: string
/** Created for each user: a scratch card and a post. */
let card: number
let ownPost: number
let table: number
let chess: Match
let invited: number
let restriction: number

interface Operation {
  /** The request that fails. */
  on: string
  /** A second tap means the same. */
  tap: () => unknown
  /** Returns the visible result, except for the balance. */
  shows?: () => unknown
  /** The result stays on this phone even if the server refuses it. */
  stands?: true
}

const coins = () => useWalletStore.getState()
const actions = () => usePostActions.getState()
const badges = () => useBadgeStore.getState()

/** Everything that spends, sends or answers. Add a row for each new operation; it is tested with each failure below. */
const deeds: Record<string, Operation> = {
  'a like': { on: 'POST /users/:id/like', tap: () => useLikesStore.getState().like(other.id), shows: () => useLikesStore.getState().ids },
  'a pass': {
    on: 'POST /users/:id/pass',
    tap: () => recordPass({ id: other.id, name: 'Reza', age: 30, fallback: '', at: 1 }),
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
  'a hidden post': {
    on: 'POST /posts/:id/hide',
    tap: () => useHiddenPosts.getState().hide(post),
    shows: () => useHiddenPosts.getState().ids.includes(post),
    stands: true,
  },
  'a pack of cards': { on: 'POST /around/extra', tap: () => coins().extra || coins().buyPack(), shows: () => coins().extra },
  'ludo dice': {
    on: 'POST /games/cosmetics',
    tap: () => coins().dice.includes('obsidian') || buyLudoItem('dice', { id: 'obsidian', price: 450, currency: 'coin' }),
    shows: () => coins().dice,
  },
  'a face': { on: 'POST /games/cosmetics', tap: () => coins().buyAvatar('av-27', 900, 'coin'), shows: () => coins().avatars },
  'a reaction': {
    on: 'POST /games/cosmetics',
    tap: () => useReactionsStore.getState().buy('cool'),
    shows: () => useReactionsStore.getState().owned,
  },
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
  'a swap': { on: 'POST /me/wallet/exchange', tap: () => exchangeGems(10) },
  'coins for a future game': {
    on: 'POST /games/next/:id/pledge',
    tap: () => useNextGamesStore.getState().pledge(plannedGames(server.standIn.world)[1]!.id, 50),
  },
  'hours of promotion': {
    on: 'POST /posts/:id/promotion/credit',
    tap: () => payPromotionWithCredit(ownPost, 'h6'),
    shows: () => usePromotionStore.getState().byPost[ownPost]?.creditHours ?? 30,
  },
  'a scratched card': { on: 'POST /me/rewards/:id/scratch', tap: () => scratchRewardCard(card) },
  'a mission’s reward': { on: 'POST /me/missions/:id/claim', tap: () => void claimMission('radar.open') },
  'an answer to a mission': {
    on: 'POST /me/missions/:id/submit',
    tap: () => useMissionsStore.getState().sent['bazaar.review'] || submitLater('bazaar.review', 'Sara'),
    shows: () => useMissionsStore.getState().sent['bazaar.review']?.status,
  },
  'the chest of the day': { on: 'POST /me/missions/chest', tap: () => openMissionChest() },
  'the chest of a spin': {
    on: 'POST /wheel/spins/:id/upgrade',
    tap: () => useChestStore.getState().last || upgradeSpin('won'),
    shows: () => useChestStore.getState().last?.id,
  },
  'a spin': { on: 'POST /wheel/spin', tap: () => spinWheel(1) },
  'a special name': { on: 'POST /me/handle', tap: () => buyHandle('nova', 200) },
  'a username': { on: 'PATCH /me/username', tap: () => changeUsername('parvaneh') },
  'a password': { on: 'POST /me/password', tap: () => setPassword('long enough') },
  'a conversation': { on: 'POST /conversations/with/:id', tap: () => openThreadWith(other.id) },
  'a table that was left': { on: 'POST /games/rooms/:id/leave', tap: () => leaveRoom(table) },
  'a chess move whose board was left': {
    on: 'POST /games/chess/matches/:id/play',
    tap: () => sendMoveLater({ id: chess.id, uci: 'e2e4', version: 0 }),
  },
  'a declined game invitation': { on: 'POST /games/invites/:id/decline', tap: () => declineGameInvite(invited) },
  'a pinned badge': {
    on: 'PUT /me/badges/featured',
    tap: () => badges().featured.length || saveFeaturedBadges(['face']),
    shows: () => badges().featured,
  },
  'a badge marked as seen': { on: 'POST /me/badges/seen', tap: () => markBadgesSeen(['face']) },
  'a league result marked as seen': { on: 'POST /leagues/settlements/:id/ack', tap: () => ackSettlement('srv:1') },
  'a welcome gift marked as seen': { on: 'POST /me/welcome/seen', tap: noteWelcomeSeen },
  'a formation': {
    on: 'PUT /games/football/loadout',
    tap: () => chooseSetting('formation', 'attack'),
    shows: () => useFootballStore.getState().formation,
    stands: true,
  },
  'a wish': {
    on: 'PUT /me/gifts/wishes',
    tap: () => useGiftsStore.getState().wishes.length || saveWishes(['rose']),
    shows: () => useGiftsStore.getState().wishes,
  },
  'an appeal': {
    on: 'POST /me/appeals',
    tap: () => sendAppeal(restriction, 'That was somebody else.'),
    shows: () => useAccountStore.getState().sanctions.some(({ appeal }) => appeal),
  },
  'an invite code': { on: 'POST /me/referral/redeem', tap: () => redeemCode('parisa', 'manual').catch(() => null) },
}
const all = Object.entries(deeds)

const purse = () => ({ coins: coins().coins, diamonds: coins().diamonds })
const shown = (operation: Operation) => ({ ...purse(), shows: operation.shows?.() })
/** Number of different operations that the server has received. */
const countOperations = ({ on }: Operation) => {
  const [verb, place] = on.split(' ') as [string, string]
  const calls = server.standIn.calls.filter(({ method, path }) => method === verb && matchPath(place, path))
  return new Set(calls.map(({ headers }) => headers['idempotency-key'])).size
}

async function signInUser(): Promise<User> {
  const { world } = server.standIn
  // Earlier users have taken these names.
  for (const user of world.users.values()) if (['nova', 'parvaneh'].includes(user.username)) user.username = `user${user.id}`
  server.standIn.calls.length = 0
  const user = await server.signIn({ me: { coins: 5000, diamonds: 5000, welcome_gift: { kind: 'coins', amount: 50 } } })
  card = issueRewardCard(world, user, { kind: 'coin', amount: 150 }).id
  ownPost = publishPost(world, user, { media: [], caption: '' }).id
  table = openRoom(server.standIn, user, 'chess', { isPrivate: true }).id
  do chess = openMatch(server.standIn, 'chess', [user, other])
  while (chess.seats[0]!.user !== user.id)
  invited = createInvite(server.standIn, other, user, 'chess').id
  const restricted = addSanction(server.standIn, user, { scope: 'post', reason: 'spam' }, 24)
  restriction = restricted.id
  useAccountStore.getState().hydrate({ sanctions: [{ ...restricted }] })
  medalsOf(world, user).earned.face = 1
  useBadgeStore.setState({ earned: { face: 1 } })
  const week = { id: 1, season: 'past', rank: 1, from: 'bronze', to: 'silver', gems: 0, gold_days: 0, at: 1, seen: false } as const
  leagueOf(world, user, 'quiz').settlements.push({ ...week })
  const missions = missionsOf(world, user)
  missions.today.splice(0, 9, 'radar.open')
  missions.deeds.set('radar.open', new Set(['1']))
  const won = { id: 'won', at: Date.now(), level: 0, socket: 1, kind: 'free', payout: { kind: 'coin', amount: 10 } } as const
  wheelOf(world, user).history.push({ ...won, coupon: null, opening: null })
  useChestStore.getState().clearLast()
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

/** The result without any failure. */
async function runUndisturbed(operation: Operation): Promise<unknown> {
  await signInUser()
  await operation.tap()
  await sendQueuedWrites()
  return operation.shows?.()
}
/** It was done once, and the balance equals the server's. */
const isGood = (operation: Operation, user: User, good: unknown) => () => {
  const { coins, diamonds } = holdingsOf(user)
  expect(shown(operation)).toEqual({ coins, diamonds, shows: good })
  expect(countOperations(operation)).toBe(1)
}
const waitFor = (check: () => unknown) => vi.waitFor(check, { interval: 30 })

describe.each(all)('%s', (_, operation) => {
  test('is done once after a lost response, and the balance is right', async () => {
    const good = await runUndisturbed(operation)
    const user = await signInUser()
    server.standIn.trouble({ on: operation.on, drop: 'after' })
    await operation.tap()
    await waitFor(isGood(operation, user, good))
  })

  test('is done once when tapped again, after a lost response and repetitions that hit a rate limit', async () => {
    const good = await runUndisturbed(operation)
    const user = await signInUser()
    server.standIn.trouble({ on: operation.on, drop: 'after' })
    for (let k = 0; k < 2; k++) server.standIn.trouble({ on: operation.on, status: 429, body: { error: 'too_many' } })
    for (let k = 0; k < 2; k++) await operation.tap()
    // Otherwise, the queue would wait for seconds.
    for (let k = 0; k < 3; k++) await sendQueuedWrites()
    await syncWallet()
    await waitFor(isGood(operation, user, good))
  })

  test('leaves everything unchanged if it is refused later', async () => {
    await signInUser()
    const before = shown(operation)
    const letGo = server.standIn.hold(operation.on, { status: 409, body: { error: 'closed' } })
    const tap = operation.tap()
    await letGo.reached
    letGo()
    await tap
    await waitFor(() =>
      expect(operation.stands ? purse() : shown(operation)).toEqual(operation.stands ? { coins: 5000, diamonds: 5000 } : before),
    )
  })

  test('times out without a response, and is done once when tapped again', async () => {
    const good = await runUndisturbed(operation)
    const user = await signInUser()
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    for (let k = 0; k < 3; k++) server.standIn.hold(operation.on)
    let over = false
    const tap = Promise.resolve(operation.tap()).then(() => {
      over = true
    })
    for (let second = 0; second < 45 && !over; second++) {
      vi.advanceTimersByTime(1000)
      await new Promise(setImmediate)
    }
    vi.useRealTimers()
    server.standIn.endTroubles()
    await tap
    await operation.tap()
    await sendQueuedWrites()
    await syncWallet()
    await waitFor(isGood(operation, user, good))
  })

  test('is done once if the response is empty', async () => {
    const good = await runUndisturbed(operation)
    const user = await signInUser()
    server.standIn.trouble({ on: operation.on, drop: 'body' })
    await operation.tap()
    await waitFor(isGood(operation, user, good))
  })

  test('an empty response breaks nothing', async () => {
    await signInUser()
    server.standIn.trouble({ on: operation.on, status: 200, body: null })
    await operation.tap()
    await sendQueuedWrites()
    expect(JSON.stringify(shown(operation))).not.toContain('null')
  })

  test('a response that arrives after a change of user doesn’t affect the new one', async () => {
    await signInUser()
    const letGo = server.standIn.hold(operation.on)
    const tap = operation.tap()
    await letGo.reached
    await signInUser()
    const begun = shown(operation)
    server.standIn.calls.length = 0
    letGo()
    await tap
    await apiRequest('/me')
    await sendQueuedWrites()
    expect(shown(operation)).toEqual(begun)
    expect(server.standIn.calls.map(({ method, path }) => `${method} ${path}`)).toEqual(['GET /me'])
  })
})

test.each(['a gift', 'a swap', 'coins for a future game'])('%s is charged again when the user repeats it on purpose', async (name) => {
  const { on, tap } = deeds[name]!
  const user = await signInUser()
  const measureCost = async () => {
    const before = holdingsOf(user)
    await tap()
    const now = holdingsOf(user)
    return [before.coins - now.coins, before.diamonds - now.diamonds]
  }
  server.standIn.trouble({ on, drop: 'after', times: 3 })
  const price = await measureCost()
  expect(await measureCost()).toEqual([0, 0])
  server.standIn.trouble({ on, drop: 'after', times: 3 })
  expect(await measureCost()).toEqual(price)
  expect(await measureCost()).toEqual(price)
  // As long as no response confirms it, it is still the same operation.
  server.standIn.trouble({ on, drop: 'body', times: 3 })
  expect(await measureCost()).toEqual(price)
  expect(await measureCost()).toEqual([0, 0])
})

/** Loads balances, belongings and choices again. */
async function readAgain(): Promise<void> {
  const deck = createAroundDeck(() => ({ scope: { mode: 'country' } }))
  deck.reload()
  const { sync } = useStyleStore.getState()
  await Promise.all([syncWallet, refreshGamesHub, sync, syncBadges, syncMissions, syncFollows, syncCompetitions].map((read) => read()))
  await vi.waitFor(() => expect(deck.store.getState()).toMatchObject({ ready: true, failed: false }))
}

/** Those of `readAgain`, except for the balances: see `balances.test.ts`. */
const READS = ['/games/me', '/style', '/me/badges', '/me/missions', '/users/:id/following', '/cups', '/around']

test.each(all.filter(([, { shows }]) => shows))('%s isn’t undone by the responses to earlier reads', async (_, operation) => {
  await signInUser()
  const heldReads = READS.map((path) => server.standIn.hold(`GET ${path}`))
  const reading = readAgain()
  await Promise.all(heldReads.map(({ reached }) => reached))
  await operation.tap()
  await sendQueuedWrites()
  const good = operation.shows?.()
  for (const letGo of heldReads) letGo()
  await reading
  expect(operation.shows?.()).toEqual(good)
})

const ERRORS = { 'the server fails': { status: 500 }, 'the response is lost': { drop: 'after' } } as const

describe.each(Object.entries(ERRORS))('while %s', (_, error) => {
  test.each(all)('%s that still waits isn’t undone by what is read', async (_, operation) => {
    const user = await signInUser()
    server.standIn.trouble({ on: operation.on, ...error, times: 99 })
    void operation.tap()
    if (!queuedKinds().length) return
    await sendQueuedWrites()
    const before = shown(operation)
    await readAgain()
    const now = shown(operation)
    expect(now.shows).toEqual(before.shows)
    const { coins, diamonds } = 'drop' in error ? holdingsOf(user) : before
    // If the server has already charged for it, the price is missing twice until there is a response.
    expect([now.coins <= coins, now.diamonds <= diamonds]).toEqual([true, true])
    server.standIn.endTroubles()
    await sendQueuedWrites()
    await waitFor(isGood(operation, user, before.shows))
  })
})
