import { useEffect } from 'react'
import { openWarnings } from '#/core/access/accountNotices'
import { useAccountStore } from '#/core/access/accountStore'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { useWhen } from '#/core/text/useWhen'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useBackClose } from '#/ui/navigation/backStack'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { noticeLook } from './noticeLook'
import { ackNotice, canReplyToNotice } from './notices'

const stay = () => {}

/** Shows the moderators' messages, the oldest first, until the user has acknowledged them. */
export function NoticeSheet() {
  const t = useT()
  const pick = usePick()
  const when = useWhen()
  const navigate = useNavigate()
  const notice = useAccountStore(({ notices, banned }) => (banned ? undefined : openWarnings(notices)[0]))
  const sanctions = useAccountStore((account) => account.sanctions)
  const id = notice?.id
  const open = useWhenFree('warning', id !== undefined)
  const shown = open ? id : null
  useBackClose(open, stay)
  useEffect(() => {
    if (shown !== null) haptic('warning')
  }, [shown])
  if (!notice) return <Sheet open={false} onClose={stay} title={undefined} />

  const { title, body, createdAt, ref, sanctionId } = notice
  const words = body ? pick(body) : ''
  const { Icon, tone } = noticeLook(notice)
  const isFinal = sanctions.some((sanction) => sanction.id === sanctionId && sanction.reason === 'child')
  const leads = [
    ref?.kind === 'post' && { label: t('notice.seeContent'), to: `/post/${ref.id}` },
    canReplyToNotice(notice) && { label: t('notice.reply'), to: `/settings/account?reply=${notice.id}` },
    sanctionId && !isFinal && { label: t('sanction.appeal'), to: `/settings/account?appeal=${sanctionId}` },
  ].filter((lead) => !!lead)
  return (
    <Sheet
      open={open}
      locked
      onClose={stay}
      title={title && pick(title)}
      header={null}
      // Keeps the page behind the sheet from reacting to touches.
      backdropClassName="pointer-events-auto"
      footer={
        <div data-fresh={notice.id} className="flex flex-col gap-2">
          <Button variant="primary" size="lg" block onClick={() => ackNotice(notice.id)}>
            {t('notice.ack')}
          </Button>
          {leads.map(({ label, to }) => (
            <Button
              key={to}
              size="lg"
              block
              onClick={() => {
                ackNotice(notice.id)
                navigate(to)
              }}
            >
              {label}
            </Button>
          ))}
        </div>
      }
    >
      <div className="flex flex-col items-center gap-2 text-center">
        <IconTile tone={tone} className="mb-1 size-16 rounded-full">
          <Icon size={30} />
        </IconTile>
        <p className="tiny text-ink-muted">{when(createdAt)}</p>
        <h2 className="h2 text-balance">{title && pick(title)}</h2>
        <p {...langAndDir(words)} className="whitespace-pre-line text-pretty">
          {words}
        </p>
        <p className="small mt-1 text-balance text-ink-muted">{t('notice.rules')}</p>
      </div>
    </Sheet>
  )
}
