import { Gamepad2 } from 'lucide-react'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import { toPersonCached } from '#/people/toPersonCached'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { chatGameNameKey } from '../gameCatalogue'
import type { RoomWire } from '../hub/rooms'

interface RoomInviteSheetProps {
  /** The sheet is open while this is set. */
  room: RoomWire | null
  onJoin: () => unknown
  onClose: () => unknown
}

/** A private table to which another user has invited the user. */
export function RoomInviteSheet({ room, onJoin, onClose }: RoomInviteSheetProps) {
  const t = useT()
  return (
    <Sheet open={room !== null} onClose={onClose} title={t('gameInvite.incoming')} header={null}>
      {room && <Table room={room} onJoin={onJoin} onClose={onClose} />}
    </Sheet>
  )
}

function Table({ room, onJoin, onClose }: RoomInviteSheetProps & { room: RoomWire }) {
  const t = useT()
  const locale = useLocale()
  const host = toPersonCached(room.players.find(({ user }) => user.id === room.host_id)?.user)
  return (
    <div className="flex flex-col items-center pt-4 text-center">
      <span className="relative">
        <PersonAvatar person={host ?? {}} size={84} />
        <span className="-end-1 -bottom-1 absolute grid size-8 place-items-center rounded-full bg-brand text-on-brand ring-3 ring-ground">
          <Gamepad2 aria-hidden="true" size={18} />
        </span>
      </span>
      <h2 className="h1 mt-4 text-balance">{host ? t('game.invited.title', { name: host.name }) : t('gameInvite.incoming')}</h2>
      <p className="mt-1 text-ink-muted">
        {t('game.invited.sub', { game: t(chatGameNameKey(room.game)), code: localizeDigits(room.code, locale) })}
      </p>
      <Button variant="primary" size="lg" block className="mt-6" onClick={onJoin}>
        {t('game.invited.join')}
      </Button>
      <Button variant="ghost" size="lg" block className="mt-1" onClick={onClose}>
        {t('game.invited.later')}
      </Button>
    </div>
  )
}
