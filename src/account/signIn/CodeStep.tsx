import { ArrowRight, MailSearch } from 'lucide-react'
import { useState } from 'react'
import { useSecondsUntil } from '#/core/clock/useNow'
import { useDigits, useT } from '#/core/i18n/hooks'
import { maskIdentity } from '#/core/signIn/identity'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { OtpInput } from '#/ui/kit/fields/OtpInput'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { HelpLine } from './HelpLine'
import { RecoveryCodeField } from './RecoveryCodeField'
import { checkCode, checkSecondFactor, needsNewCode, sendAgain, stepBack, typeCode, useSignInFlow } from './signInFlow'
import { WelcomeMark } from './WelcomeMark'

const CODE_LENGTH = 6

export function CodeStep() {
  const t = useT()
  const { sentTo, returns, isRepeated } = useSignInFlow()
  if (!sentTo) return null
  const byMail = sentTo.channel === 'email'
  return (
    <div className="flex flex-1 flex-col items-center gap-4 pt-2">
      {/* In full, because the user may have mistyped it. */}
      <CodeHeading
        line={t(isRepeated ? 'auth.code.sentAgain' : 'auth.code.sent')}
        address={returns ? maskIdentity(sentTo) : sentTo.value}
      />
      <CodeBoxes onComplete={checkCode} />
      <ResendButton />
      {byMail && <SpamNote />}
      <BackButton label={t(byMail ? 'auth.code.changeEmail' : 'auth.code.change')} />
      <HelpLine />
    </div>
  )
}

export function SecondStep() {
  const t = useT()
  const second = useSignInFlow((flow) => flow.second)
  const [lostApp, setLostApp] = useState(false)
  const byApp = second?.method === 'totp'
  return (
    <div className="flex flex-1 flex-col items-center gap-4 pt-2">
      <CodeHeading
        line={t(lostApp ? 'security.totp.recoveryLabel' : byApp ? 'auth.second.totp' : 'auth.second.sent')}
        address={second?.masked}
      />
      {lostApp ? <RecoveryBox /> : <CodeBoxes onComplete={checkSecondFactor} />}
      {byApp && (
        <Button
          variant="ghost"
          onClick={() => {
            typeCode('')
            setLostApp(!lostApp)
          }}
        >
          {t(lostApp ? 'security.totp.useApp' : 'security.totp.useRecovery')}
        </Button>
      )}
      {!byApp && <ResendButton />}
      {second?.method === 'email' && <SpamNote />}
      <BackButton label={t('auth.password.again')} />
      <HelpLine />
    </div>
  )
}

/** Field for one of the recovery codes, which replace the authenticator app. */
function RecoveryBox() {
  const t = useT()
  const { code, codeError, status } = useSignInFlow()
  if (status === 'welcome') return <WelcomeMark />
  return (
    <RecoveryCodeField
      value={code}
      onChange={typeCode}
      busy={status === 'checking'}
      error={codeError && t(codeError === 'auth.code.wrong' ? 'security.totp.recoveryWrong' : codeError)}
      action={t('auth.cta.continue')}
      onSend={checkSecondFactor}
    />
  )
}

const CodeHeading = ({ line, address }: { line: string; address: string | null | undefined }) => (
  <div className="flex flex-col items-center gap-1.5 text-center">
    <h2 className="h2 text-balance">{line}</h2>
    {address && (
      <span dir="ltr" className="break-all rounded-field bg-brand-soft px-3.5 py-0.5 font-medium text-brand">
        {address}
      </span>
    )}
  </div>
)

function CodeBoxes({ onComplete }: { onComplete: (code: string) => void }) {
  const t = useT()
  const { code, codeError, status } = useSignInFlow()
  const closed = status !== 'idle'
  return (
    <div className="flex max-w-full flex-col gap-1.5">
      <div className={cn('transition duration-200 ease-kv', closed && 'opacity-45')}>
        <OtpInput
          autoFocus={!closed}
          length={CODE_LENGTH}
          label={t('auth.code.label')}
          value={code}
          error={!!codeError && !code}
          onChange={typeCode}
          onComplete={onComplete}
        />
      </div>
      <div role="status" className="small grid min-h-8 place-items-center text-center">
        {status === 'welcome' && <WelcomeMark />}
        {status === 'checking' && (
          <span className="flex items-center gap-2 text-ink-muted">
            <Spinner />
            {t('auth.code.checking')}
          </span>
        )}
        {codeError && <span className="text-danger">{t(codeError)}</span>}
      </div>
      {status === 'idle' && code.length === CODE_LENGTH && (
        <Button variant="tonal" className="mx-auto" onClick={() => onComplete(code)}>
          {t('common.retry')}
        </Button>
      )}
    </div>
  )
}

function SpamNote() {
  const t = useT()
  return (
    <aside className="hide-on-keyboard flex w-full items-start gap-3 rounded-card bg-surface-2 p-4">
      <MailSearch aria-hidden="true" size={20} className="mt-0.5 shrink-0 text-brand" />
      <div className="small">
        <h3 className="font-medium">{t('auth.spam.title')}</h3>
        <p className="text-ink-muted">{t('auth.spam.body')}</p>
      </div>
    </aside>
  )
}

function ResendButton() {
  const t = useT()
  const digits = useDigits()
  const { status, sending, resendAt, identityError, codeError } = useSignInFlow()
  const wait = useSecondsUntil(resendAt)
  const isNeeded = needsNewCode(codeError)
  return (
    <div className="flex flex-col items-center text-center">
      <Button
        variant={isNeeded ? 'primary' : 'ghost'}
        className={wait > 0 ? 'text-ink-faint disabled:opacity-100' : undefined}
        disabled={status !== 'idle' || wait > 0}
        loading={sending}
        onClick={sendAgain}
      >
        {wait > 0 ? t('auth.code.resendIn', { n: digits(wait) }) : t(isNeeded ? 'auth.code.new' : 'auth.code.resend')}
      </Button>
      {identityError && (
        <p role="alert" className="small text-danger">
          {t(identityError)}
        </p>
      )}
    </div>
  )
}

export const BackButton = ({ label }: { label: string }) => (
  <Button
    variant="ghost"
    className="mt-auto"
    icon={<ArrowRight aria-hidden="true" size={18} className="-scale-x-100 rtl:scale-x-100" />}
    onClick={stepBack}
  >
    {label}
  </Button>
)
