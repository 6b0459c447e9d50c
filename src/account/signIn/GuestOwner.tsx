import { useT } from '#/core/i18n/hooks'
import { signOut } from '#/core/session/signOut'
import { useAskToLeave } from '#/safety/leaving/useAskToLeave'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'

/**
 * Names the guest who gets a new address, because on a shared phone somebody else may be about to enter theirs. They can leave the guest's
 * account first, and then sign in to their own.
 */
export function GuestOwner({ name }: { name: string }) {
  const t = useT()
  const [ask, question] = useConfirm()
  const [mayLeave, lossQuestion] = useAskToLeave()
  const askToLeave = () =>
    ask({
      title: t('account.guest.signOut'),
      text: t('auth.guest.stays', { name, way: t('auth.guest.cta') }),
      confirm: t('account.signOut.confirm'),
      run: async () => (await mayLeave()) && signOut('signOut'),
    })
  return (
    <>
      <p className="hide-on-keyboard small text-balance text-center text-ink-muted">
        {t('auth.guest.owner', { name })}{' '}
        <PlainButton className="hit font-medium text-brand" feel="select" onClick={askToLeave}>
          {t('auth.guest.notme', { name })}
        </PlainButton>
      </p>
      {question}
      {lossQuestion}
    </>
  )
}
