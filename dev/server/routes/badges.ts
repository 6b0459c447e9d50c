import { BADGES, badgeById } from '#/rewards/badges/badges'
import { type Here, invalidField, route } from '../route'
import { addToCard } from '../town/card'
import type { User, World } from '../world'

interface Medals {
  counts: Record<string, number>
  earned: Record<string, number>
  featured: string[]
  unseen: string[]
}

export function medalsOf(world: World, { id }: User): Medals {
  const all = world.dataOf('medals', () => new Map<number, Medals>())
  if (!all.has(id)) all.set(id, { counts: {}, earned: {}, featured: [], unseen: [] })
  return all.get(id)!
}

addToCard((world, user) => ({ badges: medalsOf(world, user).featured }))

/** A count that reaches a badge's target earns the badge. */
export function setCount(world: World, user: User, metric: string, value: number): void {
  const medals = medalsOf(world, user)
  medals.counts[metric] = value
  for (const { id, metric: of, target } of BADGES)
    if (of === metric && value >= target && !medals.earned[id]) {
      medals.earned[id] = Date.now()
      medals.unseen.push(id)
    }
}
export const addCount = (world: World, user: User, metric: string, by = 1): void =>
  setCount(world, user, metric, (medalsOf(world, user).counts[metric] ?? 0) + by)

type Tally = (here: Here, user: User) => Record<string, number>
const tallies = new Set<Tally>()
/** Adds counts of another feature: `addTally((here, user) => ({ 'gift.sent': … }))`, beside its routes. */
export const addTally = (count: Tally): void => void tallies.add(count)

/** A user's current badges. Counts never decrease, whether they were counted on the phone or here. */
export function talliedMedals(here: Here, user: User): Medals {
  const { world } = here
  const medals = medalsOf(world, user)
  for (const count of tallies)
    for (const [metric, value] of Object.entries(count(here, user)))
      if (value > (medals.counts[metric] ?? 0)) setCount(world, user, metric, value)
  return medals
}

export const badges = [
  route('GET /me/badges', (call) => ({ data: talliedMedals(call, call.user) })),
  route('PUT /me/badges/featured', { ids: 'text[]' }, ({ world, user, body }) => {
    const medals = medalsOf(world, user)
    const { ids } = body
    if (ids.length > 3 || ids.some((id) => !badgeById(id) || !medals.earned[id])) throw invalidField('ids', 'invalid')
    medals.featured = ids
    return { data: medals }
  }),
  route('POST /me/badges/seen', { ids: 'text[]' }, ({ world, user, body }) => {
    const medals = medalsOf(world, user)
    medals.unseen = medals.unseen.filter((id) => !body.ids.includes(id))
  }),
  route('POST /me/badges/signal', { metric: 'text', value: 'number' }, ({ world, user, body: { metric, value } }) => {
    if (value > (medalsOf(world, user).counts[metric] ?? 0)) setCount(world, user, metric, value)
  }),
]
