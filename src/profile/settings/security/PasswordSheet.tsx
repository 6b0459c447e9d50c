/*
 * Asks for what is needed to add, change or remove the account's password, and sends it. The mode
 * decides which fields, texts and request are used. A success goes to the parent with the new
 * security state, and the parent closes the sheet. A failure is shown in the form and also
 * reported, so that the parent can discard a state that may be outdated.
 */
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { useSessionStore } from '#/core/session/sessionStore'
import { removePassword, type SecurityFailure, type SecurityState, setPassword } from '#/profile/settings/security/securityApi'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'
import { Sheet } from '#/ui/kit/sheets/Sheet'

const PASSWORD_MIN = 8

export type PasswordMode = 'set' | 'change' | 'remove'

const TITLES: Record<PasswordMode, TextKey> = {
  set: 'security.password.add',
  change: 'security.password.change',
  remove: 'security.password.remove',
}
/**
 * The order matters: the entries below the spread replace the general texts for the same reasons.
 */
const ERRORS: Record<SecurityFailure['why'], TextKey> = {
  ...FAILURE_TEXTS,
  offline: 'security.lost',
  server: 'security.lost',
  wrong: 'security.password.wrong',
  weak: 'security.password.weak',
  attempts: 'security.attempts',
  state: 'security.state',
  'locked-admin': 'failure.refused',
}

interface PasswordSheetProps {
  /** The sheet is open while this is set. */
  mode: PasswordMode | null
  onClose: () => void
  onDone: (security: SecurityState, message: string) => void
  onFailed: (failure: SecurityFailure) => void
}

/**
 * The form exists only while a mode is set, so closing the sheet discards the typed passwords.
 */
export function PasswordSheet({ mode, onClose, ...handlers }: PasswordSheetProps) {
  const t = useT()
  return (
    <Sheet open={mode !== null} onClose={onClose} title={mode ? t(TITLES[mode]) : undefined}>
      {mode && <Form mode={mode} {...handlers} />}
    </Sheet>
  )
}

function Form({ mode, onDone, onFailed }: Omit<PasswordSheetProps, 'mode' | 'onClose'> & { mode: PasswordMode }) {
  const t = useT()
  const [current, setCurrent] = useState('')
  const [next, setNext] = useState('')
  const [again, setAgain] = useState('')
  const [error, setError] = useState<TextKey | null>(null)
  const [busy, setBusy] = useState(false)
  const hasAddress = useSessionStore(({ identity }) => identity !== null)
  const asksCurrent = mode !== 'set'
  const asksNew = mode !== 'remove'
  // Two new passwords that differ still count as ready, so that the mismatch can be explained on
  // saving. For 'set', 8 characters and a non-empty repetition are enough. For 'remove', only the
  // current password counts.
  const ready = (!asksCurrent || current !== '') && (!asksNew || (next.length >= PASSWORD_MIN && again !== ''))

  async function savePassword(): Promise<void> {
    // The Enter key submits the form without the button, so its conditions are checked here too.
    if (!ready || busy) return
    // Returns before the form becomes busy, and nothing is sent.
    if (asksNew && next !== again) return setError('security.password.mismatch')
    setError(null)
    setBusy(true)
    const result = await (asksNew ? setPassword(next, asksCurrent ? current : undefined) : removePassword(current))
    setBusy(false)
    haptic(result.ok ? 'success' : 'error')
    if (result.ok) return onDone(result.security, t(asksNew ? 'security.password.saved' : 'security.password.removed'))
    // When offline, the text depends on whether the change may have reached the server. If that is
    // unsure, it is 'security.lost'; if not, the plain offline text.
    setError(result.isUnsure || result.why !== 'offline' ? ERRORS[result.why] : 'failure.offline')
    // The sheet stays open, so the user can read the error and try again.
    onFailed(result)
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a page.
        event.preventDefault()
        void savePassword()
      }}
    >
      {asksCurrent && (
        <Input
          ltr
          autoFocus
          type="password"
          autoComplete="current-password"
          label={t('security.password.current')}
          value={current}
          onChange={(event) => setCurrent(event.target.value)}
        />
      )}
      {asksNew && (
        <>
          <Input
            ltr
            autoFocus={!asksCurrent}
            type="password"
            autoComplete="new-password"
            label={t('security.password.new')}
            hint={t('security.password.rule')}
            value={next}
            onChange={(event) => setNext(event.target.value)}
          />
          <Input
            ltr
            type="password"
            autoComplete="new-password"
            label={t('security.password.confirm')}
            value={again}
            onChange={(event) => setAgain(event.target.value)}
          />
        </>
      )}
      {error && (
        <p role="alert" className="small text-danger">
          {t(error)}
        </p>
      )}
      {asksNew && <p className="small text-ink-muted">{t(hasAddress ? 'security.password.note' : 'security.password.note.alone')}</p>}
      {/* Lets the Enter key of the keyboard submit the form. */}
      <input type="submit" hidden />
      <Button
        variant="primary"
        tone={asksNew ? undefined : 'danger'}
        size="lg"
        block
        disabled={!ready}
        loading={busy}
        onClick={savePassword}
      >
        {t(asksNew ? 'security.password.save' : 'security.password.remove')}
      </Button>
    </form>
  )
}
