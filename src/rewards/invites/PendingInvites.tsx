import { Check, ChevronRight } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { needText, unmetConditions } from './inviteConditions'
import { type InvitedPerson, useInviteStore } from './inviteStore'

const SHOWN = 5

/** Invited friends who haven't met the conditions yet. */
export function PendingInvites() {
  const t = useT()
  const num = useNum()
  const waiting = useInviteStore(({ invited }) => invited).filter(({ state }) => state !== 'qualified')
  if (!waiting.length) return null
  return (
    <Card className="p-4">
      <h3 className="h3">{t('invite.pending.title')}</h3>
      <p className="small text-pretty text-ink-muted">{t('invite.pending.lead', { n: num(waiting.length) })}</p>
      <ul className="mt-1.5 flex flex-col">
        {waiting.slice(0, SHOWN).map((row) => (
          <PendingInviteRow key={row.id} row={row} />
        ))}
      </ul>
      {waiting.length > SHOWN && (
        <p className="tiny mt-2.5 text-ink-muted">{t('invite.pending.more', { n: num(waiting.length - SHOWN) })}</p>
      )}
    </Card>
  )
}

function PendingInviteRow({ row: { name, username, state, progress } }: { row: InvitedPerson }) {
  const t = useT()
  const navigate = useNavigate()
  const num = useNum()
  const minLevel = useInviteStore((invites) => invites.minLevel)
  const [unmet] = unmetConditions(progress)
  const text = needText(unmet ?? '') ?? 'invite.mine.waiting'
  return (
    <li>
      {/* The row's number may be that of the invitation. */}
      <PlainButton
        className="flex min-h-11 w-full items-center gap-2.5 text-start"
        feel="select"
        disabled={!username}
        onClick={() => navigate(`/u/${username}`)}
      >
        <ConditionMark done={!unmet} />
        <bdi {...langAndDir(name)} className="min-w-0 flex-1 truncate">
          {name?.trim() || t('invite.pending.someone')}
        </bdi>
        <span className="tiny shrink-0 text-ink-muted">
          {state === 'pending_review'
            ? t('invite.pending.review')
            : t(text, { at: num(progress.level || 1), need: num(progress.need || minLevel) })}
        </span>
        {username && <ChevronRight size={16} aria-hidden="true" className="mirror shrink-0 text-ink-muted" />}
      </PlainButton>
    </li>
  )
}

export const ConditionMark = ({ done }: { done: boolean }) => (
  <span
    aria-hidden="true"
    className={cn(
      'grid size-5 shrink-0 place-items-center rounded-full',
      done ? 'bg-brand text-on-brand' : 'border-[1.5px] border-line-strong',
    )}
  >
    {done && <Check size={13} strokeWidth={3} />}
  </span>
)
