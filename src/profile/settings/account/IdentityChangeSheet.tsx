/*
 * Adds or changes an email address by sending a code to it and checking that code. The flow is
 * address, confirmation, code: a stored sent code decides which step is shown, so a reopened sheet
 * can continue at the code. The confirmation comes before sending because a correct code can merge
 * two accounts. The result then goes up from the code step, which knows nothing of the mode, to
 * the step that updates or reloads the session and tells the caller whether accounts were merged.
 */
import { useEffect, useRef, useState } from 'react'
import { CODE_ERRORS, needsNewCode, sendingError } from '#/account/signIn/signInFlow'
import { useSecondsUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useDigits, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, isTemporary } from '#/core/net/request/failure'
import { sendBeforeLeaving } from '#/core/session/leaving'
import { resyncSession } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import type { SignInIdentity } from '#/core/signIn/identity'
import type { SentCode } from '#/core/signIn/signInApi'
import { normalizeEmail } from '#/core/signIn/typedIdentity'
import { type ChannelOutcome, findChannelCode, requestChannelCode, verifyChannelCode } from '#/profile/settings/account/channelApi'
import { Remaining } from '#/safety/leaving/Remaining'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'
import { OtpInput } from '#/ui/kit/fields/OtpInput'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'

const CODE_LENGTH = 6
/**
 * checkCode looks up the reason of a failed check here, so each reason that verifyChannelCode can
 * return needs an entry. The two added ones go beyond the errors of the normal sign-in.
 */
const ERRORS = { ...CODE_ERRORS, restricted: FAILURE_TEXTS.restricted, closed: 'account.channel.closed' } as const

/** A new address for signing in, or a recovery address in case the phone number is lost. */
export type IdentityChange = 'identity' | 'recovery'

interface IdentityChangeProps {
  mode: IdentityChange
  /** `merged`: the address belonged to another account, and the two are one now. */
  onDone: (merged: boolean) => void
}

export function IdentityChangeSheet({ open, onClose, ...change }: IdentityChangeProps & { open: boolean; onClose: () => void }) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t(change.mode === 'identity' ? 'account.email.change' : 'account.recovery.add')}>
      <Steps {...change} />
    </Sheet>
  )
}

function Steps({ mode, onDone }: IdentityChangeProps) {
  const t = useT()
  // The phone may end the app while the user reads their mail.
  const [sentCode, setSentCode] = useState(() => findChannelCode())
  // Starts with the address of a pending code, so that going back from the code step offers it for
  // correction instead of an empty field.
  const [address, setAddress] = useState(sentCode?.sentTo.value ?? '')
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<TextKey | null>(null)
  const [ask, question] = useConfirm()
  /** After the user has closed the sheet, no code must be sent. */
  const isGone = useRef(false)
  useEffect(() => {
    // Needed although the ref starts as false: in development, React's Strict Mode runs the
    // cleanup and then the effect again with the same ref, which would otherwise stay true and
    // block sending.
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])
  // Falsy while the text isn't a usable address, which disables the button. The field keeps the
  // text as typed, but only this form is sent.
  const value = normalizeEmail(address)

  async function sendCode(target: SignInIdentity): Promise<void> {
    setBusy(true)
    setError(null)
    // The second argument tells a repeated request from a first one. It is true when the code step
    // asks for another code, and false after "back", which clears `sentCode`.
    const sent = await requestChannelCode(target, sentCode !== null)
    setBusy(false)
    // Reads the sent code back through the same function that supplies the initial state, so both
    // paths show the same data. If sending fails, `sentCode` is left alone: a failed resend stays
    // on the code step and shows its error there.
    if (sent.ok) setSentCode(findChannelCode(target.value))
    else setError(sendingError(sent))
  }

  // Gets the address that the code was sent to, not the field's current text, so only a verified
  // address reaches the session.
  function saveIdentity(target: SignInIdentity, { merged = false }: ChannelOutcome & { ok: true }): void {
    const { setRecovery, setIdentity } = useSessionStore.getState()
    // This phone is now signed in to the other account, whose data it lacks.
    if (merged) void resyncSession()
    else if (mode === 'recovery') setRecovery(target)
    else setIdentity(target)
    onDone(merged)
  }

  /** Entering the right code may merge this account into another at once, so the user must confirm before a code is sent. */
  async function confirmAndSend(): Promise<void> {
    // Submitting the form leads here as well as tapping the button, so the checks are repeated
    // instead of relying on the button's state.
    if (!value || busy) return
    setBusy(true)
    // A merge would affect data that is only on this phone, so it is sent first. What couldn't be
    // sent is listed in the question.
    const unsentData = await sendBeforeLeaving({ joins: true })
    if (isGone.current) return
    // Ends the loading state while the question is open; sendCode sets it again. Cancelling sends
    // nothing and leaves the address in the form.
    setBusy(false)
    const isConfirmed = await ask({
      title: t('account.merge.ask'),
      text: (
        <>
          <span className="block pb-3">{t('account.merge.ask.sub')}</span>
          <Remaining left={unsentData} joins />
        </>
      ),
      confirm: t('auth.cta.continue'),
    })
    if (isConfirmed) await sendCode({ channel: 'email', value })
  }

  // Resending calls sendCode directly, without asking about a merge again, because the user agreed
  // before the first code went to this address.
  if (sentCode)
    return (
      <CodeStep
        {...sentCode}
        sending={busy}
        sendError={error}
        onResend={() => sendCode(sentCode.sentTo)}
        onBack={() => {
          // The error belongs to the address being left, so the form must not show it.
          setError(null)
          setSentCode(null)
        }}
        onDone={(result) => saveIdentity(sentCode.sentTo, result)}
      />
    )
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault()
        void confirmAndSend()
      }}
    >
      <p className="text-ink-muted">{t(mode === 'identity' ? 'account.email.change.body' : 'account.recovery.body')}</p>
      <Input
        ltr
        autoFocus
        type="email"
        inputMode="email"
        autoComplete="email"
        aria-label={t('account.recovery.label')}
        placeholder={t('auth.email.placeholder')}
        value={address}
        error={error ? t(error) : undefined}
        onChange={(event) => {
          setAddress(event.target.value)
          setError(null)
        }}
      />
      <p className="small rounded-field bg-surface-2 px-4 py-3 text-ink-muted">{t('account.merge.note')}</p>
      <Button variant="primary" size="lg" block disabled={!value} loading={busy} onClick={confirmAndSend}>
        {t('auth.cta.continue')}
      </Button>
      {question}
    </form>
  )
}

interface CodeStepProps extends SentCode {
  sending: boolean
  sendError: TextKey | null
  onResend: () => Promise<void>
  onBack: () => void
  onDone: (result: ChannelOutcome & { ok: true }) => void
}

function CodeStep({ sentTo, resendAt, isRepeated, sending, sendError, onResend, onBack, onDone }: CodeStepProps) {
  const t = useT()
  const digits = useDigits()
  const wait = useSecondsUntil(resendAt)
  const [code, setCode] = useState('')
  const [error, setError] = useState<TextKey | null>(null)
  const [checking, setChecking] = useState(false)
  // A ref changes at once, while `checking` changes only with the next render. Two calls before
  // that render would both see `checking` as false and send the code twice.
  const running = useRef(false)

  // Runs by itself when the last digit is entered, or from the retry button. That button needs an
  // error and all 6 digits, so it appears after a temporary failure, but not after a wrong code,
  // which empties the field.
  async function checkCode(whole: string): Promise<void> {
    if (running.current) return
    running.current = true
    setChecking(true)
    setError(null)
    const result = await verifyChannelCode(sentTo, whole)
    running.current = false
    setChecking(false)
    haptic(result.ok ? 'success' : 'warning')
    if (result.ok) return onDone(result)
    // After a temporary failure, the code wasn't checked.
    if (!isTemporary(result.why)) setCode('')
    setError(ERRORS[result.why])
  }

  // An error from checking goes before one from sending. The resend button clears the former
  // first, so a failed resend becomes visible.
  const shownError = error ?? sendError
  const isNeeded = needsNewCode(error)
  return (
    <div className="flex flex-col items-center gap-4 text-center">
      <p>{t(isRepeated ? 'auth.code.sentAgain' : 'auth.code.sent')}</p>
      <bdi dir="ltr" className="break-all rounded-field bg-brand-soft px-3.5 py-0.5 font-medium text-brand">
        {sentTo.value}
      </bdi>
      <OtpInput
        autoFocus
        length={CODE_LENGTH}
        label={t('auth.code.label')}
        value={code}
        error={error === 'auth.code.wrong'}
        disabled={checking}
        onChange={(typed) => {
          setCode(typed)
          // An empty value leaves the error standing; it goes away when the user types again.
          if (typed) setError(null)
        }}
        onComplete={checkCode}
      />
      <p role="status" className="small min-h-5 text-danger">
        {shownError && t(shownError)}
      </p>
      {error && code.length === CODE_LENGTH && (
        <Button variant="tonal" onClick={() => checkCode(code)}>
          {t('common.retry')}
        </Button>
      )}
      <div className="flex flex-col">
        <Button
          variant={isNeeded ? 'primary' : 'ghost'}
          className={wait > 0 ? 'text-ink-faint disabled:opacity-100' : undefined}
          disabled={wait > 0 || sending || checking}
          onClick={async () => {
            setCode('')
            setError(null)
            await onResend()
          }}
        >
          {wait > 0 ? t('auth.code.resendIn', { n: digits(wait) }) : t(isNeeded ? 'auth.code.new' : 'auth.code.resend')}
        </Button>
        <Button variant="ghost" onClick={onBack}>
          {t('account.channel.back')}
        </Button>
      </div>
    </div>
  )
}
