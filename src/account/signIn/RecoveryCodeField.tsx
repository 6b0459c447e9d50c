import { useT } from '#/core/i18n/hooks'
import { plainTyped } from '#/core/signIn/typedIdentity'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'

const MIN_LENGTH = 6

interface RecoveryCodeFieldProps {
  value: string
  onChange: (value: string) => void
  /** Receives the code in the server's format. */
  onSend: (code: string) => void
  /** Label of the button that uses the code. */
  action: string
  danger?: boolean
  busy: boolean
  error: string | null
}

/** For users without their authenticator app: a field for one of their recovery codes. */
export function RecoveryCodeField({ value, onChange, onSend, action, danger, busy, error }: RecoveryCodeFieldProps) {
  const t = useT()
  const code = plainTyped(value).toUpperCase()
  const ready = code.length >= MIN_LENGTH
  return (
    <form
      className="flex w-full flex-col gap-3"
      onSubmit={(event) => {
        event.preventDefault()
        if (ready && !busy) onSend(code)
      }}
    >
      <Input
        ltr
        autoFocus
        label={t('security.totp.recoveryLabel')}
        placeholder="XXXXX-XXXXX"
        autoComplete="one-time-code"
        autoCapitalize="characters"
        value={value}
        error={error ?? undefined}
        onChange={(event) => onChange(event.target.value)}
      />
      <Button variant={danger ? 'danger' : 'primary'} size="lg" block loading={busy} disabled={!ready} onClick={() => onSend(code)}>
        {action}
      </Button>
    </form>
  )
}
