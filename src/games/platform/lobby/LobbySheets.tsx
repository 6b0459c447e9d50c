import type { ReactNode } from 'react'
import { useStore } from 'zustand'
import { useBackClose } from '#/ui/navigation/backStack'
import { RoomInviteSheet } from '../rooms/RoomInviteSheet'
import { FriendRoomTicketSheet } from './FriendRoomTicketSheet'
import type { GameLobby } from './lobby'
import { SearchSheet } from './SearchSheet'
import { TableCodeSheet } from './TableCodeSheet'

interface LobbySheetsProps {
  lobby: GameLobby
  /** The kind of match that is searched for. */
  hint?: ReactNode
  /** Names the kind of match that begins at the user's table, from what the lobby's `save` has returned. */
  kindOf?: (saved: string) => string | undefined
  /** Something to do during the search. */
  children?: ReactNode
  /** An alternative if no opponent was found. */
  instead?: { label: string; onClick: () => void }
}

/** All sheets of a lobby on the way to a match. */
export function LobbySheets({ lobby, hint, kindOf, children, instead }: LobbySheetsProps) {
  const { mode, folded, since, cutOff, nobody, table, tableToConfirm, entering, codeError } = useStore(lobby.store)
  // Open sheets handle the back button themselves.
  useBackClose(mode === 'queue' && folded, lobby.stopSearch)
  return (
    <>
      <SearchSheet
        toy={lobby.toy}
        since={since}
        cutOff={cutOff}
        nobody={nobody}
        hint={hint}
        instead={instead}
        open={mode === 'queue' && !folded}
        onFold={lobby.foldSheet}
        onStop={lobby.stopSearch}
        onRetry={lobby.search}
        onClose={lobby.dismissNoOpponent}
      >
        {children}
      </SearchSheet>
      <FriendRoomTicketSheet
        open={mode === 'table' && !folded}
        game={lobby.game}
        kind={table?.kind && kindOf?.(table.kind)}
        code={table?.code ?? null}
        until={table?.until}
        onClose={lobby.foldSheet}
        onLeave={lobby.leaveTable}
      />
      <TableCodeSheet open={entering} trouble={codeError} onClose={lobby.closeCode} onGo={lobby.findTable} />
      <RoomInviteSheet room={tableToConfirm} onJoin={() => tableToConfirm && lobby.join(tableToConfirm.id)} onClose={lobby.declineTable} />
    </>
  )
}
