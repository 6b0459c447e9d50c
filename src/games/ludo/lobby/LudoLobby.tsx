import { useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { hasSession } from '#/core/session/tokens'
import type { GameId } from '#/games/platform/gameCatalogue'
import { ensureAssets } from '#/updates/assetWorker'
import { LUDO_SEAT_COLORS } from '../rules/ludoSeats'
import { useLudoSet } from '../stall/ludoLoadout'
import { pawnArt, pawnSetOf } from '../stall/ludoPawnSets'
import { setLudoHandoff } from './ludoHandoff'
import { RoomLobby } from './RoomLobby'
import { SampleLobby } from './SampleLobby'

export interface LobbyProps {
  game: GameId
  seats: 2 | 4
  /** The table in the address. Null opens a new one. */
  room: string | null
  /** The cup for which the game counts. */
  cup: string | null
}

/** The table where users wait for a ludo game: `?seats=2`, `?room=`, `?cup=`. */
export function LudoLobby() {
  const [query] = useSearchParams()
  const seats = query.get('seats') === '2' ? 2 : 4
  const [alone] = useState(() => !hasSession())
  const props: LobbyProps = { game: seats === 2 ? 'monch2' : 'monch', seats, room: query.get('room'), cup: query.get('cup') }
  useEffect(() => {
    setLudoHandoff(null)
    const worn = pawnSetOf(useLudoSet.getState().pawns)
    void ensureAssets(LUDO_SEAT_COLORS.map((_, seat) => pawnArt(worn, seat)))
  }, [])
  return alone ? <SampleLobby {...props} /> : <RoomLobby {...props} />
}
