import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { normalizeReferralCode } from '#/core/links/referralCode'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { failureOf } from '#/core/net/request/failure'
import { useSessionStore } from '#/core/session/sessionStore'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, textOf } from '#/lib/readFields'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { fields, nullable, number, oneOf, string } from '#/lib/schema'

export type ReferralSource = 'link' | 'referrer' | 'manual'
/** `already`: the account has another inviter. `refused`: for a reason that this version of the app doesn't know. */
export type ReferralOutcome = 'ok' | 'already' | 'window' | 'self' | 'device' | 'unknown' | 'refused'

interface ReferralState {
  code: string | null
  source: ReferralSource | null
  capturedAt: number | null
  /** Nobody was signed in, so it is for whoever signs in next. */
  isForNext: boolean
  redeemed: boolean
  redeemedFor: string | null
  /** The last result, until the user has seen it. */
  outcome: ReferralOutcome | null
  /** The code of a link that has opened a friend's table, until the user was asked about it. */
  unasked: string | null
  /** Only the first captured code counts, until it has been redeemed. */
  capture: (text: string, source: ReferralSource) => boolean
  settle: (outcome: ReferralOutcome, userId: string | null) => void
  seen: () => void
}

/** The inviter's code, stored until it is redeemed. */
export const useReferralStore = create<ReferralState>()(
  persisted(
    (set, get) => ({
      code: null,
      source: null,
      capturedAt: null,
      isForNext: false,
      redeemed: false,
      redeemedFor: null,
      outcome: null,
      unasked: null,
      capture: (text, source) => {
        const code = normalizeReferralCode(text)
        const { code: storedCode, redeemed } = get()
        if (!code || code === storedCode || (storedCode && !redeemed)) return false
        const { userId, guestAt } = useSessionStore.getState()
        const isForNext = userId === null && guestAt === null
        set({ code, source, capturedAt: serverNow(), isForNext, redeemed: false, redeemedFor: null })
        return true
      },
      settle: (outcome, redeemedFor) => {
        if (outcome === 'ok' || outcome === 'already') set({ redeemed: true, redeemedFor, outcome })
        else set({ outcome, redeemedFor, code: null, source: null, capturedAt: null })
      },
      seen: () => set({ outcome: null }),
    }),
    {
      name: 'kv.referral',
      scope: 'user',
      handOver: ({ code, source, capturedAt, isForNext, redeemed }) => isForNext && !redeemed && { code, source, capturedAt },
      read: fields({
        code: nullable(string),
        source: nullable(oneOf(['link', 'referrer', 'manual'])),
        capturedAt: nullable(number),
        redeemedFor: nullable(string),
        outcome: nullable(oneOf(['ok', 'already', 'window', 'self', 'device', 'unknown', 'refused'])),
        unasked: nullable(string),
      }),
    },
  ),
)

/** The code that still has to be redeemed. */
export const heldCode = ({ code, redeemed } = useReferralStore.getState()): string | null => (redeemed ? null : code)

const REFUSALS: Record<string, ReferralOutcome> = {
  referral_already_redeemed: 'already',
  referral_window_closed: 'window',
  referral_self: 'self',
  referral_device_used: 'device',
}

interface ReferralReceipt {
  referrer?: { name?: string }
}

/** Throws if the server hasn't decided: offline, expired session, server error, or a restriction, which may end. */
export async function redeemCode(
  code: string,
  source: ReferralSource,
): Promise<{ outcome: ReferralOutcome; receipt: ReferralReceipt | null }> {
  const { userId } = useSessionStore.getState()
  const recordOutcome = (outcome: ReferralOutcome, receipt: ReferralReceipt | null = null) => {
    useReferralStore.getState().settle(outcome, userId)
    return { outcome, receipt }
  }
  try {
    const call = { method: 'POST', changes: ['invites'], json: { code, source }, once: true } as const
    const { referrer } = fieldsOf(await apiRequest('/me/referral/redeem', call))
    void showNotice(({ showInviter }) => showInviter(fieldsOf(referrer)))
    return recordOutcome('ok', { referrer: { name: textOf(fieldsOf(referrer).name) ?? undefined } })
  } catch (error) {
    if (!isRefusal(error) || failureOf(error) === 'restricted') throw error
    return recordOutcome(error.status === 422 ? 'unknown' : (REFUSALS[error.code ?? ''] ?? 'refused'))
  }
}

/** The code of the notices isn't needed at the start. */
const showNotice = (show: (notices: typeof import('./inviteNotices')) => void) => import('./inviteNotices').then(show).catch(rethrowBug)

/** Redeems the stored code once for the signed-in user. Returns false if the server hasn't decided. */
export async function redeemHeldCode(): Promise<boolean> {
  const { code, source, redeemed, redeemedFor } = useReferralStore.getState()
  if (!code || (redeemed && redeemedFor === useSessionStore.getState().userId)) return true
  return redeemCode(code, source ?? 'manual').then(
    ({ outcome }) => {
      const isUnseen = () => useReferralStore.getState().outcome === outcome
      void showNotice(({ showRefusedCode }) => showRefusedCode({ code, source, outcome, isUnseen }))
      return true
    },
    (error) => isRefusal(error) || orElse(false)(error),
  )
}
