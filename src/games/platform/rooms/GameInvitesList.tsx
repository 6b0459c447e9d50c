import { Check, X } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { toPersonCached } from '#/people/toPersonCached'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { chatGameNameKey, hasGameArt } from '../gameCatalogue'
import { GameArt } from '../hub/GameArt'
import type { GameInvite } from '../hub/hubStore'
import { useOneAtATime } from '../hub/useOneAtATime'

interface GameInvitesListProps {
  invites: readonly GameInvite[]
  onAccept: (invite: GameInvite) => unknown
  onDecline: (invite: GameInvite) => unknown
}

/** Invitations that the user has received. Renders nothing if there are none, not even a heading. */
export function GameInvitesList({ invites, ...on }: GameInvitesListProps) {
  const t = useT()
  if (!invites.length) return null
  return (
    <section>
      <SectionHeader title={t('game.invites')} />
      <ListGroup>
        {invites.map((invite) => (
          <InviteRow key={invite.id} invite={invite} {...on} />
        ))}
      </ListGroup>
    </section>
  )
}

interface InviteRowProps extends Pick<GameInvitesListProps, 'onAccept' | 'onDecline'> {
  invite: GameInvite
}

/** Each row waits for its own response, so that the others stay usable. */
function InviteRow({ invite, onAccept, onDecline }: InviteRowProps) {
  const t = useT()
  const [answer, runAction] = useOneAtATime<'yes' | 'no'>()
  const waits = answer !== null
  const from = toPersonCached(invite.from)
  return (
    <ListRow
      id={`invite-${invite.id}`}
      lead={<PersonAvatar person={from ?? {}} presence={from !== null} />}
      title={from && <PersonName person={from} />}
      hint={
        <span className="flex items-center gap-1.5">
          <GameArt game={invite.game} size="sm" />
          <span>{hasGameArt(invite.game) ? t('game.invite.asks') : t('chat.game.invite2', { game: t(chatGameNameKey(invite.game)) })}</span>
        </span>
      }
      trailing={
        <span className="flex gap-2">
          <RoundButton
            size="xs"
            disabled={waits}
            label={t('game.invite.decline')}
            className="bg-fill shadow-none"
            onClick={() => runAction('no', () => onDecline(invite))}
          >
            <X aria-hidden="true" size={18} />
          </RoundButton>
          <RoundButton
            size="xs"
            look="filled"
            disabled={waits}
            tone="brand"
            label={t('game.invite.accept')}
            onClick={() => {
              haptic('success')
              void runAction('yes', () => onAccept(invite))
            }}
          >
            {answer === 'yes' ? <Spinner size={16} /> : <Check aria-hidden="true" size={18} strokeWidth={2.5} />}
          </RoundButton>
        </span>
      }
    />
  )
}
