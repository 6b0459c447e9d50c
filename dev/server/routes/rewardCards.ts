import { Failure, route } from '../route'
import type { User, World } from '../world'
import { holdingsOf } from './session'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

interface Prize {
  kind: 'code' | 'coin' | 'gem' | 'goldDays'
  amount: number
  note?: { fa: string; en: string }
  /** In toman, by the plan of the subscription. */
  off?: Record<string, number>
}

interface Card {
  id: number
  state: 'new' | 'running' | 'landed' | 'used' | 'expired'
  seen: boolean
  expires_at: number
  ends_at: number | null
  segment: 'ending' | 'active' | 'new' | 'manual'
  minutes: number
  code: string | null
  prize: Prize
}

function cardsOf(world: World, { id }: User): Card[] {
  const all = world.bag('rewardCards', () => new Map<number, Card[]>())
  const cards = all.get(id) ?? []
  all.set(id, cards)
  const now = Date.now()
  for (const card of cards)
    if ((card.state === 'new' && card.expires_at <= now) || (card.state === 'running' && (card.ends_at ?? 0) <= now)) card.state = 'expired'
  return cards
}

/** Gives somebody a card to scratch. */
export function issueCard(world: World, user: User, segment: Card['segment'], prize: Prize, days = 3): void {
  const id = world.nextId()
  const open = { state: 'new', seen: false, ends_at: null, code: null } as const
  cardsOf(world, user).unshift({ id, ...open, expires_at: Date.now() + days * DAY, segment, minutes: 30, prize })
}

export const rewardCards = [
  route('GET /me/rewards', ({ world, user }) => ({ data: cardsOf(world, user) })),
  route('POST /me/rewards/:id/seen', ({ world, user, params }) => {
    const card = cardsOf(world, user).find(({ id }) => id === Number(params.id))
    if (card) card.seen = true
  }),
  route('POST /me/rewards/:id/scratch', ({ world, user, params }) => {
    const card = cardsOf(world, user).find(({ id }) => id === Number(params.id))
    if (!card) throw new Failure(404, 'card_not_found')
    if (card.state === 'expired') throw new Failure(409, 'card_expired')
    const holdings = holdingsOf(user)
    const { kind, amount } = card.prize
    if (card.state === 'new') {
      card.seen = true
      card.state = kind === 'code' ? 'running' : 'landed'
      if (kind === 'coin') holdings.coins += amount
      if (kind === 'gem') holdings.diamonds += amount
      if (kind === 'goldDays') holdings.gold_until = Math.max(Date.now(), holdings.gold_until ?? 0) + amount * DAY
      if (kind === 'code')
        Object.assign(card, { code: `KV-${card.id.toString(36).toUpperCase()}`, ends_at: Date.now() + card.minutes * MINUTE })
    }
    const { coins, diamonds, gold_until } = holdings
    return { data: card, wallet: { coins, diamonds, gold_until } }
  }),
]
