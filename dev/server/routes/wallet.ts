import { BIRTHDAY_GRANT } from '#/core/rules/birthday'
import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import type { Reward } from '#/rewards/reward'
import { Failure, invalidField, pageOf, type Route, route } from '../route'
import type { User, World } from '../world'
import { addTally } from './badges'
import { holdingsOf } from './session'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

const PURSES = { coins: 'coins', diamonds: 'diamonds' } as const
type Purse = keyof typeof PURSES

interface Movement {
  id: number
  at: number
  kind: string
  purse: Purse
  amount: number
}

/** A history of transactions, whose sum is the current balance. */
interface Book {
  known: Record<Purse, number>
  /** Newest first. */
  movements: Movement[]
  gemsSpent: number
}

/** The kind of transaction, by the beginning of the request's path. */
const KINDS: [path: string, kind: string][] = [
  ['/me/missions/chest', 'mission_chest'],
  ['/me/missions', 'mission'],
  ['/me/wallet', 'exchange'],
  ['/wheel', 'wheel'],
  ['/games/cosmetics', 'purchase'],
  ['/games/sets', 'purchase'],
  ['/games/challenges', 'challenge'],
  ['/games', 'game'],
  ['/style', 'purchase'],
  ['/around', 'purchase'],
  ['/me/handle', 'purchase'],
  ['/cups', 'cup_entry'],
  ['/users/:id/gift', 'gift'],
  ['/me/birthday', 'gift'],
  ['/me/referral', 'referral'],
  ['/me', 'profile_step'],
]

const booksIn = (world: World) => world.dataOf('books', () => new Map<number, Book>())

function bookOf(world: World, user: User): Book {
  const all = booksIn(world)
  const book = all.get(user.id) ?? { known: { coins: 0, diamonds: 0 }, movements: [], gemsSpent: 0 }
  if (!all.has(user.id)) {
    all.set(user.id, book)
    recordChanges(world, user, 'welcome')
  }
  return book
}

function noteMovement(world: World, book: Book, kind: string, purse: Purse, amount: number): void {
  if (!amount) return
  book.known[purse] += amount
  book.movements.unshift({ id: world.nextId(), at: Date.now(), kind, purse, amount })
  if (purse === 'diamonds' && amount < 0) book.gemsSpent -= amount
}

/** Records the changes of the balances since the last call. */
function recordChanges(world: World, user: User, kind: string): void {
  const book = bookOf(world, user)
  const holdings = holdingsOf(user)
  for (const purse of Object.values(PURSES)) noteMovement(world, book, kind, purse, holdings[purse] - book.known[purse])
}

/** Starts a user's boost, or extends the running one. */
function extendBoost({ me }: User, minutes: number): void {
  const now = Date.now()
  const until = Number(me.boost_until ?? 0)
  if (until <= now) me.boost_from = now
  me.boost_until = Math.max(now, until) + minutes * MINUTE
}

/** Pays a reward. It is recorded under this kind, whichever request is running. */
export function payRewards(world: World, user: User, kind: string, rewards: readonly Reward[]): void {
  // Residents have no history, and initial balances are part of the welcome bonus.
  const book = booksIn(world).get(user.id)
  const holdings = holdingsOf(user)
  const addToPurse = (purse: Purse, amount: number) => {
    holdings[purse] += amount
    if (book) noteMovement(world, book, kind, purse, amount)
  }
  for (const { kind: what, amount = 0 } of rewards) {
    if (what === 'coin') addToPurse('coins', amount)
    if (what === 'gem') addToPurse('diamonds', amount)
    if (what === 'xp') user.me.xp = Number(user.me.xp ?? 0) + amount
    if (what === 'goldDays' && amount) holdings.gold_until = Math.max(Date.now(), holdings.gold_until ?? 0) + amount * DAY
    if (what === 'boost' && amount) extendBoost(user, amount)
  }
}

/** Wraps the routes so that each request's changes to the balances are recorded. */
export const keepingBooks = (routes: Route[]): Route[] =>
  routes.map((original) => {
    const [, kind = 'other'] = KINDS.find(([path]) => original.pattern.startsWith(path)) ?? []
    return {
      ...original,
      async run(call) {
        const user = call.world.userOf(call.token)
        if (!user) return original.run(call)
        // Matches pay between requests.
        recordChanges(call.world, user, 'game')
        const reply = await original.run(call)
        recordChanges(call.world, user, kind)
        return reply
      },
    }
  })

addTally(({ world }, { id }) => ({ 'gems.spent': booksIn(world).get(id)?.gemsSpent ?? 0 }))

const balances = (user: User) => {
  const { coins, diamonds, gold_until } = holdingsOf(user)
  return { coins, diamonds, gold_until }
}

export const wallet = [
  route('GET /me/wallet', ({ user }) => balances(user)),
  route('GET /me/wallet/history?currency&cursor', (call) => {
    const { world, user, query } = call
    const rows = bookOf(world, user).movements.filter(({ purse }) => purse === query.get('currency'))
    return pageOf(
      rows.map(({ id, at, kind, amount }) => ({ id, at, kind, amount })),
      call,
    )
  }),
  route('POST /me/wallet/exchange', { gems: 'number' }, ({ user, body: { gems } }) => {
    const holdings = holdingsOf(user)
    if (!Number.isInteger(gems) || gems < 1) throw invalidField('gems', 'invalid')
    if (holdings.diamonds < gems) throw new Failure(409, 'insufficient_gems')
    holdings.diamonds -= gems
    holdings.coins += gems * GEM_TO_COIN
    return balances(user)
  }),
  /** Once for each birthday, up to two days before or after it: Persians celebrate the day of their own calendar. */
  route('POST /me/birthday', ({ world, user }) => {
    const today = new Date().setHours(0, 0, 0, 0)
    const thisYear = new Date(today).getFullYear()
    const [, month = 0, day] = String(user.me.birth_date ?? '')
      .split('-')
      .map(Number)
    const daysFrom = (year: number) => Math.round(Math.abs(new Date(year, month - 1, day).getTime() - today) / DAY)
    const year = [thisYear - 1, thisYear, thisYear + 1].find((each) => daysFrom(each) <= 2)
    if (!month || !year) throw new Failure(409, 'not_today')
    const taken = world.dataOf('birthdays', () => new Map<number, number>())
    if (taken.get(user.id) === year) throw new Failure(409, 'taken')
    taken.set(user.id, year)
    holdingsOf(user).coins += BIRTHDAY_GRANT.coins
    holdingsOf(user).diamonds += BIRTHDAY_GRANT.gems
    return balances(user)
  }),
]
