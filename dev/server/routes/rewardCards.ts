import { Failure, route } from '../route'
import type { User, World } from '../world'
import { holdingsOf } from './session'
import { payRewards } from './wallet'

const DAY = 86_400_000

interface Prize {
  kind: 'code' | 'coin' | 'gem' | 'goldDays'
  amount?: number
  /** Discount in toman, by plan. */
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
  const all = world.dataOf('rewardCards', () => new Map<number, Card[]>())
  if (!all.has(id)) all.set(id, [])
  return all.get(id)!
}

/** Gives a user a prize card. `change` overrides its default fields. */
export function issueRewardCard(world: World, user: User, prize: Prize, change: Partial<Card> = {}): Card {
  const card: Card = {
    id: world.nextId(),
    state: 'new',
    seen: false,
    segment: 'manual',
    minutes: 30,
    code: null,
    prize,
    expires_at: Date.now() + 7 * DAY,
    ends_at: null,
    ...change,
  }
  cardsOf(world, user).unshift(card)
  return card
}

/** The user's cards in their current state. */
function currentCards(world: World, user: User): Card[] {
  const cards = cardsOf(world, user)
  for (const card of cards) {
    const end = card.state === 'running' ? card.ends_at : card.state === 'new' ? card.expires_at : null
    if (end !== null && end <= Date.now()) card.state = 'expired'
  }
  return cards
}

function cardIn(world: World, user: User, id: string | undefined): Card {
  const card = currentCards(world, user).find((entry) => entry.id === Number(id))
  if (!card) throw new Failure(404, 'card_not_found')
  return card
}

function openCard(world: World, card: Card, user: User): void {
  const { kind, amount } = card.prize
  card.state = kind === 'code' ? 'running' : 'landed'
  if (kind === 'code') {
    card.code = `KIV-${String(10_000 + ((card.id * 7919) % 90_000))}`
    card.ends_at = Date.now() + card.minutes * 60_000
  } else payRewards(world, user, 'admin_grant', [{ kind, amount }])
}

const cardReply = (world: World, card: Card) => ({ ...card, id: world.chooseForm(card.id, String(card.id)) })

export const rewardCards = [
  route('GET /me/rewards', ({ world, user }) => ({ data: currentCards(world, user).map((card) => cardReply(world, card)) })),
  route('POST /me/rewards/:id/seen', ({ world, user, params }) => {
    cardIn(world, user, params.id).seen = true
    return {}
  }),
  route('POST /me/rewards/:id/scratch', ({ world, user, params }) => {
    const card = cardIn(world, user, params.id)
    if (card.state === 'expired') throw new Failure(409, 'card_expired')
    if (card.state === 'new') openCard(world, card, user)
    const { coins, diamonds, gold_until } = holdingsOf(user)
    return { data: cardReply(world, card), wallet: { coins, diamonds, gold_until } }
  }),
]
