import type { ReactNode } from 'react'
import { useStore } from 'zustand'
import { useBackClose } from '#/core/device/backStack'
import { RoomInviteSheet } from '../rooms/RoomInviteSheet'
import { FriendRoomTicketSheet } from './FriendRoomTicketSheet'
import type { GameLobby } from './lobby'
import { SearchSheet } from './SearchSheet'
import { TableCodeSheet } from './TableCodeSheet'

interface LobbySheetsProps {
  lobby: GameLobby
  /** What kind of match is looked for. */
  hint?: ReactNode
  /** Something to do while an opponent is looked for. */
  children?: ReactNode
  /** What else there is to play where nobody has come. */
  instead?: { label: string; onClick: () => void }
}

/** Whatever lies over a lobby on the way to a match. */
export function LobbySheets({ lobby, hint, children, instead }: LobbySheetsProps) {
  const { mode, folded, since, cutOff, nobody, table, asked, entering, codeError } = useStore(lobby.store)
  // Sheets claim the back button by themselves.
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
        onFold={lobby.fold}
        onStop={lobby.stopSearch}
        onRetry={lobby.search}
        onClose={lobby.closeNobody}
      >
        {children}
      </SearchSheet>
      <FriendRoomTicketSheet
        open={mode === 'table' && !folded}
        game={lobby.game}
        code={table?.code ?? null}
        until={table?.until}
        onClose={lobby.fold}
        onLeave={lobby.leaveTable}
      />
      <TableCodeSheet open={entering} trouble={codeError} onClose={lobby.closeCode} onGo={lobby.findTable} />
      <RoomInviteSheet room={asked} onJoin={() => asked && lobby.join(asked.id)} onClose={lobby.closeAsked} />
    </>
  )
}
