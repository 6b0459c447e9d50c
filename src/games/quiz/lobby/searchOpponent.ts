import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { isTemporary } from '#/core/net/request/failure'
import { onVisibilityChange } from '#/lib/foreground'
import { MINUTE, SECOND } from '#/lib/time'
import { registerMatchOpener } from '../../platform/lobby/announceMatch'
import { onLateReturn, searchUntilMatched } from '../../platform/lobby/searchUntilMatched'
import type { GameMatch } from '../../platform/match/gameMatch'
import { alertPlaceLost } from '../../platform/match/matchAlerts'
import { createRoom, leaveIfOpen, leaveRoom } from '../../platform/rooms/roomCalls'
import { enqueueQuiz, leaveQuizQueue, parkQuizQueue, pollQuizQueue, type QuizError } from '../online/quizCalls'

/** How often the user enters the queue again during the first minutes of a search. */
const REFRESH_MS = 15 * SECOND
const PARK_MS = 3 * MINUTE
/** The server holds a place for half an hour. A user who is called back at the last moment needs time to return. */
const HELD_MS = 35 * MINUTE
/** At the start, the search fails after this many failed requests. */
const MAX_MISSES = 3

export interface SearchState {
  /** When this round of the search ends. */
  until: number
  /** Other users have been invited. */
  calling: boolean
  /** Nobody is available, and no more requests are sent. */
  parked: boolean
}

/** `isPromised`: the lobby has said that the place would be held. */
async function keepPlace(isPromised: boolean): Promise<void> {
  if (!(await parkQuizQueue()) && isPromised) alertPlaceLost()
}

interface SearchNews {
  onChange: (search: SearchState) => void
  onFound: (match: GameMatch) => void
  /** `forgotten`: the user was away for so long that they no longer expect a match. */
  onFail: (why: QuizError | 'forgotten') => void
}

export interface Search {
  /** Ends the search. The user's place in the queue is kept or freed. */
  leave: (place: 'keep' | 'free') => void
  /** Ends the search because something else has replaced it. */
  stop: () => void
}

/**
 * Searches for an opponent in the queue, and with an open table of the user that others see in their lists. It ends with the first match
 * from either.
 */
export function searchOpponent(cup: string | null, handlers: SearchNews): Search {
  let startedAt = serverNow()
  let enteredAt: number | null = null
  let misses = 0
  let state: SearchState = { until: startedAt + 2 * SECOND, calling: false, parked: false }
  /** The user's own table. Its id is missing until the table has been created. */
  let table: { id?: number } | null = null
  let over = false

  function updateState(next: Partial<SearchState>): void {
    state = { ...state, ...next }
    handlers.onChange(state)
  }
  function failSearch(why: QuizError | 'forgotten'): void {
    stop()
    handlers.onFail(why)
  }

  async function enterQueue(): Promise<GameMatch | null> {
    const queue = await enqueueQuiz(cup)
    if (!queue.ok) {
      if (!over && (!isTemporary(queue.why) || (!enteredAt && ++misses === MAX_MISSES))) failSearch(queue.why)
      return null
    }
    if (!over) {
      if (!enteredAt && !queue.match) updateState({ until: queue.until, calling: queue.calling })
      enteredAt = serverNow()
    }
    return queue.match
  }

  /** If the user is already in the queue, only checks their place. */
  async function requestMatch(): Promise<GameMatch | null> {
    // Opens the table only now, when it is clear that the user has no running match to continue. Otherwise another player might join a host
    // who plays elsewhere.
    if (!table) {
      startedAt = serverNow()
      void openTable()
    }
    if (enteredAt === null) return enterQueue()
    const queue = await pollQuizQueue()
    const isYoung = elapsedSince(startedAt) < PARK_MS
    if (over || queue?.match) return queue?.match ?? null
    if (!isYoung) updateState({ parked: true })
    else if (queue?.status !== 'waiting' || elapsedSince(enteredAt) >= REFRESH_MS) return enterQueue()
    else if (queue.until !== state.until) updateState({ until: queue.until })
    return null
  }

  async function openTable(): Promise<void> {
    const ownTable: typeof table = {}
    table = ownTable
    const { room } = await createRoom('quiz', cup)
    if (room && table !== ownTable) void leaveIfOpen(room.id)
    else ownTable.id = room?.id
  }
  function closeTable(leaveTable: (id: number) => unknown = leaveRoom): void {
    if (table?.id !== undefined) void leaveTable(table.id)
    table = null
  }
  function leaveQueue(): Promise<void> {
    enteredAt = null
    closeTable()
    return leaveQuizQueue()
  }

  const isWanted = (match: GameMatch) => cup === null || match.cup_id === cup
  function shouldContinue(error?: unknown): boolean {
    // Without a connection nobody can be found, so that time doesn't count.
    if (error !== undefined) startedAt = serverNow()
    return !over && !state.parked
  }
  const startSearch = () => searchUntilMatched({ game: 'quiz', isWanted, requestMatch, leaveQueue, shouldContinue })
  const stopWatchingReturn = onLateReturn((awayMs) => {
    // If nobody was available, the server holds the user's place, and may just have called them back.
    if (state.parked && awayMs < HELD_MS) return
    search.cancel()
    failSearch('forgotten')
  })
  let search = startSearch()
  function takeMatch(match: GameMatch): boolean {
    if (match.game !== 'quiz') return false
    stop()
    handlers.onFound(match)
    return true
  }
  // In the background, a parked search closes its table, because a match could begin there without the user. It begins anew on return,
  // because the place in the queue doesn't last.
  const stopFollowing = onVisibilityChange((isForeground) => {
    if (!state.parked) return
    if (isForeground) {
      enteredAt = null
      updateState({ until: serverNow() + 2 * SECOND, parked: false })
      search = startSearch()
      return
    }
    closeTable()
    void parkQuizQueue()
  })
  let unregisterOpener = () => {}
  function stop(): void {
    if (over) return
    over = true
    search.stop()
    stopFollowing()
    stopWatchingReturn()
    unregisterOpener()
    // The match may have begun there, and leaving it could count as giving up.
    closeTable(leaveIfOpen)
  }

  // An existing match is reported at once, and by then the caller must have stored the returned search.
  queueMicrotask(() => {
    if (over) return
    unregisterOpener = registerMatchOpener({
      open: (match, isRunning) => (!isRunning || isWanted(match)) && takeMatch(match),
      table: () => table?.id,
    })
    if (over) unregisterOpener()
  })
  return {
    stop,
    leave: (place) => {
      closeTable()
      if (place === 'keep') void keepPlace(state.parked)
      // A parked search sends no more requests, but still has its place.
      else if (state.parked) void leaveQuizQueue()
      else search.cancel()
      stop()
    },
  }
}
