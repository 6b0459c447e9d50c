import { type AccountNotice, type Appeal, type Sanction, useAccountStore } from '#/core/net/accountStore'
import { apiRequest, isTold } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { serverNow } from '#/core/net/serverClock'
import { fieldsOf } from '#/lib/readFields'

const acks = deedKind<{ id: number }>('notice.ack', { about: ({ id }) => id, call: ({ id }) => ({ path: `/me/notices/${id}/ack` }) })

/** Read and understood. Notices with an id of 0 or below were made on this phone. */
export function ackNotice(id: number): void {
  useAccountStore.getState().ack(id)
  if (id > 0) void acks.tell({ id })
}

/** A warning may be answered once, while it stands. */
export const canReplyToNotice = ({ kind, clearedAt, appeal }: AccountNotice): boolean => kind === 'warning' && !clearedAt && !appeal

/** One appeal each, and none where children were in danger. */
export const mayAppeal = ({ appeal, reason }: Sanction): boolean => !appeal && reason !== 'child'

const askServer = async (json: object) =>
  fieldsOf(await apiRequest('/me/appeals', { method: 'POST', json, once: 'ever', isAnswer: isTold }))

/** Shows the appeal as sent at once, and withdraws it when it did not arrive. */
export async function sendAppeal(sanctionId: number, text: string): Promise<boolean> {
  const { appeal, attachAppeal } = useAccountStore.getState()
  appeal(sanctionId, text)
  try {
    attachAppeal({ sanctionId }, (await askServer({ sanction_id: sanctionId, body: text.trim() })) as unknown as Appeal)
    return true
  } catch {
    attachAppeal({ sanctionId }, null)
    return false
  }
}

/** The same for an answer to a warning. */
export async function sendNoticeReply(noticeId: number, text: string): Promise<boolean> {
  const { attachAppeal } = useAccountStore.getState()
  attachAppeal({ noticeId }, { id: -1, sanctionId: null, noticeId, body: text.trim(), createdAt: serverNow(), status: 'open' })
  try {
    attachAppeal({ noticeId }, (await askServer({ notice_id: noticeId, body: text })) as unknown as Appeal)
    return true
  } catch {
    attachAppeal({ noticeId }, null)
    return false
  }
}
