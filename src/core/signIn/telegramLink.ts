/*
 * Links a Telegram account, or signs in with one, by asking the server repeatedly until the user
 * has answered in the messenger. Linking gets a nonce and an address from the server, stores the
 * nonce with its deadline, opens the address and starts polling; after a restart, resuming polls
 * with the stored nonce instead. Both share one loop, which runs only while the app is visible and
 * ends on an answer, a final error, an abort, another session or the deadline. The stored link and
 * the set of polled nonces keep a second loop from starting through a resume.
 */
import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { openExternally } from '#/core/device/openExternal'
import type { Locale } from '#/core/i18n/locale'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { noteChange } from '#/core/net/request/topics'
import { getDeviceId } from '#/core/session/deviceId'
import { refreshAccount, resyncSession } from '#/core/session/resync'
import { currentSessionId } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { isInBackground, onForeground } from '#/lib/foreground'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { fields, nullable, string } from '#/lib/schema'
import { pause } from '#/lib/time'
import { enterAccount, parseSignIn } from './enterAccount'
import { mayEnter } from './mayEnter'

/**
 * Nine minutes, the longest wait even if the server allows more.
 */
const MAX_MS = 540_000
const PAUSE_MS = 2000
const PAUSE_AFTER_FAILURE_MS = 4000

type TelegramOutcome =
  | { ok: true; kind: 'linked' }
  | { ok: true; kind: 'signed-in'; isNew: boolean; userId: string; username: string }
  | { ok: false; why: 'expired' | 'taken' | 'failed' | 'cancelled' }

const WHYS: Record<string, 'expired' | 'taken'> = {
  telegram_nonce_expired: 'expired',
  telegram_taken: 'taken',
  telegram_already_linked: 'taken',
}
/**
 * An error that isn't an ApiError, or whose code isn't listed above, gives 'failed', which the
 * polling loop treats as a reason to try again.
 */
const reasonFor = (error: unknown) => (error instanceof ApiError && WHYS[error.code ?? '']) || 'failed'

/** The link that the user is about to confirm in the other app. The phone may end this one meanwhile. */
export const usePendingLink = create(
  persisted((): { nonce: string | null; until: number } => ({ nonce: null, until: 0 }), {
    name: 'kv.tg',
    scope: 'account',
    read: fields({ nonce: nullable(string) }),
  }),
)
const clearLink = () => usePendingLink.setState({ nonce: null, until: 0 })

interface LinkOptions {
  signal?: AbortSignal
  /** Returns false if the address can't be opened. */
  open?: (url: string) => Promise<boolean>
}

/** Links a Telegram account: opens Telegram, and waits until the user has agreed there. */
export async function linkTelegram(
  locale: Locale,
  { signal, open = (url) => openExternally(url, 'tg:') }: LinkOptions = {},
): Promise<TelegramOutcome> {
  try {
    const started = fieldsOf(
      await apiRequest('/me/telegram/start', { method: 'POST', changes: [], json: { locale }, isValidResponse: hasFields }),
    )
    const nonce = textOf(started.nonce)
    const url = textOf(started.url)
    // No other address may be opened.
    if (!nonce || !url || !/^(https|tg):$/.test(new URL(url).protocol)) return { ok: false, why: 'failed' }
    // Without `expires_in` the infinity leaves MAX_MS as the limit. 300 gives 300,000 ms, while
    // 900 would give 900,000 and is cut to 540,000.
    const life = Math.min(MAX_MS, (numberOf(started.expires_in) ?? Number.POSITIVE_INFINITY) * 1000)
    // Stored before the messenger opens, because the phone may end this app as soon as it is in
    // the background.
    usePendingLink.setState({ nonce, until: serverNow() + life })
    if (!(await open(url))) {
      // If nothing opens, the user can't agree.
      clearLink()
      return { ok: false, why: 'failed' }
    }
    // The `await` matters: without it, an error thrown while polling would bypass the catch below
    // and reject the caller's promise.
    return await pollTelegram(nonce, serverNow() + life, signal)
  } catch (error) {
    return { ok: false, why: reasonFor(error) }
  }
}

/**
 * The running resumed wait, shared by callers that ask again before it ends.
 */
let resumed: Promise<TelegramOutcome> | null = null

/** Continues waiting after a restart. Undefined if nothing is pending. */
export function resumeTelegram(signal?: AbortSignal): Promise<TelegramOutcome> | undefined {
  const { nonce, until } = usePendingLink.getState()
  // If linkTelegram is polling this nonce itself, there is no resumed wait and the result is
  // undefined. A later caller gets the first caller's promise, so its own signal has no effect.
  if (!nonce || until < serverNow() || polling.has(nonce)) return resumed ?? undefined
  resumed = pollTelegram(nonce, until, signal).finally(() => {
    resumed = null
  })
  return resumed
}

const polling = new Set<string>()

export async function pollTelegram(nonce: string, deadline: number, signal?: AbortSignal): Promise<TelegramOutcome> {
  // Added before the first await, so a resume called right after this one already finds the nonce.
  polling.add(nonce)
  try {
    return await pollUntilLinked(nonce, deadline, signal)
  } finally {
    polling.delete(nonce)
  }
}

async function pollUntilLinked(nonce: string, deadline: number, signal?: AbortSignal): Promise<TelegramOutcome> {
  // Read before the first await, so that a change of user while the device id loads is noticed
  // too.
  const sessionId = currentSessionId()
  // Polling goes on with a null id if the device id can't be read.
  const device_id = await getDeviceId().then(
    ({ id }) => id,
    () => null,
  )
  // Checked before the wait for visibility, so a user who returns after the deadline still gets
  // one last request.
  while (serverNow() < deadline) {
    await untilVisible()
    // The pending link stays stored, so resumeTelegram can continue it. An abort during a request
    // or a pause takes effect here in the next round, and a final answer that arrives first still
    // counts.
    if (signal?.aborted) return { ok: false, why: 'cancelled' }
    // A link that one user has begun isn't completed for the next one.
    if (sessionId !== currentSessionId()) {
      // By now the store may hold a newer link, which must stay.
      if (usePendingLink.getState().nonce === nonce) clearLink()
      return { ok: false, why: 'cancelled' }
    }
    try {
      const json = { nonce, device_id }
      const response = await apiRequest('/auth/telegram/poll', {
        method: 'POST',
        // Most polls change nothing.
        changes: [],
        json,
        once: true,
        isValidResponse: hasFields,
      })
      const outcome = await readPoll(response)
      if (outcome) {
        clearLink()
        return outcome
      }
      await pause(PAUSE_MS)
    } catch (error) {
      const why = reasonFor(error)
      // Expired and taken are final, so asking again would be pointless.
      if (why !== 'failed') {
        clearLink()
        return { ok: false, why }
      }
      rethrowBug(error)
      // Lost connections and answers that readPoll rejects end up here, and are retried after 4 s
      // instead of 2.
      await pause(PAUSE_AFTER_FAILURE_MS)
    }
  }
  clearLink()
  return { ok: false, why: 'expired' }
}

/** Null while the user hasn't answered. Only a token signs in. */
async function readPoll(response: unknown): Promise<TelegramOutcome | null> {
  const { status } = fieldsOf(response)
  if (status === 'pending') return null
  if (status === 'linked') {
    // The poll request declares no changes, so the one that did change the account is announced
    // here.
    noteChange('account')
    void refreshAccount()
    return { ok: true, kind: 'linked' }
  }
  const entry = parseSignIn(response)
  if (!entry) throw new Error(`an answer without a token: ${String(status)}`)
  // This is an outcome and not null, so the loop clears the link and stops asking.
  if (!(await mayEnter(entry))) return { ok: false, why: 'cancelled' }
  // Awaited, so that the account has been entered when the caller gets the outcome.
  await enterAccount(entry)
  void resyncSession()
  return { ok: true, kind: 'signed-in', isNew: entry.fresh, userId: entry.userId, username: entry.username }
}

const untilVisible = (): Promise<void> =>
  new Promise((resolve) => {
    if (!isInBackground()) return resolve()
    const stop = onForeground(() => {
      stop()
      resolve()
    })
  })
