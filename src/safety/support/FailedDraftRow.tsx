import { CloudOff } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { Badge } from '#/ui/kit/text/Badge'
import type { TicketDraft } from './ticketDrafts'
import { deleteTicketDraft, retryTicketDraft } from './ticketsApi'
import { useTicketsStore } from './ticketsStore'
import { ticketErrorKey, unsentKey } from './ticketTexts'

interface FailedDraftRowProps {
  draft: TicketDraft
  onEdit: () => void
}

/** A ticket that hasn't reached the server yet. If it won't be sent by itself, the user can delete it, and change what was refused. */
export function FailedDraftRow({ draft, onEdit }: FailedDraftRowProps) {
  const t = useT()
  const num = useNum()
  const openMax = useTicketsStore(({ meta }) => meta.openMax)
  const [busy, setBusy] = useState(false)
  const [ask, question] = useConfirm()
  const error = ticketErrorKey(draft.why)
  async function retry(): Promise<void> {
    haptic('select')
    setBusy(true)
    await retryTicketDraft(draft)
    setBusy(false)
  }
  const remove = () =>
    ask({
      title: t('ticket.draft.delete'),
      text: t('ticket.draft.deleteSub'),
      confirm: t('ticket.draft.deleteYes'),
      danger: true,
      run: () => deleteTicketDraft(draft),
    })
  return (
    <div className="flex gap-3 px-3 py-3">
      <IconTile tone="danger">
        <CloudOff size={19} />
      </IconTile>
      <div className="min-w-0 flex-1">
        <h3 {...langAndDir(draft.subject)} className="h3 wrap-anywhere text-danger">
          {draft.subject}
        </h3>
        {error && <p className="tiny text-pretty text-ink-muted">{t(error, { n: num(openMax) })}</p>}
        <div className="mt-1.5 flex items-center justify-between gap-2">
          <Badge tone="danger">{t(unsentKey(draft))}</Badge>
          <span className="flex">
            {draft.why !== 'waiting' && (
              <Button variant="ghost" size="sm" onClick={remove}>
                {t('ticket.draft.deleteYes')}
              </Button>
            )}
            {draft.why === 'refused' ? (
              <Button variant="ghost" size="sm" onClick={onEdit}>
                {t('ticket.draft.edit')}
              </Button>
            ) : (
              <Button variant="ghost" size="sm" loading={busy} onClick={retry}>
                {t('ticket.send.retry')}
              </Button>
            )}
          </span>
        </div>
        {question}
      </div>
    </div>
  )
}
