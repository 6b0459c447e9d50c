/*
 * Leads from the lobby to an opponent through the queue, a friend's table, a code or the address.
 * The state doing tells which wait is on, and changing it starts or stops the effects that poll
 * the queue or the open table. Matches to play end in enterMatch, whichever way brings them, and
 * only the first gets through. Opening and closing a table share a counter, by which an outdated
 * answer is known.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { hasSession, useTokenStore } from '#/core/net/tokens'
import type { TextKey } from '#/ui/i18n/translate'
import { matchPath } from '../../platform/gamePaths'
import { refreshGamesHub } from '../../platform/hub/refreshHub'
import type { GameMatch } from '../../platform/match/gameMatch'
import { fetchMatch } from '../../platform/match/matchCalls'
import { onMatchReady } from '../../platform/match/matchEvents'
import { createRoom, fetchRoom, findRoomByCode, joinRoom, leaveRoom } from '../../platform/rooms/roomCalls'
import { holdPendingMatch, joinChessQueue, leaveChessQueue, saveChessTc } from '../online/chessApi'
import { type ChessTimeControl, useChessStore } from '../table/chessSettingsStore'

const ASK_QUEUE_MS = 4000
const LOOK_AT_ROOM_MS = 3000

/** `room`: a table for a friend is open. It has no id and no code while it is being made. */
type Doing = { mode: 'idle' } | { mode: 'queue'; since: number } | { mode: 'room'; id: number; code: string }
const IDLE: Doing = { mode: 'idle' }

/** How one gets from the lobby to an opponent. */
export function useChessLobby() {
  const navigate = useNavigate()
  const [asked] = useSearchParams()
  const signedIn = useTokenStore(({ has }) => has)
  const tc = useChessStore((chess) => chess.tc)
  const [doing, setDoing] = useState<Doing>(IDLE)
  const [message, setMessage] = useState<TextKey | null>(null)
  // A ref takes effect at once, while state would let a second match through before the next
  // render.
  const entered = useRef(false)
  /** Counts the tables that were asked for: one that comes too late is closed again. */
  const rooms = useRef(0)

  /** The queue and the server's own word may bring the same match. */
  function enterMatch(match: GameMatch): void {
    if (entered.current || match.game !== 'chess') return
    entered.current = true
    // Held before the address changes, so the match is there when the next screen opens.
    holdPendingMatch(match)
    navigate(matchPath('chess', match.id), { replace: true })
  }

  // A room in the address goes before friend=1, and only plain digits count as its id. As an
  // effect event, this sees the latest state without making the effect below run again on each
  // change.
  const arrive = useEffectEvent(async () => {
    void refreshGamesHub()
    const room = asked.get('room')
    if (room && /^\d+$/.test(room)) {
      const outcome = await joinRoom(room)
      if (!outcome.ok) setMessage('chess.code.taken')
      else if (outcome.match) enterMatch(outcome.match)
    } else if (asked.get('friend') === '1') void openFriendRoom()
  })
  const onReady = useEffectEvent((match: GameMatch | null) => match && enterMatch(match))
  // Depends on signedIn alone, so someone who signs in while here still gets the room or table the
  // address asked for.
  useEffect(() => {
    if (!signedIn) return
    void arrive()
    return onMatchReady((_, match) => onReady(match))
  }, [signedIn])

  const onQueue = useEffectEvent((match: GameMatch | null) => match && enterMatch(match))
  const searching = doing.mode === 'queue'
  useEffect(() => {
    if (!searching) return
    let timer: ReturnType<typeof setTimeout>
    let stopped = false
    // The next request is planned only after an answer, so slow ones never overlap. A failure ends
    // the search and shows a message instead of trying again.
    const ask = async () => {
      try {
        const match = await joinChessQueue(tc)
        // The cleanup has already run by now, so a timer set after this point would never be
        // cleared.
        if (stopped) return
        onQueue(match)
        timer = setTimeout(ask, ASK_QUEUE_MS)
      } catch {
        if (stopped) return
        setMessage('chess.offline')
        setDoing(IDLE)
      }
    }
    void ask()
    return () => {
      stopped = true
      clearTimeout(timer)
    }
  }, [searching, tc])

  // Stays 0 until the server has given the table an id, which keeps the polling below switched
  // off.
  const roomId = doing.mode === 'room' ? doing.id : 0
  useEffect(() => {
    if (!roomId) return
    let stopped = false
    const look = async () => {
      const room = await fetchRoom(roomId)
      // Without a room in the answer, this round is skipped and the next tick asks again.
      if (stopped || !room) return
      if (room.state === 'closed') setDoing(IDLE)
      else if (room.state === 'started' && room.match_id !== null) {
        const match = await fetchMatch(room.match_id).catch(() => null)
        // The table may have been closed while the match was being fetched, so stopped is checked
        // a second time.
        if (!stopped) onQueue(match)
      }
    }
    const timer = setInterval(() => void look(), LOOK_AT_ROOM_MS)
    return () => {
      stopped = true
      clearInterval(timer)
    }
  }, [roomId])

  function chooseTimeControl(chosen: ChessTimeControl): void {
    haptic('select')
    useChessStore.getState().setTc(chosen)
    setMessage(null)
    if (hasSession()) void saveChessTc(chosen)
  }

  function mayPlay(): boolean {
    setMessage(hasSession() ? null : 'chess.loginFirst')
    return hasSession()
  }

  function startChessSearch(): void {
    if (!mayPlay()) return
    haptic('medium')
    setDoing({ mode: 'queue', since: Date.now() })
  }

  function cancelChessSearch(): void {
    haptic('select')
    setDoing(IDLE)
    void leaveChessQueue()
  }

  async function openFriendRoom(): Promise<void> {
    if (!mayPlay()) return
    haptic('select')
    // The user leaves the queue first, so as not to wait for a stranger and a friend at once.
    if (searching) void leaveChessQueue()
    setDoing({ mode: 'room', id: 0, code: '' })
    // The first table gets order 1. If the user closes it before the answer comes, the counter is
    // 2, and the late table is left again instead of shown.
    const order = ++rooms.current
    // The server opens the table for the time that was saved last.
    await saveChessTc(useChessStore.getState().tc)
    const room = await createRoom('chess', null, true)
    if (order !== rooms.current) {
      if (room) void leaveRoom(room.id)
      return
    }
    if (!room) setMessage('chess.room.failed')
    setDoing(room ? { mode: 'room', id: room.id, code: room.code } : IDLE)
  }

  function closeFriendRoom(): void {
    haptic('select')
    // Outdates a table that is still being made; one that already has an id is left below.
    rooms.current++
    setDoing(IDLE)
    // Still the id from this render, because setDoing changes it only for the next one.
    if (roomId) void leaveRoom(roomId)
  }

  /** Gives what was wrong with the code; null when it led to a table. */
  async function joinByCode(code: string): Promise<TextKey | null> {
    const found = await findRoomByCode(code)
    // A code that finds nothing gives undefined here, so it is refused just like one for another
    // game.
    if (found?.room.game !== 'chess' || found.can === 'gone') return 'chess.code.bad'
    const { room, can } = found
    if (can === 'watch') {
      if (room.match_id === null) return 'chess.code.taken'
      // Watching goes past enterMatch, as the user isn't a player in this match.
      navigate(matchPath('chess', room.match_id, true))
      return null
    }
    const outcome = await joinRoom(room.id)
    if (!outcome.ok) return 'chess.code.taken'
    // Joining may succeed before there is a match; that gives null as well, and a match that comes
    // later arrives through onMatchReady.
    if (outcome.match) enterMatch(outcome.match)
    return null
  }

  return {
    ...{ doing, message, setMessage, tc, chooseTimeControl, startChessSearch, cancelChessSearch },
    ...{ openFriendRoom, closeFriendRoom, joinByCode },
  }
}
