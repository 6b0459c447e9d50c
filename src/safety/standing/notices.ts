import { type AccountNotice, type Appeal, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { failureOf, type Outcome } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'

const acks = queuedWrite<{ id: number }>('notice.ack', {
  changes: [],
  dedupeKey: ({ id }) => id,
  call: ({ id }) => ({ path: `/me/notices/${id}/ack` }),
  onRefused: null,
})

/** Marks a notice as read by the user. Notices with an id of 0 or below were made on this phone. */
export function ackNotice(id: number): void {
  useAccountStore.getState().ack(id)
  if (id > 0) void acks.enqueue({ id })
}

/** Each warning can get one reply while it is active. */
export const canReplyToNotice = ({ kind, clearedAt, appeal }: AccountNotice): boolean => kind === 'warning' && !clearedAt && !appeal

/** Each sanction can be appealed once, except those for endangering children. */
export const canAppeal = ({ appeal, reason }: Sanction): boolean => !appeal && reason !== 'child'

/** Stored only once the server has responded. If the app ended during the request, the user could otherwise never try again. */
async function postAppeal(target: { sanctionId: number } | { noticeId: number }, json: object): Promise<Outcome> {
  try {
    const appeal = await apiRequest('/me/appeals', { method: 'POST', changes: ['account'], json, once: true, isValidResponse: hasFields })
    useAccountStore.getState().attachAppeal(target, appeal as Appeal)
    return { ok: true }
  } catch (error) {
    return { ok: false, why: failureOf(error) }
  }
}
export const sendAppeal = (sanctionId: number, text: string): Promise<Outcome> =>
  postAppeal({ sanctionId }, { sanction_id: sanctionId, body: text.trim() })

/** Replies to a warning. */
export const sendNoticeReply = (noticeId: number, text: string): Promise<Outcome> =>
  postAppeal({ noticeId }, { notice_id: noticeId, body: text.trim() })
