import { type AccountNotice, useAccountStore } from '#/core/net/accountStore'
import { apiRequest } from '#/core/net/apiClient'

/** Read and understood. Notices with an id of 0 or below were made on this phone. */
export function ackNotice(id: number): void {
  useAccountStore.getState().ack(id)
  if (id > 0) apiRequest(`/me/notices/${id}/ack`, { method: 'POST' }).catch(() => {})
}

/** A warning may be answered once, while it stands. */
export const canReplyToNotice = ({ kind, clearedAt, appeal }: AccountNotice): boolean => kind === 'warning' && !clearedAt && !appeal

/** Shows the appeal as sent at once, and withdraws it when it did not arrive. */
export async function sendAppeal(sanctionId: number, text: string): Promise<boolean> {
  const { appeal, attachAppeal } = useAccountStore.getState()
  appeal(sanctionId, text)
  try {
    const reply = await apiRequest('/me/appeals', { method: 'POST', json: { sanction_id: sanctionId, body: text.trim() } })
    attachAppeal({ sanctionId }, reply as Parameters<typeof attachAppeal>[1])
    return true
  } catch {
    attachAppeal({ sanctionId }, null)
    return false
  }
}
