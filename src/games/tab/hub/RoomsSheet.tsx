import type { ComponentProps } from 'react'
import { useT } from '#/core/i18n/hooks'
import { pickGame } from '#/games/platform/hub/hubSheet'
import { NoTables } from '#/games/platform/hub/NoTables'
import { RoomsList } from '#/games/platform/hub/RoomsList'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useTables } from './useTables'

interface RoomsSheetProps extends Omit<ComponentProps<typeof RoomsList>, 'rooms'> {
  open: boolean
  onClose: () => unknown
}

/** All tables, the user's own first. */
export function RoomsSheet({ open, onClose, ...on }: RoomsSheetProps) {
  const t = useT()
  const rooms = useTables()
  return (
    <Sheet open={open} onClose={onClose} title={t('game.rooms')} tall tone="grouped">
      {rooms.length > 0 ? <RoomsList rooms={rooms} {...on} /> : <NoTables onOpen={pickGame} />}
    </Sheet>
  )
}
