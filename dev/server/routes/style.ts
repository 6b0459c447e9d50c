import { extend, isLive, liveStyle, type StyleLook, styleById } from '#/core/rules/styleCatalogue'
import { Failure, route } from '../route'
import type { User, World } from '../world'
import { holdingsOf } from './session'

interface Wardrobe {
  grants: Record<string, number>
  worn: Record<string, string>
}

const givenLook = ({ me }: User) => (me.style ?? {}) as Record<string, string>

export function wardrobeOf(world: World, user: User): Wardrobe {
  const all = world.dataOf('wardrobes', () => new Map<number, Wardrobe>())
  const known = all.get(user.id)
  if (known) return known
  const worn = givenLook(user)
  const grants = Object.values(worn).map((id) => [id, extend(null, styleById(id)!.days, Date.now())])
  const begun = { grants: Object.fromEntries(grants), worn: { ...worn } }
  all.set(user.id, begun)
  return begun
}

/** The items that others see on a user. Residents never change theirs. */
export function lookOf(world: World, user: User): StyleLook {
  if (user.ways) return givenLook(user)
  const { grants, worn } = wardrobeOf(world, user)
  return liveStyle(grants, worn, Date.now())
}

export const style = [
  route('GET /style', ({ world, user }) => wardrobeOf(world, user)),
  route('POST /style/:id/rent', { 'renew?': 'flag' }, ({ world, user, params, body }) => {
    const item = styleById(params.id!)
    if (!item) throw new Failure(404, 'not_found')
    if (body.renew === false && isLive(wardrobeOf(world, user).grants, item.id, Date.now())) throw new Failure(409, 'rented')
    const purse = item.currency === 'gem' ? 'diamonds' : 'coins'
    const holdings = holdingsOf(user)
    if (holdings[purse] < item.price) throw new Failure(409, 'insufficient_balance')
    holdings[purse] -= item.price
    const wardrobe = wardrobeOf(world, user)
    wardrobe.grants[item.id] = extend(wardrobe.grants[item.id], item.days, Date.now())
    wardrobe.worn[item.slot] = item.id
    return wardrobe
  }),
  route('PATCH /style/worn', { slot: 'text', id: 'text|null' }, ({ world, user, body: { slot, id } }) => {
    const { worn } = wardrobeOf(world, user)
    if (id) worn[slot] = id
    else delete worn[slot]
  }),
]
