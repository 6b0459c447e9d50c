import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, mapOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { array, boolean, fields, nullable, number, object, oneOf, optional, record, string } from '#/lib/schema'
import { syncWallet } from '../walletStore'
import { redeemHeldCode } from './referralStore'

export type InviteReward = 'diamond' | 'coin' | 'gold' | 'boost' | 'box' | 'frame' | 'badge'

/** The reward for `at` invited friends who met the conditions. */
export interface InviteRung {
  at: number
  kind: InviteReward
  /** Gems, coins, days of gold or hours of boost. Other rewards have no amount. */
  amount?: number
}

/** After the last rung, this reward repeats after every `every` friends. */
export interface LadderTail {
  every: number
  kind: InviteReward
  amount?: number
}

/** The progress of a new user towards the conditions. */
export interface InviteProgress {
  level: number
  need: number
  profile: boolean
  /** Whether each condition is met, if the server says so. */
  met?: Record<string, boolean>
}

export interface InvitedPerson {
  id: number
  name: string | null
  username: string | null
  state: 'pending' | 'pending_review' | 'qualified'
  progress: InviteProgress
  at: number | null
}

export const DEFAULT_INVITE_LADDER: readonly InviteRung[] = [
  { at: 1, kind: 'diamond', amount: 300 },
  { at: 2, kind: 'coin', amount: 2000 },
  { at: 3, kind: 'diamond', amount: 900 },
  { at: 5, kind: 'gold', amount: 7 },
  { at: 7, kind: 'boost', amount: 3 },
  { at: 10, kind: 'diamond', amount: 2100 },
  { at: 15, kind: 'box' },
  { at: 20, kind: 'diamond', amount: 3000 },
  { at: 25, kind: 'coin', amount: 5000 },
  { at: 35, kind: 'diamond', amount: 6000 },
  { at: 50, kind: 'badge' },
]

interface InviteState {
  /** The user's own code; empty until the server has sent it. */
  code: string
  /** How many invited friends have met the conditions. */
  qualified: number
  /** Gems earned so far. */
  diamonds: number
  minLevel: number
  conditions: { key: string; level?: number }[]
  capPerDay: number
  capPerMonth: number
  windowDays: number
  canRedeem: boolean
  redeemUntil: number | null
  referrerDiamonds: number
  inviteeDiamonds: number
  ladder: readonly InviteRung[]
  ladderTail: LadderTail | null
  invited: InvitedPerson[]
  /** The code with which the user joined. */
  mine: { state: string; code: string; progress: InviteProgress } | null
  hydratedAt: number | null
  hydrate: (response: unknown) => void
}

/** The gems of all rungs up to a number of friends, by default of the whole ladder. */
export const ladderDiamonds = (ladder: readonly InviteRung[], upTo = Number.POSITIVE_INFINITY): number =>
  ladder.reduce((sum, { at, kind, amount = 0 }) => (kind === 'diamond' && at <= upTo ? sum + amount : sum), 0)

/** The gems of the reward that repeats after the last rung. */
function tailDiamonds(ladder: readonly InviteRung[], tail: LadderTail | null, upTo: number): number {
  const more = upTo - (ladder.at(-1)?.at ?? 0)
  return tail?.kind === 'diamond' && more > 0 ? Math.floor(more / tail.every) * (tail.amount ?? 0) : 0
}

const KINDS = ['diamond', 'coin', 'gold', 'boost', 'box', 'frame', 'badge'] as const satisfies InviteReward[]
function parseReward(value: unknown): { kind: InviteReward; amount?: number } | null {
  const { kind, amount } = fieldsOf(value)
  const known = KINDS.find((rewardKind) => rewardKind === kind)
  return known ? { kind: known, amount: numberOf(amount) ?? undefined } : null
}

function parseRung(value: unknown): InviteRung | null {
  const reward = parseReward(value)
  const at = numberOf(fieldsOf(value).at)
  return reward && at !== null ? { at, ...reward } : null
}

function parseTail(value: unknown): LadderTail | null {
  const reward = parseReward(value)
  const every = numberOf(fieldsOf(value).every) ?? 0
  return reward && every >= 1 ? { every, ...reward } : null
}

function parseProgress(value: unknown): InviteProgress {
  const { level, need, profile, met } = fieldsOf(value)
  return {
    level: numberOf(level) ?? 0,
    need: numberOf(need) ?? 0,
    profile: profile === true,
    met: hasFields(met) ? mapOf(met, (isMet) => isMet === true) : undefined,
  }
}

function parseInvited(value: unknown): InvitedPerson {
  const { id, user, state, progress, at } = fieldsOf(value)
  const { name, username } = fieldsOf(user)
  return {
    id: numberOf(id) ?? 0,
    name: textOf(name),
    username: textOf(username),
    state: state === 'qualified' || state === 'pending_review' ? state : 'pending',
    progress: parseProgress(progress),
    at: numberOf(at),
  }
}

function parseInvite(response: unknown): Omit<InviteState, 'hydrate'> {
  const fields = fieldsOf(response)
  const [conditions, caps, rewards] = [fieldsOf(fields.conditions), fieldsOf(fields.caps), fieldsOf(fields.rewards)]
  const rungs = optionalList(fields.ladder, parseRung)
  const ladderTail = parseTail(fields.ladder_tail)
  // Once the server has answered, only its own rewards are promised.
  const ladder = fields.rewards ? rungs : DEFAULT_INVITE_LADDER
  const qualified = numberOf(fields.qualified) ?? 0
  const referrerDiamonds = numberOf(rewards.referrer_diamonds) ?? 30
  const redeemed = fields.redeemed ? fieldsOf(fields.redeemed) : null
  return {
    code: textOf(fields.code) ?? '',
    qualified,
    diamonds: qualified * referrerDiamonds + ladderDiamonds(rungs, qualified) + tailDiamonds(rungs, ladderTail, qualified),
    minLevel: numberOf(conditions.min_level) ?? 6,
    conditions: optionalList(conditions.list, ({ key, level }) => ({ key: textOf(key) ?? '', level: numberOf(level) ?? undefined })),
    capPerDay: numberOf(caps.per_day) ?? 0,
    capPerMonth: numberOf(caps.per_month) ?? 0,
    windowDays: numberOf(fields.redeem_window_days) ?? 7,
    canRedeem: fields.can_redeem === true,
    redeemUntil: numberOf(fields.redeem_until),
    referrerDiamonds,
    inviteeDiamonds: numberOf(rewards.invitee_diamonds) ?? 300,
    ladder,
    ladderTail,
    invited: optionalList(fields.invited, parseInvited),
    mine: redeemed && {
      state: textOf(redeemed.state) ?? '',
      code: textOf(redeemed.code) ?? '',
      progress: parseProgress(redeemed.progress),
    },
    hydratedAt: serverNow(),
  }
}

const reward = { kind: oneOf(KINDS), amount: optional(number) }
const rung = object({ at: number, ...reward })
const tail = object({ every: number, ...reward })
const progress = object({ level: number, need: number, profile: boolean, met: optional(record(boolean)) })
const person = object({
  id: number,
  name: nullable(string),
  username: nullable(string),
  state: oneOf(['pending', 'pending_review', 'qualified']),
  progress,
  at: nullable(number),
})

/** The invite programme, as the server sends it. Only the server grants its rewards. */
export const useInviteStore = create<InviteState>()(
  persisted((set) => ({ ...parseInvite({}), hydratedAt: null, hydrate: (response) => set(parseInvite(response)) }), {
    name: 'kv.invite',
    scope: 'account',
    isCache: true,
    read: fields({
      conditions: array(object({ key: string, level: optional(number) })),
      redeemUntil: nullable(number),
      ladder: array(rung),
      ladderTail: nullable(tail),
      invited: array(person),
      mine: nullable(object({ state: string, code: string, progress })),
      hydratedAt: nullable(number),
    }),
  }),
)

/** A response without these fields is invalid, and would delete the known code. */
const isProgramme = (response: unknown): boolean => {
  const { rewards, conditions } = fieldsOf(response)
  return hasFields(rewards) && hasFields(conditions)
}

/** Returns false if there was no response. The known data then stays. */
export async function hydrateInvite(): Promise<boolean> {
  try {
    const response = await apiRequest('/me/referral', { reads: ['invites'] })
    if (!isProgramme(response)) return false
    const before = useInviteStore.getState()
    before.hydrate(response)
    const { mine, qualified } = useInviteStore.getState()
    // Both were paid.
    if (mine?.state === 'qualified' || (before.hydratedAt !== null && qualified > before.qualified)) await syncWallet.runAgain()
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

/** Redeems a stored code, and loads the programme. Returns false if either got no response. */
export async function syncInvite(): Promise<boolean> {
  const isDecided = await redeemHeldCode()
  return (await hydrateInvite()) && isDecided
}
