import { isAccessFeature, useAccessStore } from './accessStore'
import { type Sanction, useAccountStore } from './accountStore'
import { showSanction } from './sanctionSheet'
import { serverNow } from './serverClock'

type Fields = Record<string, unknown>

const saysError = (body: unknown, error: string): body is Fields =>
  typeof body === 'object' && body !== null && (body as Fields).error === error

const timeOf = (value: unknown) => (typeof value === 'number' ? value : null)

export const isBannedReply = (body: unknown): body is Fields => saysError(body, 'banned')

/** Applies errors that concern the whole account, whatever the request was, before the caller gets them. */
export function applyApiErrorEffects(status: number, body: unknown): void {
  if (status === 401 && isBannedReply(body)) {
    const { banned, setBanned } = useAccountStore.getState()
    const at = timeOf(body.at) ?? serverNow()
    setBanned({
      at,
      reason: String(body.reason ?? 'other'),
      until: timeOf(body.until),
      appealToken: typeof body.appeal_token === 'string' ? body.appeal_token : null,
      // Every request of a banned account returns this error, so an appeal that was sent is kept.
      appeal: banned?.at === at ? banned.appeal : null,
    })
  } else if (status === 403 && saysError(body, 'sanctioned')) {
    const sanction: Sanction = {
      id: Number(body.sanction_id) || 0,
      scope: String(body.scope ?? 'all'),
      reason: String(body.reason ?? 'other'),
      startsAt: serverNow(),
      endsAt: timeOf(body.until),
    }
    const { sanctions, hydrate } = useAccountStore.getState()
    if (!sanctions.some(({ id }) => id === sanction.id)) hydrate({ sanctions: [...sanctions, sanction] })
    showSanction(sanction.scope, sanction)
  } else if (status === 403 && saysError(body, 'access') && isAccessFeature(body.feature)) {
    useAccessStore.getState().refused(body.feature)
  }
}
