import type { User, World } from '../world'

const BATCH = 10
const WINDOW_MINUTES = 30

interface Cards {
  used: number
  extra: number
  /** A window begins with its first card. */
  resetsAt: number
}

export const isGold = (user: User) => Number(user.me.gold_until ?? 0) > Date.now()

export function cardsOf(world: World, { id }: User): Cards {
  const all = world.dataOf('cards', () => new Map<number, Cards>())
  const cards = all.get(id)
  if (cards && cards.resetsAt > Date.now()) return cards
  const fresh = { used: 0, extra: 0, resetsAt: Date.now() + WINDOW_MINUTES * 60_000 }
  all.set(id, fresh)
  return fresh
}

/** Counts a decided card, or takes it back. */
export function spendCard(world: World, user: User, by: 1 | -1 = 1): void {
  const cards = cardsOf(world, user)
  cards.used = Math.max(0, cards.used + by)
}

export function quotaOf(world: World, user: User) {
  const { used, extra, resetsAt } = cardsOf(world, user)
  const cards = { limit: BATCH, used, extra, unlimited: isGold(user) }
  // Without a limit, some servers send no numbers.
  if (cards.unlimited && world.isOdd) return { ...cards, remaining: null, resets_at: null }
  return { ...cards, remaining: Math.max(0, BATCH + extra - used), resets_at: resetsAt, window_minutes: WINDOW_MINUTES }
}
