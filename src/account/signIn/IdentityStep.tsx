import { ArrowRight, KeyRound, UserRound } from 'lucide-react'
import { useState } from 'react'
import { useSessionStore } from '#/core/net/sessionStore'
import { useReferralStore } from '#/rewards/referralStore'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { IdentityField } from './IdentityField'
import { InviteCard } from './InviteCard'
import { InviteCodeField } from './InviteCodeField'
import { KnownDeviceCard } from './KnownDeviceCard'
import { LaunchSlides } from './LaunchSlides'
import { LegalLine } from './LegalLine'
import { continueAsKnown, continueWithEmail, enterAsGuest, typeEmail, useSignInFlow } from './signInFlow'

export function IdentityStep() {
  const t = useT()
  // Not followed: who becomes a guest sees the sheet leave as it was.
  const [isGuest] = useState(() => useSessionStore.getState().guestAt !== null)
  // A guest who comes to sign in isn't offered the account they are in.
  const known = useSessionStore(({ known }) => (isGuest && !known?.identity ? null : known))
  const invite = useReferralStore((referral) => referral.code)
  const { email, identityError, busy, entering } = useSignInFlow()
  const offered = email === '' ? known : null
  const knownLabel = offered?.identity ? 'auth.known.cta' : 'auth.known.guest.cta'
  const label = busy ? 'auth.cta.sending' : offered ? knownLabel : 'auth.cta.continue'

  return (
    <div className="flex flex-1 flex-col gap-2">
      <div className="hide-on-keyboard flex flex-1 flex-col justify-center pb-1.5">
        {invite ? <InviteCard code={invite} /> : known ? <KnownDeviceCard known={known} /> : <LaunchSlides />}
      </div>
      <IdentityField
        value={email}
        error={identityError ? t(identityError) : undefined}
        onChange={typeEmail}
        onSubmit={() => void continueWithEmail()}
      />
      {!invite && <InviteCodeField />}
      <Button
        variant="primary"
        size="lg"
        block
        disabled={busy}
        trailing={!busy && <ArrowRight aria-hidden="true" size={20} className="mirror" />}
        onClick={() => void (offered ? continueAsKnown(offered) : continueWithEmail())}
      >
        {t(label)}
      </Button>
      <div className="tiny flex items-center gap-3 text-ink-faint before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
        {t('auth.or')}
      </div>
      <div className="other-ways flex flex-wrap gap-2 pb-1">
        {!isGuest && (
          <Button
            variant="tonal"
            className="flex-auto px-3"
            loading={entering}
            icon={<UserRound aria-hidden="true" size={18} />}
            onClick={() => void enterAsGuest()}
          >
            {t('auth.guest.cta')}
          </Button>
        )}
        <Button
          className="flex-auto px-3"
          disabled={busy}
          icon={<KeyRound aria-hidden="true" size={18} />}
          onClick={() => useSignInFlow.setState({ step: 'password', passwordError: null })}
        >
          {t('auth.password.link')}
        </Button>
      </div>
      <LegalLine />
    </div>
  )
}
