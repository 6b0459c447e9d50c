/*
 * Serves football's match search, price list, loadout and practice reward. The loadout routes work
 * on the one object that gameSettings returns: loadoutOf fills it in place, and the PUT route
 * changes a field of it and saves nothing separately.
 */
import { normalizeMinutes } from '#/games/football/footballStore'
import { isKitItem, normalizeKit } from '#/games/football/kit'
import { FOOTBALL_KINDS, FOOTBALL_PRICES, type FootballKind } from '#/games/football/kitCatalogue'
import { FORMATIONS } from '#/games/football/rules/formations'
import { gameSettings } from '../matches/matches'
import { answerSearch, leaveQueue } from '../matches/queue'
import { Failure, invalidField, route } from '../route'
import type { User, World } from '../world'
import { checkEntered } from './competitions'
import { holdingsOf } from './session'

/** A user's items and settings, with which each of their matches begins. */
const loadoutOf = (world: World, user: User) => {
  const settings = gameSettings(world, user, 'football')
  // Later spreads win: defaults fill gaps, stored settings replace them, and normalizeKit has the
  // last word on the fields it returns.
  return Object.assign(settings, { minutes: 2, formation: 'classic', ...settings, ...normalizeKit(settings) })
}

const isKind = (kind: unknown): kind is FootballKind => FOOTBALL_KINDS.includes(kind as FootballKind)

function mayWear(world: World, user: User, kind: FootballKind, ref: string): boolean {
  // The price lookup has no guard, so isKitItem must accept the ref first. Without purchases the
  // list is empty and only free items pass.
  const owned = world.dataOf(`cosmetics.${user.id}.${kind}`, () => [] as string[])
  return FOOTBALL_PRICES[kind][ref]!.free || owned.includes(ref)
}

/** Paid once per user. */
const PRACTICE_COINS = 50

export const football = [
  route('POST /games/football/queue', { 'cup_id?': 'text' }, (call) => {
    const cup = call.body.cup_id ?? null
    // The result is unused, so this check can stop the search only by throwing.
    checkEntered(call, cup)
    return answerSearch(call, 'football', { cup })
  }),
  route('DELETE /games/football/queue', ({ world, user }) => leaveQueue(world, user, 'football')),

  route('GET /games/football/shop', () => ({ data: FOOTBALL_PRICES })),
  route('GET /games/football/loadout', ({ world, user }) => ({ data: loadoutOf(world, user) })),
  route('PUT /games/football/loadout', { kind: 'text', ref: 'text' }, ({ world, user, body: { kind, ref } }) => {
    const loadout = loadoutOf(world, user)
    // Minutes and formation are matched before the kit kinds. An unknown formation falls through
    // to the kind check.
    if (kind === 'minutes') Object.assign(loadout, { minutes: normalizeMinutes(ref) })
    else if (kind === 'formation' && Object.hasOwn(FORMATIONS, ref)) Object.assign(loadout, { formation: ref })
    else if (!isKind(kind) || !isKitItem(kind, ref)) throw invalidField('ref', 'unknown')
    else if (!mayWear(world, user, kind, ref)) throw new Failure(409, 'not_owned')
    else loadout[kind] = ref
    return { data: loadout }
  }),
  route('POST /games/football/practice', ({ world, user }) => {
    const rewarded = world.dataOf('football.practised', () => new Set<number>())
    // The first call returns 50, later ones 0. The set holds the ids of all users.
    const coins = rewarded.has(user.id) ? 0 : PRACTICE_COINS
    rewarded.add(user.id)
    holdingsOf(user).coins += coins
    return { coins }
  }),
]
