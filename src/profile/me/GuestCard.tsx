import { MailPlus } from 'lucide-react'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { useT } from '#/core/i18n/hooks'
import { isGuest, useSessionStore } from '#/core/session/sessionStore'
import { Card } from '#/ui/kit/Card'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { IconTile } from '#/ui/kit/pictures/IconTile'

/** Tells guests that their account opens only on this phone, and opens the sign-in. */
export function GuestCard() {
  const t = useT()
  if (!useSessionStore(isGuest)) return null
  return (
    <Card>
      <ListRow
        lead={
          <IconTile className="size-11 rounded-2xl">
            <MailPlus size={22} />
          </IconTile>
        }
        title={t('account.guest.title')}
        hint={t('account.guest.body')}
        wrap
        className="min-h-17 px-3.5"
        onClick={() => useSignInPromptStore.getState().show('manual')}
      />
    </Card>
  )
}
