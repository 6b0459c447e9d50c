/*
 * Keeps what happens between arriving and sitting at a table as a mode, a room and a table, and
 * lets effects react to them. Entering a mode starts its requests, and leaving it runs the cleanup
 * that turns `wanted` false, so an answer that comes late changes nothing. Offline tables are
 * seated directly. Online matches take a detour through the address: openMatch writes the id
 * there, and the effect on matchId fetches the match and seats the user.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { hasSession } from '#/core/net/tokens'
import { onMatchReady } from '#/games/platform/match/matchEvents'
import { createRoom, fetchRoom, joinRoom, leaveRoom } from '#/games/platform/rooms/roomCalls'
import { trackEvent } from '#/lib/analytics'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { leaveTo } from '#/ui/kit/navigation'
import { OfflineYahtzeeTable } from './OfflineYahtzeeTable'
import { OnlineYahtzeeTable } from './OnlineYahtzeeTable'
import { fetchYahtzeeMatch, joinYahtzeeQueue, leaveYahtzeeQueue } from './yahtzeeCalls'
import type { YahtzeeTable } from './yahtzeeTable'

/** `none`: nobody was found. */
export type YahtzeeMode = 'home' | 'search' | 'none' | 'friend'

/** Where somebody waits for a friend. Without an account it is only played: nobody knows of it. */
interface FriendRoom {
  /**
   * Zero marks the played room. Being falsy, it keeps stop from calling leaveRoom and the timer
   * below from asking for the room.
   */
  id: number
  code: string
}
const PLAYED_ROOM: FriendRoom = { id: 0, code: '670078' }

const HOUSE_SKILL = 0.55
const HOUSE_COMES_MS = { search: 2400, friend: 4500 }
const ASK_EVERY_MS = 2500
/**
 * Checked only after an answer, so a search can outlast this by a request and a pause.
 */
const LONGEST_SEARCH_MS = 90_000
const LOOK_EVERY_MS = 3000

/**
 * A missing parameter becomes 0 and so null. '12' gives 12, while '-3', '1.5' and 'abc' give null.
 */
const idIn = (text: string | null): number | null => (Number.isSafeInteger(Number(text)) && Number(text) > 0 ? Number(text) : null)

/** Everything between coming here and sitting at a table: the search, a friend's room, the matches that links name. */
export function useYahtzeeLobby() {
  const navigate = useNavigate()
  const [asked] = useSearchParams()
  // At most one of the two is set, so the effects for a match and for a room never both run.
  const [matchId, roomId] = [idIn(asked.get('match')), matchIdless(asked)]
  const [mode, setMode] = useState<YahtzeeMode>(() => firstMode(asked))
  const [room, setRoom] = useState<FriendRoom | null>(null)
  /** `sitting`: another number for each table. */
  const [{ table, sitting }, setPlace] = useState<{ table: YahtzeeTable | null; sitting: number }>({ table: null, sitting: 0 })

  const leave = () => leaveTo(navigate, '/games')
  // Replaces the history entry, so that going back doesn't lead to the search or the room again.
  const openMatch = (id: number) => navigate(`/yahtzee?match=${id}`, { replace: true })

  // The mode goes back to 'home', which also ends a running search or wait through the cleanup of
  // its effect.
  function sit(next: YahtzeeTable | null): void {
    setPlace((place) => ({ table: next, sitting: place.sitting + 1 }))
    setRoom(null)
    setMode('home')
  }
  async function startHouseDuel(isWanted: () => boolean): Promise<void> {
    const { DEMO_PERSONAS } = await loadSamplePeople()
    const person = DEMO_PERSONAS[Math.floor(Math.random() * DEMO_PERSONAS.length)]!
    // Asked after loading, because the person may have given up in the meantime.
    if (isWanted()) sit(new OfflineYahtzeeTable({ person, skill: HOUSE_SKILL }))
  }

  function search(): void {
    haptic('medium')
    trackEvent('game_start', { game: 'yahtzee', mode: 'quick' })
    // Must come before setMode, because sit sets the mode to 'home' and the last call wins.
    sit(null)
    setMode('search')
  }
  function practise(): void {
    haptic('select')
    trackEvent('game_start', { game: 'yahtzee', mode: 'practice' })
    sit(new OfflineYahtzeeTable(null))
  }
  function callFriend(): void {
    haptic('select')
    setMode('friend')
  }
  function stop(): void {
    // Only a room on the server has to be left.
    if (mode === 'friend' && room?.id) void leaveRoom(room.id)
    setRoom(null)
    setMode('home')
  }

  // A table lives as long as somebody sits at it.
  useEffect(() => () => table?.dispose(), [table])

  // A link with play=1 has already set the mode to 'search' without calling search, so its event
  // is sent here. A link to practice still has to open its table.
  const begin = useEffectEvent(() => {
    if (matchId || roomId) return
    if (mode === 'search') trackEvent('game_start', { game: 'yahtzee', mode: 'quick' })
    else if (mode === 'home' && asked.get('practice') === '1') practise()
  })
  useEffect(() => begin(), [])

  const openLinked = useEffectEvent(async (id: number, isWanted: () => boolean) => {
    try {
      const match = await fetchYahtzeeMatch(id)
      if (isWanted() && match.game === 'yahtzee') sit(new OnlineYahtzeeTable(match))
    } catch {
      if (isWanted()) leave()
    }
  })
  useEffect(() => {
    if (!matchId) return
    // Belongs to this run of the effect: another id or unmounting turns it false, and the older
    // answer is dropped.
    let wanted = true
    void openLinked(matchId, () => wanted)
    return () => {
      wanted = false
    }
  }, [matchId])

  // If the match has already been made, the room is skipped. Otherwise room and mode are set
  // together, so that openRoom finds a room and doesn't create a second one.
  const enterRoom = useEffectEvent(async (id: number, isWanted: () => boolean) => {
    const joined = await joinRoom(id)
    if (!isWanted()) return
    if (!joined.ok) leave()
    else if (joined.match) openMatch(joined.match.id)
    else {
      setRoom(joined.room)
      setMode('friend')
    }
  })
  useEffect(() => {
    if (!roomId) return
    let wanted = true
    void enterRoom(roomId, () => wanted)
    return () => {
      wanted = false
    }
  }, [roomId])

  /** Asks again and again, until there is somebody or it has been long enough. */
  const seek = useEffectEvent(async (isWanted: () => boolean) => {
    if (!hasSession()) {
      await wait(HOUSE_COMES_MS.search)
      if (isWanted()) await startHouseDuel(isWanted)
      return
    }
    const startedAt = Date.now()
    while (isWanted()) {
      // A failed request counts as an answer without a match, so the search goes on after the
      // usual pause.
      const { status, match } = await joinYahtzeeQueue().catch(() => ({ status: '', match: null }))
      if (!isWanted()) {
        // The answer came after the person had given up, and maybe after the server was told so.
        if (!match) void leaveYahtzeeQueue()
        return
      }
      if (status === 'matched' && match) return void openMatch(match.id)
      if (Date.now() - startedAt > LONGEST_SEARCH_MS) return setMode('none')
      await wait(ASK_EVERY_MS)
    }
  })
  useEffect(() => {
    if (mode !== 'search') return
    let wanted = true
    void seek(() => wanted)
    return () => {
      wanted = false
      // Runs however the search ends: stopped, matched, timed out or unmounted.
      if (hasSession()) void leaveYahtzeeQueue()
    }
  }, [mode])

  const openRoom = useEffectEvent(async (isWanted: () => boolean) => {
    if (room) return
    if (!hasSession()) {
      // Set before waiting, so that there is a code to show until the opponent comes.
      setRoom(PLAYED_ROOM)
      await wait(HOUSE_COMES_MS.friend)
      if (isWanted()) await startHouseDuel(isWanted)
      return
    }
    const made = await createRoom('yahtzee', null, true)
    if (!isWanted()) {
      // When stop ran, this room wasn't known yet, so it has to be left here.
      if (made) void leaveRoom(made.id)
    } else if (made) setRoom(made)
    else {
      haptic('error')
      setMode('home')
    }
  })
  useEffect(() => {
    if (mode !== 'friend') return
    let wanted = true
    void openRoom(() => wanted)
    return () => {
      wanted = false
    }
  }, [mode])

  const look = useEffectEvent(async (id: number, isWanted: () => boolean) => {
    const now = await fetchRoom(id)
    if (now?.state === 'started' && now.match_id && isWanted()) openMatch(now.match_id)
  })
  // Undefined until the room exists and 0 for the played one; neither starts the timer.
  const waitsAt = mode === 'friend' ? room?.id : 0
  useEffect(() => {
    if (!waitsAt) return
    let wanted = true
    const timer = setInterval(() => void look(waitsAt, () => wanted), LOOK_EVERY_MS)
    return () => {
      wanted = false
      clearInterval(timer)
    }
  }, [waitsAt])

  const hearReady = useEffectEvent((id: number, game?: string) => {
    // An event that names no game is accepted as well.
    if (!game || game === 'yahtzee') openMatch(id)
  })
  const waits = mode === 'search' || mode === 'friend'
  // While waiting, the returned function unsubscribes as the cleanup. This can bring the match
  // sooner than the next request of seek or look.
  useEffect(() => (waits ? onMatchReady((id, match) => hearReady(id, match?.game)) : undefined), [waits])

  return {
    mode,
    room,
    table,
    sitting,
    search,
    practise,
    callFriend,
    stop,
    leave,
    /** From the table to where the person came from. */
    standUp: () => (matchId ? leave() : sit(null)),
    // Takes the match out of the address before starting anew. `table` is still the one from this
    // render, so practice leads to practice and a duel to a new search.
    again() {
      if (matchId) navigate('/yahtzee', { replace: true })
      if (table?.get().kind === 'practice') practise()
      else search()
    },
  }
}

/**
 * Can't be cancelled, so callers ask isWanted once it is over.
 */
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** A link that names a match needs no room. */
const matchIdless = (asked: URLSearchParams) => (idIn(asked.get('match')) ? null : idIn(asked.get('room')))

/**
 * A match or room in the link comes first: '?match=12&play=1' gives 'home', and no search starts
 * beside the match.
 */
function firstMode(asked: URLSearchParams): YahtzeeMode {
  if (idIn(asked.get('match')) || idIn(asked.get('room'))) return 'home'
  if (asked.get('play') === '1') return 'search'
  return asked.get('friend') === '1' ? 'friend' : 'home'
}
