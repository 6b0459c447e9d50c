import { CloudOff } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Badge } from '#/ui/kit/Badge'
import { Button } from '#/ui/kit/Button'
import { IconTile } from '#/ui/kit/IconTile'
import { asWritten } from '#/ui/text/asWritten'
import type { TicketDraft } from './ticketDrafts'
import { retryTicketDraft } from './ticketsApi'
import { useTicketsStore } from './ticketsStore'
import { ticketErrorKey } from './ticketTexts'

/** A ticket that hasn't reached the server yet. */
export function FailedDraftRow({ draft }: { draft: TicketDraft }) {
  const t = useT()
  const num = useNum()
  const openMax = useTicketsStore(({ meta }) => meta.openMax)
  const [busy, setBusy] = useState(false)
  const error = ticketErrorKey(draft.why ?? '')
  async function retry(): Promise<void> {
    haptic('select')
    setBusy(true)
    await retryTicketDraft(draft)
    setBusy(false)
  }
  return (
    <div className="flex gap-3 px-3 py-3">
      <IconTile tone="danger">
        <CloudOff size={19} />
      </IconTile>
      <div className="min-w-0 flex-1">
        <h3 {...asWritten(draft.subject)} className="h3 wrap-anywhere text-danger">
          {draft.subject}
        </h3>
        {error && <p className="tiny text-pretty text-ink-muted">{t(error, { n: num(openMax) })}</p>}
        <div className="mt-1.5 flex items-center justify-between gap-2">
          <Badge tone="danger">{t('ticket.send.failed')}</Badge>
          <Button variant="ghost" size="sm" loading={busy} onClick={retry}>
            {t('ticket.send.retry')}
          </Button>
        </div>
      </div>
    </div>
  )
}
