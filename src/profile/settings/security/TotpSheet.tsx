/*
 * Asks the user for one code and passes it to one of three server calls, chosen by `mode`. The
 * outer sheet holds the busy flag, because it must refuse to close during a call, and the inner
 * form holds the code, the error and the key. When turning the authenticator on, the form first
 * loads a key, and the code field stays disabled until that has arrived. Success goes to `onDone`
 * with a translated message, while a failure is both shown in the form and passed to `onFailed`.
 */
import { useEffect, useState } from 'react'
import { RecoveryCodeField } from '#/account/signIn/RecoveryCodeField'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, isTemporary } from '#/core/net/request/failure'
import {
  confirmTotp,
  disableTotp,
  redeemRecoveryCode,
  type SecurityFailure,
  type SecurityState,
  setupTotp,
} from '#/profile/settings/security/securityApi'
import { Button } from '#/ui/kit/buttons/Button'
import { OtpInput } from '#/ui/kit/fields/OtpInput'
import { QrCode } from '#/ui/kit/pictures/QrCode'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Sheet } from '#/ui/kit/sheets/Sheet'

/** `new`: creates new recovery codes. */
export type TotpMode = 'on' | 'off' | 'new'

/**
 * All three take a code and resolve to a `SecurityOutcome`, so `submitCode` can treat every mode
 * alike.
 */
const CALLS = { on: confirmTotp, off: disableTotp, new: redeemRecoveryCode }
const MESSAGES: Record<TotpMode, TextKey> = {
  on: 'security.totp.enabled',
  off: 'security.totp.disabled',
  new: 'security.recovery.made',
}
/** `lost`: the response to a request for new recovery codes. */
type Error = SecurityFailure['why'] | 'lost'
/**
 * The spread comes first so that the entries below it win if a key occurs in both. `weak` is what
 * securityApi makes of status 422, which for a code means the same to the user as a wrong one.
 */
const ERRORS: Record<Error, TextKey> = {
  ...FAILURE_TEXTS,
  wrong: 'security.totp.wrong',
  weak: 'security.totp.wrong',
  state: 'security.state',
  attempts: 'security.attempts',
  'locked-admin': 'security.totp.locked',
  lost: 'security.recovery.lost',
}
/**
 * Recovery codes pass through `submitCode` too, so this is also the shortest text accepted there.
 */
const CODE_LENGTH = 6

interface TotpSheetProps {
  /** The sheet is open while this is set. */
  mode: TotpMode | null
  onClose: () => void
  onDone: (security: SecurityState, message: string, codes?: string[]) => void
  onFailed: (failure: SecurityFailure) => void
}

/** Turns two-step verification on or off, or creates new recovery codes. Each requires a code first. */
export function TotpSheet({ mode, onClose, ...handlers }: TotpSheetProps) {
  const t = useT()
  const [busy, setBusy] = useState(false)
  return (
    // The response may contain new recovery codes, or say that the old ones are lost.
    <Sheet open={mode !== null} onClose={() => busy || onClose()} title={t(mode === 'new' ? 'security.recovery.new' : 'security.totp')}>
      {mode && <Form key={mode} mode={mode} busy={busy} onBusy={setBusy} {...handlers} />}
    </Sheet>
  )
}

interface FormProps extends Omit<TotpSheetProps, 'mode' | 'onClose'> {
  mode: TotpMode
  busy: boolean
  onBusy: (busy: boolean) => void
}

function Form({ mode, busy, onBusy, onDone, onFailed }: FormProps) {
  const t = useT()
  const [setup, setSetup] = useState<{ uri: string; secret: string } | null>(null)
  const [code, setCode] = useState('')
  const [lostApp, setLostApp] = useState(false)
  const [error, setError] = useState<Error | null>(null)
  /** Attempts to load the key for the authenticator app. */
  const [tries, setTries] = useState(0)
  // True until the key has arrived. It also decides whether a retry loads the key or sends the
  // code.
  const lacksKey = mode === 'on' && !setup
  const message = error && t(error === 'wrong' && lostApp ? 'security.totp.recoveryWrong' : ERRORS[error])

  // biome-ignore lint/correctness/useExhaustiveDependencies: `tries` repeats the request
  useEffect(() => {
    if (mode !== 'on') return
    // Each run of the effect has its own flag. After a retry, a mode change or closing, a late
    // response to the earlier run neither sets state nor calls `onFailed`.
    let current = true
    void setupTotp().then((made) => {
      if (!current) return
      // Only a failure has `why`. The key may be one that `setupTotp` has kept from an earlier
      // opening.
      if (!('why' in made)) return setSetup(made)
      setError(made.why)
      onFailed(made)
    })
    return () => {
      current = false
    }
  }, [mode, tries])

  function changeCode(text: string): void {
    setCode(text)
    // Emptying the field leaves the message in place; the next character typed removes it.
    if (text) setError(null)
  }
  async function submitCode(whole: string): Promise<void> {
    // The code is an argument because `code` in this closure may still lack the character just
    // typed. Five characters are ignored, six are sent.
    if (busy || whole.length < CODE_LENGTH) return
    onBusy(true)
    const result = await CALLS[mode](whole)
    // The flag lives in the parent and outlasts this form. Left set, it would keep the sheet from
    // closing.
    onBusy(false)
    haptic(result.ok ? 'success' : 'error')
    if (result.ok) return onDone(result.security, t(MESSAGES[mode]), result.codes)
    // After other failures the code stays, because the retry button sends it again and needs it
    // complete.
    if (result.why === 'wrong') setCode('')
    // For new codes, an unsure `offline` becomes `lost`, since the old codes may already be
    // replaced. A sure `offline` keeps its own text.
    setError(mode === 'new' && result.isUnsure ? 'lost' : result.why)
    onFailed(result)
  }

  function retryStep(): void {
    setError(null)
    // Changing `tries`, say from 0 to 1, runs the effect again.
    if (lacksKey) setTries(tries + 1)
    else void submitCode(code)
  }

  return (
    <div className="flex flex-col items-center gap-4 text-center">
      {mode === 'on' && (
        <>
          <p className="text-ink-muted">{t('security.totp.scan')}</p>
          {setup ? <Key {...setup} /> : !error && <Spinner />}
        </>
      )}
      {lostApp ? (
        <RecoveryCodeField
          value={code}
          onChange={changeCode}
          busy={busy}
          danger={mode === 'off'}
          error={message}
          action={t(mode === 'off' ? 'security.totp.disable' : 'security.recovery.new')}
          onSend={submitCode}
        />
      ) : (
        <>
          <p className="font-medium">{t('security.totp.code')}</p>
          <OtpInput
            length={CODE_LENGTH}
            label={t('auth.code.label')}
            autoFocus={mode !== 'on'}
            value={code}
            error={error === 'wrong'}
            disabled={busy || lacksKey}
            onChange={changeCode}
            onComplete={submitCode}
          />
          <p role="status" className="small min-h-5 text-danger">
            {message}
          </p>
          {/* After such an error the code hasn't been checked, and a complete field isn't submitted again by itself. */}
          {error && (error === 'lost' || isTemporary(error)) && (lacksKey || code.length === CODE_LENGTH) && (
            <Button variant="tonal" loading={busy} onClick={retryStep}>
              {t('common.retry')}
            </Button>
          )}
        </>
      )}
      {mode !== 'on' && (
        <Button
          variant="ghost"
          onClick={() => {
            // Both kinds of code share one state, so switching must not carry over text or errors.
            setLostApp(!lostApp)
            setCode('')
            setError(null)
          }}
        >
          {t(lostApp ? 'security.totp.useApp' : 'security.totp.useRecovery')}
        </Button>
      )}
    </div>
  )
}

const Key = ({ uri, secret }: { uri: string; secret: string }) => {
  const t = useT()
  return (
    <>
      <QrCode value={uri} label={t('security.totp')} />
      <code dir="ltr" className="select-text break-all rounded-field bg-surface-2 px-4 py-2 font-medium tracking-wider">
        {secret}
      </code>
    </>
  )
}
