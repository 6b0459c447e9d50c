import type { Bilingual } from '#/core/i18n/locale'
import { type Fields, fieldsOf, listOf, mapOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { Reward, RewardKind } from '../reward'
import { canBeDoneHere, type Mission, type Verification } from './missions'

const VERIFICATIONS: readonly unknown[] = ['auto', 'code', 'partner', 'inbox', 'member', 'issued', 'manual'] satisfies Verification[]

export interface SentAnswer {
  status: 'pending' | 'done' | 'rejected'
  /** Epoch milliseconds. */
  at: number
  /** Why it was rejected. */
  reason?: Bilingual
  /** The code that the server has issued for use elsewhere. */
  code?: string
}

/** The last e-mail of an inbox mission. */
export interface MailedRecord {
  to: string
  at: number
  /** When another e-mail can be requested. */
  resendAt: number
}

export interface ServerMissions {
  /** Null from the end of the day until the server has described the new one. */
  today: Mission[] | null
  cooldown: Mission[]
  once: Mission[]
  chest: { opened: boolean; rewards: Reward[] }
  codeLength: number | null
  /** When the next day starts, in server time. */
  resetsAt: number | null
}

/** The state of the user's missions, as the server sends it. */
export interface MissionsReply {
  day: string
  progress: Record<string, number>
  sent: Record<string, SentAnswer>
  mailed: Record<string, MailedRecord>
  ready: Record<string, number>
  claim: string[]
  fresh: string[]
  server: ServerMissions
}

const parsePair = (value: unknown): Bilingual | undefined => {
  const { fa, en } = fieldsOf(value)
  const [persian, english] = [textOf(fa), textOf(en)]
  return persian || english ? { fa: persian ?? english!, en: english ?? persian! } : undefined
}

export const parseRewards = (value: unknown): Reward[] =>
  optionalList<Fields>(value, 'object').flatMap(({ kind, amount, ref }) =>
    textOf(kind) ? [{ kind: kind as RewardKind, amount: numberOf(amount) ?? undefined, ref: textOf(ref) ?? undefined }] : [],
  )

function parseAction(value: unknown): Mission['action'] {
  const { label, short, url } = fieldsOf(value)
  const address = textOf(url)
  const name = parsePair(label)
  // Only web pages may be opened from here. Other schemes could run code in the page or access the phone.
  return address && name && /^https?:\/\//i.test(address) ? { label: name, short: parsePair(short), url: address } : undefined
}

/** Converts a mission from the server; null if it has no name. */
export function normalizeMission(row: unknown): Mission | null {
  const from = fieldsOf(row)
  const id = textOf(from.id)
  const title = parsePair(from.title)
  if (!id || !title) return null
  const go = textOf(from.go)
  return {
    id,
    title,
    group: from.group as Mission['group'],
    weight: (textOf(from.weight) ?? undefined) as Mission['weight'],
    needsUnread: from.needsUnread === true || undefined,
    needsEmail: from.needsEmail === true || undefined,
    note: parsePair(from.note),
    icon: textOf(from.icon) ?? '',
    reward: parseRewards(from.reward),
    verification: VERIFICATIONS.includes(from.verification) ? (from.verification as Verification) : 'auto',
    action: parseAction(from.action),
    go: go && /^\/(?!\/)/.test(go) ? go : undefined,
    input: from.input === 'code' || from.input === 'text' ? from.input : undefined,
    inputLabel: parsePair(from.inputLabel),
    open: from.open === 'store' ? 'store' : undefined,
    minLevel: numberOf(from.minLevel) ?? undefined,
    target: Math.max(1, numberOf(from.target) ?? 1),
    cooldownMs: numberOf(from.cooldownMs) ?? undefined,
    channels: listOf<string>(from.channels, 'string') ?? undefined,
    enabled: true,
  }
}

export const parseMissionList = (rows: unknown): Mission[] =>
  optionalList<Fields>(rows, 'object')
    .flatMap((row) => normalizeMission(row) ?? [])
    .filter(canBeDoneHere)

function parseAnswer(value: unknown): SentAnswer | null {
  const { status, at, reason, code } = fieldsOf(value)
  if (status !== 'pending' && status !== 'done' && status !== 'rejected') return null
  return { status, at: numberOf(at) ?? 0, reason: parsePair(reason), code: textOf(code) ?? undefined }
}

export function parseMailed(value: unknown): MailedRecord | null {
  const { to, sent_at, resend_at } = fieldsOf(value)
  const at = numberOf(sent_at)
  return at === null ? null : { to: textOf(to) ?? '', at, resendAt: numberOf(resend_at) ?? at }
}

/** Returns null if the response contains no missions. */
export function parseMissions(response: unknown): MissionsReply | null {
  const from = fieldsOf(response)
  const day = textOf(from.day)
  if (!day) return null
  const chest = fieldsOf(from.chest)
  return {
    day,
    progress: mapOf(from.progress, numberOf),
    sent: mapOf(from.sent, parseAnswer),
    mailed: mapOf(from.mailed, parseMailed),
    ready: mapOf(from.ready, numberOf),
    claim: optionalList<string>(from.claim, 'string'),
    fresh: optionalList<string>(from.fresh, 'string'),
    server: {
      today: parseMissionList(from.today),
      cooldown: parseMissionList(from.cooldown),
      once: parseMissionList(from.once),
      chest: { opened: chest.opened === true, rewards: parseRewards(chest.rewards) },
      codeLength: numberOf(from.code_length),
      resetsAt: numberOf(from.resets_at),
    },
  }
}
