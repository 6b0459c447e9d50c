import { giftById, meltValue } from '#/rewards/gifts/gifts'
import { Failure, type Here, invalidField, pageOf, route } from '../route'
import { areApart } from '../town/bonds'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { addTally } from './badges'
import { mayReach } from './chats'
import { actorOf, notifyUser } from './notifications'
import { personOf } from './people'
import { holdingsOf } from './session'
import { payRewards } from './wallet'

export interface Given {
  id: number
  ref: string
  /** Null: from a chest. */
  from: number | null
  to: number
  at: number
  occasion: string | null
  cut: number
  seen: boolean
}

/** All gifts of the town, the oldest first. */
const givenIn = (world: World): Given[] => world.dataOf('gifts', () => [] as Given[])

export function wishesOf(world: World, { id }: User): string[] {
  const all = world.dataOf('wishes', () => new Map<number, string[]>())
  if (!all.has(id)) all.set(id, [])
  return all.get(id)!
}

const fromOf = (world: World, id: number | null) => {
  const user = world.users.get(id ?? 0)
  return user && { id: user.id, name: user.name || `@${user.username}`, avatar: user.me.avatar ?? null }
}

/** Gives a user a gift and notifies them. Returns whether it was on their wish list. */
export function giveGift(
  here: Here,
  from: User | null,
  to: User,
  ref: string,
  occasion: string | null = null,
  at = Date.now(),
  seen = false,
): boolean {
  const { world } = here
  const cut = meltValue(giftById(ref)!)
  givenIn(world).push({ id: world.nextId(), ref, from: from?.id ?? null, to: to.id, at, occasion, cut, seen })
  payRewards(world, to, 'gift', [{ kind: 'coin', amount: cut }])
  const wishes = wishesOf(world, to)
  const wish = wishes.includes(ref)
  if (wish) wishes.splice(wishes.indexOf(ref), 1)
  if (from) notifyUser(here, to, 'gift.received', { actor: actorOf(from), giftId: ref }, at, seen)
  return wish
}

addTally(({ world }, { id }) => {
  const all = givenIn(world)
  const sent = all.filter(({ from }) => from === id)
  const got = all.filter(({ to }) => to === id)
  return {
    'gift.sent': sent.length,
    'gift.people': new Set(sent.map(({ to }) => to)).size,
    'gift.tier5': sent.filter(({ ref }) => giftById(ref)?.tier === 5).length,
    'gift.got': got.filter(({ from }) => from !== null).length,
    'gift.kinds': new Set(got.map(({ ref }) => ref)).size,
  }
})

const receivedBy = (world: World, user: User) =>
  givenIn(world)
    .filter(({ to }) => to === user.id)
    .reverse()
const rowOf = (world: World, { id, ref, from, at, occasion }: Given) => ({
  id,
  kind: 'gift',
  ref,
  at,
  meta: { occasion },
  source: { kind: from === null ? 'chest' : 'user' },
  ...(from !== null && { from: fromOf(world, from) }),
})

export const gifts = [
  route('GET /me/inventory?kind&limit&cursor', (call) => {
    const { world, user } = call
    const all = receivedBy(world, user)
    const { data, meta } = pageOf(all, call, 50)
    return { data: data.map((gift) => rowOf(world, gift)), meta: { ...meta, total: all.length } }
  }),
  route('GET /me/inventory/unseen', ({ world, user }) => ({
    data: receivedBy(world, user)
      .filter(({ seen }) => !seen)
      .map((gift) => ({ ...rowOf(world, gift), cut: gift.cut })),
  })),
  route('POST /me/inventory/seen', { ids: 'number[]' }, ({ world, user, body }) => {
    for (const gift of givenIn(world)) if (gift.to === user.id && body.ids.includes(gift.id)) gift.seen = true
  }),
  route('GET /me/gifts/sent?limit&cursor', (call) => {
    const { world, user } = call
    const all = givenIn(world)
      .filter(({ from }) => from === user.id)
      .reverse()
    const { data, meta } = pageOf(all, call, 50)
    const rows = data.map(({ id, ref, to, at, occasion }) => ({ id, ref, at, to: fromOf(world, to), meta: { occasion } }))
    return { data: rows, meta: { ...meta, total: all.length } }
  }),
  route('GET /me/gifts/wishes', ({ world, user }) => ({ wishes: wishesOf(world, user) })),
  route('PUT /me/gifts/wishes', { refs: 'text[]' }, ({ world, user, body: { refs } }) => {
    if (refs.length > 3 || refs.some((ref) => !giftById(ref))) throw invalidField('refs', 'invalid')
    const wishes = wishesOf(world, user)
    wishes.splice(0, wishes.length, ...refs)
    return { wishes }
  }),
  route('GET /users/:id/gifts', (call) => {
    const other = personOf(call, call.params.id)
    const all = receivedBy(call.world, other)
    const counts = new Map<string, number>()
    for (const { ref } of all) counts.set(ref, (counts.get(ref) ?? 0) + 1)
    return { shelf: [...counts].map(([ref, n]) => ({ ref, n })), wishes: wishesOf(call.world, other), total: all.length }
  }),
  route('POST /users/:id/gift', { gift: 'text', 'occasion?': 'text' }, (call) => {
    const { world, user, body } = call
    const other = personOf(call, call.params.id)
    const gift = giftById(body.gift)
    if (!gift) throw invalidField('gift', 'unknown')
    if (other === user) throw new Failure(422, 'gift_self')
    if (areApart(world, user, other)) throw new Failure(403, 'gift_blocked')
    if (!mayReach(world, user, other)) throw new Failure(403, 'message_from')
    const purse = gift.currency === 'coin' ? 'coins' : 'diamonds'
    const holdings = holdingsOf(user)
    if (holdings[purse] < gift.price) throw new Failure(409, purse === 'coins' ? 'insufficient_balance' : 'insufficient_gems')
    holdings[purse] -= gift.price
    const wish = giveGift(call, user, other, gift.id, body.occasion)
    scheduleEvent(world, 'gifts.thanks', 12, { from: user.id, to: other.id, ref: gift.id })
    return { coins: holdings.coins, gems: holdings.diamonds, wish }
  }),
]
