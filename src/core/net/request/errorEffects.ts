import { isAccessFeature, useAccessStore } from '#/core/access/accessStore'
import { type Appeal, isSanctionActive, localAppeal, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { showSanction } from '#/core/access/sanctionSheet'
import { serverNow } from '#/core/clock/serverClock'
import { bilingual, writtenText } from '#/core/i18n/bilingual'
import { type Fields, fieldsOf } from '#/lib/readFields'
import { noteChange } from './topics'

const hasErrorCode = (body: unknown, error: string): body is Fields => fieldsOf(body).error === error

const parseTime = (value: unknown) => (typeof value === 'number' ? value : null)

export const isBannedReply = (body: unknown): body is Fields => hasErrorCode(body, 'banned')

/** The account itself may not do this: it is banned, has a restriction, or lacks this part of the app. */
export const isRestrictedResponse = (body: unknown): boolean =>
  isBannedReply(body) || hasErrorCode(body, 'sanctioned') || hasErrorCode(body, 'access')

/** What became of the appeal against a ban. Older servers don't say it. */
function parseAppeal(value: unknown): Appeal | null {
  const { status, reply } = fieldsOf(value)
  if (status !== 'open' && status !== 'upheld' && status !== 'rejected') return null
  return { ...localAppeal(0, ''), status, reply: reply ? bilingual(writtenText(reply)) : null }
}

/** If the response says that the account is banned, applies it and returns true. */
export function noteBan(body: unknown): boolean {
  const isBan = isBannedReply(body)
  if (isBan) applyApiErrorEffects(401, body)
  return isBan
}

/** The idempotency keys of requests that a restriction has refused. */
const explained = new Set<string | null>()

/**
 * Applies errors that concern the whole account, whatever the request was, before the caller gets them. `key`: the request's idempotency key,
 * which is the same when it is repeated. `isAwaited`: whether anybody waits for the response.
 */
export function applyApiErrorEffects(status: number, body: unknown, key: string | null = null, isAwaited = true): void {
  // A response about the account that is on its way may lack the restriction.
  if (isRestrictedResponse(body)) noteChange('account')
  if (status === 401 && isBannedReply(body)) {
    const { banned, setBanned } = useAccountStore.getState()
    const at = parseTime(body.at) ?? serverNow()
    setBanned({
      at,
      reason: String(body.reason ?? 'other'),
      until: parseTime(body.until),
      appealToken: typeof body.appeal_token === 'string' ? body.appeal_token : null,
      // Every request of a banned account returns this error, so an appeal that was sent is kept.
      appeal: parseAppeal(body.appeal) ?? (banned?.at === at ? banned.appeal : null),
    })
  } else if (status === 403 && hasErrorCode(body, 'sanctioned')) {
    const received: Sanction = {
      id: Number(body.sanction_id) || 0,
      scope: String(body.scope ?? 'all'),
      reason: String(body.reason ?? 'other'),
      startsAt: serverNow(),
      endsAt: parseTime(body.until),
    }
    const { sanctions, hydrate } = useAccountStore.getState()
    const known = sanctions.find(({ id }) => id === received.id)
    // The known one also has the moderator's words and the user's appeal. If it was revoked, it holds again.
    const sanction = known ? { ...known, endsAt: received.endsAt, revokedAt: known.revokedAt && null } : received
    hydrate({ sanctions: known ? sanctions.map((other) => (other === known ? sanction : other)) : [...sanctions, sanction] })
    // Searches for an opponent are refused by other restrictions, and have to be explained.
    if (!isAwaited && received.scope === 'all') return
    // If the server still refuses after the end, the app repeats what was refused, and the sheet would open each time.
    if (isSanctionActive(sanction.id) || !explained.has(key)) showSanction(received.scope, sanction, 'app')
    explained.add(key)
  } else if (status === 403 && hasErrorCode(body, 'access') && isAccessFeature(body.feature)) {
    useAccessStore.getState().refused(body.feature)
  }
}
