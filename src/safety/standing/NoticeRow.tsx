import type { AccountNotice, Appeal } from '#/core/access/accountStore'
import { usePick, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { useWhen } from '#/core/text/useWhen'
import { Badge } from '#/ui/kit/text/Badge'
import { noticeLook } from './noticeLook'
import { canReplyToNotice } from './notices'
import { RecordRow, RowButton } from './RecordRow'

export function NoticeRow({ notice, onReply }: { notice: AccountNotice; onReply?: () => void }) {
  const t = useT()
  const pick = usePick()
  const when = useWhen()
  const { title, body, createdAt, ackedAt, clearedAt, appeal } = notice
  const { Icon, tone } = noticeLook(notice)
  const times = [
    when(createdAt),
    ackedAt && `${t('notice.acked')} ${when(ackedAt)}`,
    clearedAt && `${t('notice.cleared')} ${when(clearedAt)}`,
  ]
  return (
    <RecordRow
      icon={<Icon size={19} />}
      tone={clearedAt ? 'neutral' : tone}
      title={
        <>
          {title && pick(title)}
          {clearedAt && <Badge tone="success">{t('notice.cleared')}</Badge>}
        </>
      }
      text={body && pick(body)}
    >
      <p className="tiny text-ink-muted">{times.filter(Boolean).join(' · ')}</p>
      {appeal && <Reply appeal={appeal} />}
      {onReply && canReplyToNotice(notice) && <RowButton onClick={onReply}>{t('notice.reply')}</RowButton>}
    </RecordRow>
  )
}

function Reply({ appeal: { body, status, reply } }: { appeal: Appeal }) {
  const t = useT()
  const pick = usePick()
  return (
    <div className="mt-1 flex w-full flex-col gap-1 border-brand/40 border-s-2 ps-3">
      <p className="tiny font-bold text-ink-muted">{t('notice.reply.yours')}</p>
      <p {...langAndDir(body)} className="whitespace-pre-line">
        {body}
      </p>
      <p className="small text-ink-muted">{t(`notice.reply.${status}`)}</p>
      {reply && (
        <>
          <p className="tiny mt-1 font-bold text-ink-muted">{t('notice.reply.team')}</p>
          <p {...langAndDir(pick(reply))} className="whitespace-pre-line">
            {pick(reply)}
          </p>
        </>
      )}
    </div>
  )
}
