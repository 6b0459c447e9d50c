import { ApiError, apiRequest, type Deed, isRefusal, isTold, newDeed } from '#/core/net/apiClient'
import { noteServerDay } from '#/core/net/newDay'
import { sharedRead } from '#/core/net/sharedRead'
import { linkTelegram } from '#/core/net/telegramLink'
import { countsHere, fromServer } from '#/core/net/withoutAccount'
import { ownMemory } from '#/lib/keptStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { Locale } from '#/ui/i18n/locale'
import { isOrdered, order } from '../purchases'
import { applyWalletSnapshot, type WalletSnapshot } from '../walletStore'
import { useMissionsStore } from './missionsStore'
import { mailedOf, readMissions } from './readMissions'

const ROOT = '/me/missions'
const placeOf = (id: string, deed: string) => `${ROOT}/${encodeURIComponent(id)}/${deed}`

/** When the server took a claim. A list that was asked for before that still has it. */
const claimedAt = ownMemory(() => new Map<string, number>())

/** Reads the missions from the server; false when there was no answer. Calls made meanwhile share the running one. */
export const syncMissions = sharedRead(() => fromServer(false, read))

async function read(): Promise<boolean> {
  const askedAt = performance.now()
  const reply = readMissions(await apiRequest(ROOT))
  if (!reply) return false
  const isOpen = (id: string) => !isOrdered({ path: placeOf(id, 'claim') }) && askedAt > (claimedAt().get(id) ?? 0)
  useMissionsStore.getState().hydrate({ ...reply, claim: reply.claim.filter(isOpen) })
  applyWalletSnapshot(reply.wallet, askedAt)
  noteServerDay(reply.server.resetsAt)
  return true
}

/** Applies what a reply says of the wallet, and reads the missions afresh. */
function take(reply: unknown): Record<string, unknown> {
  const said = fieldsOf(reply)
  applyWalletSnapshot(said.wallet as WalletSnapshot | null)
  void syncMissions()
  return said
}

const ask = (path: string, json?: object, once: 'ever' | Deed = 'ever') =>
  apiRequest(path, { method: 'POST', json, once, isAnswer: isTold })

/** Asks until there is an answer, also after a restart: what somebody has earned isn't lost with a connection. */
const askUntilAnswered = (path: string, json?: object): Promise<unknown> => new Promise((done, undo) => order({ path, json, done, undo }))

/** What only the phone sees: the radar was opened, a video watched to its end. */
type MissionEvent = 'radar.open' | 'ad.watch'

/** Tells the server, and gives the missions that are done by it; null when it didn't hear. */
export async function sendMissionEvent(event: MissionEvent): Promise<string[] | null> {
  const tell = async () => {
    const tellOf = event === 'ad.watch' ? askUntilAnswered : ask
    return optionalList<string>(take(await tellOf(`${ROOT}/events`, { event })).finished, 'string')
  }
  return fromServer(null, tell, (error) => {
    if (error instanceof ApiError) void syncMissions()
    return null
  })
}

export type SubmitOutcome =
  | { ok: true; status: string | null; code: string | null }
  | { ok: false; why: 'wrong'; left: number }
  | {
      ok: false
      why: 'offline' | 'locked' | 'done' | 'pending' | 'needs-telegram' | 'telegram-taken' | 'not-member' | 'check-failed' | 'other'
    }

const WHYS = {
  mission_code_locked: 'locked',
  mission_done: 'done',
  mission_pending: 'pending',
  mission_needs_telegram: 'needs-telegram',
  mission_not_member: 'not-member',
  mission_check_failed: 'check-failed',
  mission_check_busy: 'check-failed',
} as const

/** Sends what the person has typed; nothing, to have a membership checked or a code given. */
export async function submitMission(id: string, value: string): Promise<SubmitOutcome> {
  if (countsHere()) return { ok: false, why: 'offline' }
  try {
    const { status, code } = take(await ask(placeOf(id, 'submit'), { value }))
    return { ok: true, status: textOf(status), code: textOf(code) }
  } catch (error) {
    // It may have been taken: the list and the balances say so.
    if (!isRefusal(error)) void syncMissions.afresh()
    if (!(error instanceof ApiError)) return { ok: false, why: 'offline' }
    if (error.code === 'mission_code_wrong') return { ok: false, why: 'wrong', left: numberOf(fieldsOf(error.body).left) ?? 0 }
    const why = WHYS[error.code as keyof typeof WHYS] ?? (isRefusal(error) ? 'other' : 'offline')
    // It stands there otherwise than here.
    if (why === 'done' || why === 'pending') void syncMissions()
    return { ok: false, why }
  }
}

/** Has the membership checked. Who has no Telegram account tied to this one ties it on the way. */
export async function submitMemberMission(id: string, locale: Locale): Promise<SubmitOutcome> {
  const first = await submitMission(id, '')
  if (first.ok || first.why !== 'needs-telegram') return first
  const link = await linkTelegram(locale)
  if (link.ok) return submitMission(id, '')
  return { ok: false, why: link.why === 'taken' ? 'telegram-taken' : link.why === 'failed' ? 'other' : 'needs-telegram' }
}

type MailOutcome = { ok: true } | { ok: false; why: 'offline' | 'other' } | { ok: false; why: 'wait' | 'capped'; seconds: number }

/** Has the e-mail of an inbox mission sent. */
export async function mailMission(id: string): Promise<MailOutcome> {
  if (countsHere()) return { ok: false, why: 'offline' }
  try {
    const record = mailedOf(await ask(placeOf(id, 'mail'), undefined, newDeed()))
    if (!record) return { ok: false, why: 'other' }
    useMissionsStore.getState().mail(id, record)
    return { ok: true }
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, why: 'offline' }
    const why = ({ mission_mail_wait: 'wait', mission_mail_capped: 'capped' } as const)[error.code ?? '']
    if (why) return { ok: false, why, seconds: numberOf(fieldsOf(error.body).retry_after) ?? 0 }
    void syncMissions()
    return { ok: false, why: isRefusal(error) ? 'other' : 'offline' }
  }
}

/**
 * Takes a mission's reward. Without a network that happens later; a refusal puts it back, and only then the answer is false. Who taps again
 * meanwhile shares it.
 */
export const claimMission = sharedRead(claim)

async function claim(id: string): Promise<boolean> {
  if (countsHere()) return false
  const { taken, putBack } = useMissionsStore.getState()
  try {
    const { wallet } = fieldsOf(await askUntilAnswered(placeOf(id, 'claim')))
    applyWalletSnapshot(wallet as WalletSnapshot | null)
    claimedAt().set(id, performance.now())
    taken(id)
    return true
  } catch {
    putBack(id)
    // Perhaps it was taken on another phone: then that is no failure, and nothing waits any more.
    return (await syncMissions.afresh()) && !useMissionsStore.getState().claim.includes(id)
  }
}

export async function openMissionChest(): Promise<boolean> {
  if (countsHere()) return false
  try {
    take(await ask(`${ROOT}/chest`))
    useMissionsStore.getState().openChest()
    return true
  } catch {
    // Its answer may be lost, and the chest open: the list says so.
    return (await syncMissions.afresh()) && useMissionsStore.getState().chestOpen
  }
}
