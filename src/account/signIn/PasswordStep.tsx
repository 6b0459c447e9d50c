/*
 * Renders the password form without any state of its own: both fields write to useSignInFlow, and
 * signInWithPassword is called without the typed values. Enter in the password field and the
 * button start the same sign-in. When the status becomes 'welcome', WelcomeMark takes the button's
 * place.
 */
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { BackButton } from './CodeStep'
import { canUsePassword, signInWithPassword, useSignInFlow } from './signInFlow'
import { WelcomeMark } from './WelcomeMark'

export function PasswordStep() {
  const t = useT()
  // Subscribes to the whole state because canUsePassword takes it whole, so the form renders again
  // on any change in the flow.
  const flow = useSignInFlow()
  // The error is a translation key, or empty when there is nothing to report, and is translated
  // while rendering. 'checking' turns the button into its loading state.
  const { login, password, passwordError, status } = flow
  return (
    <div className="flex flex-1 flex-col gap-4 pt-2">
      <header className="text-center">
        <h2 className="h1">{t('auth.password.title')}</h2>
        <p className="small hide-on-keyboard text-balance text-ink-muted">{t('auth.password.sub')}</p>
      </header>
      <Input
        autoFocus
        dir="ltr"
        name="username"
        label={t('auth.password.identity')}
        placeholder={t('auth.password.identity.ph')}
        autoComplete="username"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
        value={login}
        onChange={(event) => useSignInFlow.setState({ login: event.target.value })}
      />
      <Input
        dir="ltr"
        type="password"
        name="password"
        label={t('auth.password.label')}
        autoComplete="current-password"
        enterKeyHint="go"
        value={password}
        error={passwordError ? t(passwordError) : undefined}
        onChange={(event) => useSignInFlow.setState({ password: event.target.value })}
        onKeyDown={(event) => isEnter(event) && signInWithPassword()}
      />
      {status === 'welcome' ? (
        <div role="status" className="grid h-13 place-items-center">
          <WelcomeMark />
        </div>
      ) : (
        <Button
          variant="primary"
          size="lg"
          block
          disabled={!canUsePassword(flow)}
          loading={status === 'checking'}
          onClick={signInWithPassword}
        >
          {t('auth.password.cta')}
        </Button>
      )}
      <BackButton label={t('auth.password.back')} />
    </div>
  )
}
