import { LogOut, ShieldAlert } from 'lucide-react'
import { useId, useState } from 'react'
import { type BanInfo, useAccountStore } from '#/core/access/accountStore'
import { PRIVACY_MAIL } from '#/core/build/addresses'
import { haptic } from '#/core/device/haptics'
import { useKeyboardInsets } from '#/core/device/keyboard'
import { useLocale, usePick, useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, type Failure } from '#/core/net/request/failure'
import { signOut } from '#/core/session/signOut'
import { useHasSession } from '#/core/session/tokens'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { formatDay } from '#/core/text/dates'
import { useWhen } from '#/core/text/useWhen'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { useAskToLeave } from '../leaving/useAskToLeave'
import { APPEAL_MAX_CHARS, APPEAL_MIN_CHARS, sendBanAppeal } from './banAppeal'

/** The only screen that a banned user sees. */
export function BanScreen() {
  const t = useT()
  const locale = useLocale()
  const when = useWhen()
  const ban = useAccountStore((account) => account.banned)
  const isSignedIn = useHasSession()
  const [leaving, setLeaving] = useState(false)
  const [mayLeave, question] = useAskToLeave()
  // The root does this only for the app itself.
  useKeyboardInsets()
  if (!ban) return null

  async function leaveAccount(): Promise<void> {
    // The ban answered a sign-in.
    if (!isSignedIn) return useAccountStore.getState().setBanned(null)
    setLeaving(true)
    if (await mayLeave()) await signOut('signOut')
    else setLeaving(false)
  }
  return (
    <main className="fixed inset-x-0 top-0 bottom-(--kv-kb) overflow-y-auto bg-bg px-6 pt-[calc(var(--kv-safe-top)+48px)] pb-[calc(var(--kv-safe-bottom)+24px)]">
      <div className="mx-auto flex min-h-full max-w-md flex-col gap-6">
        <header className="flex flex-col items-center gap-4 text-center">
          <span className="grid size-20 place-items-center rounded-full bg-danger-soft text-danger">
            <ShieldAlert aria-hidden="true" size={38} strokeWidth={1.75} />
          </span>
          <div>
            <h1 className="h1">{t('banned.title')}</h1>
            <p className="body text-ink-muted">
              {ban.until === null ? t('banned.forever') : t('banned.until', { until: when(ban.until) })}
            </p>
          </div>
        </header>
        <dl className="small divide-y divide-line rounded-card bg-surface px-4 shadow-elev-1">
          <Line label={t('banned.reasonLabel')} value={t(builtKey(`sanction.reason.${ban.reason}`)) ?? t('sanction.reason.other')} />
          <Line label={t('banned.atLabel')} value={formatDay(ban.at, locale)} />
        </dl>
        <Appeal ban={ban} />
        <p className="small text-center text-pretty text-ink-muted">{t('banned.delete', { mail: PRIVACY_MAIL })}</p>
        <Button
          variant="ghost"
          block
          icon={<LogOut aria-hidden="true" size={18} className="mirror" />}
          className="mt-auto"
          loading={leaving}
          onClick={leaveAccount}
        >
          {t(isSignedIn ? 'banned.signOut' : 'banned.signIn')}
        </Button>
        {question}
      </div>
    </main>
  )
}

const Line = ({ label, value }: { label: string; value: string }) => (
  <div className="flex justify-between gap-4 py-3">
    <dt className="text-ink-muted">{label}</dt>
    <dd className="text-end font-medium">{value}</dd>
  </div>
)

function Appeal({ ban }: { ban: BanInfo }) {
  const t = useT()
  const pick = usePick()
  const [{ text }, write] = useFormDraft('ban', { text: '' })
  const [error, setError] = useState<Failure | null>(null)
  const [busy, setBusy] = useState(false)

  async function sendAppealText() {
    haptic('medium')
    setBusy(true)
    const sent = await sendBanAppeal(text)
    setBusy(false)
    setError(sent.ok ? null : sent.why)
    if (sent.ok) dropFormDraft('ban', { text })
    else haptic('warning')
  }

  if (ban.reason === 'child') return <p className="body text-center text-ink-muted">{t('banned.noAppeal')}</p>
  if (!ban.appeal)
    return <AppealForm text={text} busy={busy} trouble={error} onChange={(next) => write({ text: next })} onSend={sendAppealText} />
  const { status, reply } = ban.appeal
  return (
    <p
      className={cn('body rounded-card px-4 py-3', status === 'rejected' ? 'bg-surface-2 text-ink-muted' : 'bg-success-soft text-success')}
    >
      {t(status === 'open' ? 'banned.appeal.sent' : `sanction.appeal.${status}`)} {reply && pick(reply)}
    </p>
  )
}

interface AppealFormProps {
  text: string
  busy: boolean
  /** Why the last attempt failed. */
  trouble: Failure | null
  onChange: (text: string) => void
  onSend: () => void
}

function AppealForm({ text, busy, trouble, onChange, onSend }: AppealFormProps) {
  const t = useT()
  const field = useId()
  return (
    <div className="flex flex-col gap-3">
      <label htmlFor={field} className="h3">
        {t('banned.appeal.label')}
      </label>
      <TextArea
        id={field}
        rows={5}
        minLength={APPEAL_MIN_CHARS}
        maxLength={APPEAL_MAX_CHARS}
        value={text}
        readOnly={busy}
        placeholder={t('banned.appeal.ph')}
        onChange={(event) => onChange(event.target.value)}
      />
      <Button variant="primary" size="lg" block loading={busy} disabled={text.trim().length < APPEAL_MIN_CHARS} onClick={onSend}>
        {t('banned.appeal.send')}
      </Button>
      {trouble ? (
        <p role="alert" className="small text-center text-danger">
          {t(trouble === 'refused' ? 'banned.appeal.refused' : FAILURE_TEXTS[trouble])}
        </p>
      ) : (
        <p className="small text-center text-ink-muted">{t('banned.appeal.note')}</p>
      )}
    </div>
  )
}
