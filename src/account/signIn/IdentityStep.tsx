import { ArrowRight, KeyRound, UserRound } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { hasAccount, useSessionStore } from '#/core/session/sessionStore'
import { withRetries } from '#/lib/withRetries'
import { heldCode, useReferralStore } from '#/rewards/invites/referralStore'
import { Button } from '#/ui/kit/buttons/Button'
import { useProfileStore } from '../profileStore'
import { useSignInPromptStore } from '../signInPromptStore'
import { HelpLine } from './HelpLine'
import { IdentityField } from './IdentityField'
import { InviteCard } from './InviteCard'
import { InviteCodeField } from './InviteCodeField'
import { KnownDeviceCard } from './KnownDeviceCard'
import { LaunchSlides } from './LaunchSlides'
import { LegalLine } from './LegalLine'
import { choosePassword, continueAsKnown, continueWithEmail, enterAsGuest, typeEmail, useSignInFlow } from './signInFlow'

/** Not a part of the first paint, because only guests see it. If its code doesn't load, they sign in without it. */
const GuestOwner = lazy(async () => {
  const found = await withRetries(() => import('./GuestOwner')).catch(() => null)
  return { default: found?.GuestOwner ?? ((_: { name: string }) => null) }
})

type CapturedInvite = Pick<ReturnType<typeof useReferralStore.getState>, 'code' | 'source' | 'capturedAt'>

export function IdentityStep() {
  const t = useT()
  // Read once, so that the sheet doesn't change while it closes after entering as a guest.
  const [{ userId, guestAt }] = useState(useSessionStore.getState)
  const isInside = userId !== null || guestAt !== null
  const [guestName] = useState(() => (guestAt !== null && hasAccount() ? useProfileStore.getState().name.trim() : ''))
  const { email, identityError, guest, status, sending } = useSignInFlow()
  // The account that the user already uses isn't offered. While a guest uses the phone, it remembers an earlier one.
  const known = useSessionStore(({ known }) => guest ?? (isInside && !(guestAt && known?.identity) ? null : known))
  const invite = useReferralStore(heldCode)
  const ended = useSessionStore((session) => session.endedAt !== null)
  /** A guest wants to keep their account, unless they have asked for another one. */
  const keepsAccount = useSignInPromptStore(({ reason }) => guestAt !== null && reason !== 'other')
  /** The invite that a new code replaces. */
  const [replaced, setReplaced] = useState<CapturedInvite | null>(null)
  const offered = email === '' ? known : null
  // A known phone doesn't ask for an address, except when the user has begun to type one.
  const [writing, setWriting] = useState(false)
  const asksAddress = writing || !offered
  const asGuest = offered !== null && !offered.identity
  const label = sending ? 'auth.cta.sending' : asGuest ? 'auth.known.guest.cta' : offered ? 'auth.known.cta' : 'auth.cta.continue'

  function changeInvite() {
    const { code, source, capturedAt } = useReferralStore.getState()
    setReplaced({ code, source, capturedAt })
    useReferralStore.setState({ code: null, source: null, capturedAt: null })
    useSignInFlow.setState({ invite: { open: true, text: code ?? '', bad: false } })
  }

  return (
    <div className="flex flex-1 flex-col gap-2">
      <div className="hide-on-keyboard flex flex-1 flex-col justify-center gap-2 pb-1.5">
        {invite && <InviteCard code={invite} onChange={changeInvite} />}
        {known && (!invite || !asksAddress) && <KnownDeviceCard known={known} />}
        {!invite && !known && (keepsAccount ? <GuestNote /> : <LaunchSlides />)}
      </div>
      {ended && (
        <p role="status" className="hide-on-keyboard small text-balance text-center text-ink-muted">
          {t('auth.ended')} {!known?.guest && t('auth.ended.deleted')}
        </p>
      )}
      {asksAddress && guestName && (
        <Suspense>
          <GuestOwner name={guestName} />
        </Suspense>
      )}
      {asksAddress ? (
        <IdentityField
          value={email}
          error={identityError ? t(identityError) : undefined}
          onFocus={() => setWriting(true)}
          onChange={typeEmail}
          onSubmit={() => void continueWithEmail()}
        />
      ) : (
        identityError && (
          <p role="alert" className="small text-center text-danger">
            {t(identityError)}
          </p>
        )
      )}
      {!invite && <InviteCodeField onHide={() => replaced && useReferralStore.setState(replaced)} />}
      <Button
        variant="primary"
        size="lg"
        block
        disabled={sending}
        loading={asGuest && status === 'entering'}
        trailing={!sending && <ArrowRight aria-hidden="true" size={20} className="mirror" />}
        onClick={() => void (offered ? continueAsKnown(offered) : continueWithEmail())}
      >
        {t(label)}
      </Button>
      <div className="tiny flex items-center gap-3 text-ink-faint before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
        {t('auth.or')}
      </div>
      <div className="other-ways flex flex-wrap gap-2 pb-1">
        {!isInside && !asGuest && (
          <Button
            variant="tonal"
            className="flex-auto px-3"
            loading={status === 'entering'}
            icon={<UserRound aria-hidden="true" size={18} />}
            onClick={() => void enterAsGuest()}
          >
            {t('auth.guest.cta')}
          </Button>
        )}
        <Button className="flex-auto px-3" icon={<KeyRound aria-hidden="true" size={18} />} onClick={choosePassword}>
          {t('auth.password.link')}
        </Button>
      </div>
      <LegalLine />
      <HelpLine />
    </div>
  )
}

/** Guests have met the app. They want to know what signing in changes. */
function GuestNote() {
  const t = useT()
  return (
    <header className="text-center text-balance">
      <h2 className="h1">{t('auth.guest.keep')}</h2>
      <p className="small text-ink-muted">{t('auth.guest.keep.sub')}</p>
    </header>
  )
}
