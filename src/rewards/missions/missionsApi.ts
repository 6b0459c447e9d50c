import { noteServerDay } from '#/core/clock/newDay'
import { isNative } from '#/core/device/nativeShell'
import { openExternally } from '#/core/device/openExternal'
import type { Locale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError, isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { orLocal } from '#/core/session/withoutAccount'
import { linkTelegram } from '#/core/signIn/telegramLink'
import { type Fields, fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { clearAlert, pushAlert } from '#/ui/kit/notices/alertStore'
import { claimReward, isPurchasePending, pendingPurchases, usePendingPurchases } from '../purchases'
import type { Reward } from '../reward'
import { applyWalletSnapshot, useWalletStore } from '../walletStore'
import { answerLocally, mailLocally, openChestLocally, recordLocally } from './localMissions'
import { useMissionsStore } from './missionsStore'
import { parseMailed, parseMissions } from './parseMissions'

const ROOT = '/me/missions'
const VIDEO = 'ad.watch'
const createReport = (event: MissionEvent) => ({ path: `${ROOT}/events`, json: { event } })
const getMissionPath = (id: string, operation: string) => `${ROOT}/${encodeURIComponent(id)}/${operation}`

/** Loads the missions. Resolves to false if there was no response. Calls during a request share its result. */
export const syncMissions = dedupe(() => readMissions().catch(orElse(false)))

/** Answers that were given without an account. The server checks them, and pays for them itself. */
const answers = queuedWrite<{ id: string; value: string }>('mission.answer', {
  changes: ['missions'],
  dedupeKey: ({ id }) => id,
  call: ({ id, value }) => ({ path: getMissionPath(id, 'submit'), json: { value } }),
  onSuccess: (_, response) => void applyResponse(response),
  onRefused: () => void syncMissions(),
})
/** Without an account, the phone accepts an answer, and the server gets it later. */
export function submitLater(id: string, value: string): Promise<SubmitOutcome> {
  if (value) void answers.enqueue({ id, value })
  return answerLocally(id, value)
}

async function readMissions(): Promise<boolean> {
  const response = await apiRequest(ROOT, { reads: ['missions'] })
  const missions = parseMissions(response)
  if (!missions) return false
  const { hydrate, submit, cool } = useMissionsStore.getState()
  const claimed = pendingPurchases().map(({ path }) => path)
  hydrate({ ...missions, claim: missions.claim.filter((id) => !claimed.includes(getMissionPath(id, 'claim'))) })
  if (isPurchasePending(createReport(VIDEO))) cool(VIDEO)
  for (const { data } of answers.pending()) submit(data.id, data.value)
  applyWalletSnapshot(response)
  noteServerDay(missions.server.resetsAt)
  return true
}

// Gold makes the daily chest larger.
useWalletStore.subscribe(({ gold }, before) => {
  if (gold !== before.gold && useMissionsStore.getState().live) void syncMissions()
})

/** Shows the balances of a response, and reloads the missions. */
function applyResponse(response: unknown): Fields {
  applyWalletSnapshot(response)
  void syncMissions()
  return fieldsOf(response)
}

const postMission = (path: string, json?: object) =>
  apiRequest(path, { method: 'POST', changes: ['missions'], json, once: true, isValidResponse: hasFields })

/** Events that only the phone can report: the radar was opened, or a video was watched to the end. */
export type MissionEvent = 'radar.open' | 'ad.watch'

async function report(event: MissionEvent): Promise<string[] | null> {
  const { path, json } = createReport(event)
  try {
    const answer = event === VIDEO ? claimReward(path, json) : postMission(path, json)
    // Another video would earn nothing.
    if (event === VIDEO) useMissionsStore.getState().cool(VIDEO)
    return optionalList<string>(applyResponse(await answer).finished, 'string')
  } catch (error) {
    if (error instanceof ApiError) void syncMissions()
    return null
  }
}
/** Reports an event, and returns the missions that it completed; null without a response. */
export const sendMissionEvent = orLocal(report, recordLocally)

export type SubmitOutcome =
  | { ok: true; status: string | null; code: string | null }
  | { ok: false; why: 'wrong'; left: number }
  | {
      ok: false
      why: 'locked' | 'done' | 'pending' | 'needs-telegram' | 'telegram-taken' | 'not-member' | 'check-failed' | Failure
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

async function submit(id: string, value: string): Promise<SubmitOutcome> {
  try {
    const { status, code } = applyResponse(await postMission(getMissionPath(id, 'submit'), { value }))
    return { ok: true, status: textOf(status), code: textOf(code) }
  } catch (error) {
    // The submission may have been accepted, so reload the missions and balances.
    if (!isRefusal(error)) void syncMissions()
    if (!(error instanceof ApiError)) return { ok: false, why: failureOf(error) }
    if (error.code === 'mission_code_wrong') return { ok: false, why: 'wrong', left: numberOf(fieldsOf(error.body).left) ?? 0 }
    const why = WHYS[error.code as keyof typeof WHYS] ?? failureOf(error)
    // The server has a different state than this phone.
    if (why === 'done' || why === 'pending') void syncMissions()
    return { ok: false, why }
  }
}

/** Submits the user's input. An empty value requests a membership check or a code. */
export const submitMission = orLocal(submit, submitLater)

const TELEGRAM = 'telegram'

/** Browsers open a new tab only shortly after a tap. On a slow connection, the user taps again. */
async function openTelegram(url: string, locale: Locale): Promise<boolean> {
  const open = () => openExternally(url, 'tg:')
  if (isNative || navigator.userActivation?.isActive !== false) return open()
  const action = { label: translate(locale, 'missions.telegram.open'), onPress: () => void open() }
  pushAlert({ id: TELEGRAM, title: translate(locale, 'missions.telegram.ready'), action, ms: 0 })
  return true
}

async function checkMembership(id: string, locale: Locale, signal?: AbortSignal): Promise<SubmitOutcome> {
  const first = await submitMission(id, '')
  if (first.ok || first.why !== 'needs-telegram') return first
  const link = await linkTelegram(locale, { signal, open: (url) => openTelegram(url, locale) })
  clearAlert(TELEGRAM)
  if (link.ok) return submitMission(id, '')
  return { ok: false, why: link.why === 'taken' ? 'telegram-taken' : link.why === 'failed' ? 'check-failed' : 'needs-telegram' }
}
/** Requests a membership check. If no Telegram account is linked yet, links one first, until `signal` aborts it. */
export const submitMemberMission = orLocal(checkMembership, async () => ({ ok: false, why: 'check-failed' }))

export type MailOutcome = { ok: true } | { ok: false; why: Failure } | { ok: false; why: 'wait' | 'capped'; seconds: number }

async function sendMail(id: string): Promise<MailOutcome> {
  try {
    const record = parseMailed(await postMission(getMissionPath(id, 'mail')))
    if (!record) return { ok: false, why: 'server' }
    useMissionsStore.getState().mail(id, record)
    return { ok: true }
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, why: failureOf(error) }
    const why = ({ mission_mail_wait: 'wait', mission_mail_capped: 'capped' } as const)[error.code ?? '']
    if (why) return { ok: false, why, seconds: numberOf(fieldsOf(error.body).retry_after) ?? 0 }
    void syncMissions()
    return { ok: false, why: failureOf(error) }
  }
}
/** Requests the e-mail of an inbox mission. */
export const mailMission = orLocal(sendMail, mailLocally)

/** `gone`: another phone has claimed the reward, or its day is over. `failed`: it can still be claimed. */
type ClaimOutcome = 'paid' | 'gone' | 'failed'

/**
 * Claims a mission's reward, and resolves once there is a response. A second tap meanwhile shares the result. Without an account, there is
 * nothing to claim, because rewards are paid at once.
 */
export const claimMission = dedupe(orLocal(claim, async () => 'gone'))

/** Tells for which missions a claim still waits for its response, perhaps from an earlier start. */
export function usePendingClaims(): (id: string) => boolean {
  const paths = usePendingPurchases().map(({ path }) => path)
  return (id) => paths.includes(getMissionPath(id, 'claim'))
}

async function claim(id: string): Promise<ClaimOutcome> {
  try {
    applyWalletSnapshot(await claimReward(getMissionPath(id, 'claim')))
    useMissionsStore.getState().taken(id)
    return 'paid'
  } catch {
    const isRead = await syncMissions()
    return isRead && !useMissionsStore.getState().claim.includes(id) ? 'gone' : 'failed'
  }
}

type ChestOutcome = { ok: true; rewards: readonly Reward[] } | { ok: false; why: 'gone' | 'unsure' }

async function openChest(): Promise<ChestOutcome> {
  // The chest on the screen may be from yesterday, or from before Gold has ended.
  if (!(await syncMissions.runAgain())) return { ok: false, why: 'unsure' }
  const rewards = useMissionsStore.getState().server?.chest.rewards ?? []
  try {
    applyResponse(await postMission(`${ROOT}/chest`))
    useMissionsStore.getState().openChest()
    return { ok: true, rewards }
  } catch (error) {
    rethrowBug(error)
    const isRead = await syncMissions()
    if (isRefusal(error)) return { ok: false, why: 'gone' }
    // The chest may be open although the response was lost. The reloaded missions tell.
    return isRead && useMissionsStore.getState().chestOpen ? { ok: true, rewards } : { ok: false, why: 'unsure' }
  }
}
/** Opens the daily chest. `gone`: another phone has opened it, or its day is over. `unsure`: there was no response. */
export const openMissionChest = orLocal(openChest, openChestLocally)
