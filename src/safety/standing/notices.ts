import { type AccountNotice, type Appeal, type Sanction, useAccountStore } from '#/core/net/accountStore'
import { apiRequest, hasFields } from '#/core/net/apiClient'
import { failureOf, type Outcome } from '#/core/net/failure'
import { serverNow } from '#/core/net/serverClock'
import { queuedWrite } from '#/core/net/writeQueue'
import { fieldsOf } from '#/lib/readFields'

const acks = queuedWrite<{ id: number }>('notice.ack', { about: ({ id }) => id, call: ({ id }) => ({ path: `/me/notices/${id}/ack` }) })

/** Marks a notice as read by the user. Notices with an id of 0 or below were made on this phone. */
export function ackNotice(id: number): void {
  useAccountStore.getState().ack(id)
  if (id > 0) void acks.tell({ id })
}

/** Each warning can get one reply while it is active. */
export const canReplyToNotice = ({ kind, clearedAt, appeal }: AccountNotice): boolean => kind === 'warning' && !clearedAt && !appeal

/** Each sanction can be appealed once, except those for endangering children. */
export const mayAppeal = ({ appeal, reason }: Sanction): boolean => !appeal && reason !== 'child'

const askServer = async (json: object) =>
  fieldsOf(await apiRequest('/me/appeals', { method: 'POST', json, once: 'ever', isAnswer: hasFields }))

/** Shows the appeal as sent at once, and removes it if sending fails. */
export async function sendAppeal(sanctionId: number, text: string): Promise<Outcome> {
  const { appeal, attachAppeal } = useAccountStore.getState()
  appeal(sanctionId, text)
  try {
    attachAppeal({ sanctionId }, (await askServer({ sanction_id: sanctionId, body: text.trim() })) as unknown as Appeal)
    return { ok: true }
  } catch (error) {
    attachAppeal({ sanctionId }, null)
    return { ok: false, why: failureOf(error) }
  }
}

/** The same for a reply to a warning. */
export async function sendNoticeReply(noticeId: number, text: string): Promise<Outcome> {
  const { attachAppeal } = useAccountStore.getState()
  attachAppeal({ noticeId }, { id: -1, sanctionId: null, noticeId, body: text.trim(), createdAt: serverNow(), status: 'open' })
  try {
    attachAppeal({ noticeId }, (await askServer({ notice_id: noticeId, body: text })) as unknown as Appeal)
    return { ok: true }
  } catch (error) {
    attachAppeal({ noticeId }, null)
    return { ok: false, why: failureOf(error) }
  }
}
