import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { MINUTE, SECOND } from '#/lib/time'
import { matchBegun, openWhatBegins } from '../platform/lobby/matchBegun'
import { seek } from '../platform/lobby/seek'
import type { GameMatch } from '../platform/match/gameMatch'
import { createRoom, leaveRoom } from '../platform/rooms/roomCalls'
import { enqueueQuiz, leaveQuizQueue, parkQuizQueue, pollQuizQueue } from './quizCalls'

/** The person enters the queue anew so often, as long as the search is young. */
const REFRESH_MS = 15 * SECOND
const PARK_MS = 3 * MINUTE
/** So many times the queue may be out of reach at the start. */
const MOST_MISSES = 3

export interface SearchState {
  /** When this round of the search ends. */
  until: number
  /** Those who were waiting have been told. */
  calling: boolean
  /** Nobody is free, and nothing is asked any more. */
  parked: boolean
}

interface SearchNews {
  change: (search: SearchState) => void
  found: (match: GameMatch) => void
  /** `offline`, or the server's word for why not. */
  fail: (why: string) => void
}

export interface Search {
  /** The person's place in the queue is kept for them, or given up. */
  leave: (place: 'keep' | 'free') => void
  /** Something else has taken its place. */
  stop: () => void
}

/**
 * Looks for somebody to play with, in the queue and at an open table of the person's own, which others see in their lists.
 * It ends with the first match that comes of either.
 */
export function searchOpponent(cup: string | null, news: SearchNews): Search {
  let startedAt = serverNow()
  let enteredAt: number | null = null
  let misses = 0
  let state: SearchState = { until: startedAt + 2 * SECOND, calling: false, parked: false }
  /** The user's own table. Its number is known once it has been made. */
  let table: { id?: number } | null = null
  let over = false

  function change(next: Partial<SearchState>): void {
    state = { ...state, ...next }
    news.change(state)
  }
  function fail(why: string): void {
    stop()
    news.fail(why)
  }

  async function enter(): Promise<GameMatch | null> {
    const queue = await enqueueQuiz(cup)
    if (over) return queue?.match ?? null
    if (queue?.refused) fail(queue.refused)
    else if (queue) {
      if (!enteredAt && !queue.match) change({ until: queue.until, calling: queue.calling })
      enteredAt = serverNow()
    } else if (!enteredAt && ++misses === MOST_MISSES) fail('offline')
    return queue?.match ?? null
  }

  /** Where the person waits already, their place is only looked at. */
  async function ask(): Promise<GameMatch | null> {
    // By now it is known that no match of theirs runs: nobody sits down opposite somebody who goes on with that.
    if (!table) {
      startedAt = serverNow()
      void openTable()
    }
    if (enteredAt === null) return enter()
    const queue = await pollQuizQueue()
    const isYoung = elapsedSince(startedAt) < PARK_MS
    if (over || queue?.match) return queue?.match ?? null
    if (queue?.status !== 'waiting') {
      if (isYoung) return enter()
      change({ parked: true })
    } else if (isYoung && elapsedSince(enteredAt) >= REFRESH_MS) return enter()
    else if (queue.until !== state.until) change({ until: queue.until })
    return null
  }

  async function openTable(): Promise<void> {
    const mine: typeof table = {}
    table = mine
    const room = await createRoom('quiz', cup)
    if (room && table !== mine) void leaveRoom(room.id)
    else mine.id = room?.id
  }
  function closeTable(): void {
    if (table?.id !== undefined) void leaveRoom(table.id)
    table = null
  }
  function leave(): Promise<void> {
    enteredAt = null
    closeTable()
    return leaveQuizQueue()
  }

  const isWanted = (match: GameMatch) => cup === null || match.cup_id === cup
  const search = seek({ game: 'quiz', isWanted, ask, leave, found: matchBegun, waits: () => !over && !state.parked })
  function take(match: GameMatch): boolean {
    if (match.game !== 'quiz') return false
    stop()
    news.found(match)
    return true
  }
  let close = () => {}
  function stop(): void {
    if (over) return
    over = true
    search.stop()
    close()
    closeTable()
  }

  // A match that is there already comes at once: whoever asks has to hold the search by then.
  queueMicrotask(() => {
    if (over) return
    close = openWhatBegins(
      take,
      (match) => isWanted(match) && take(match),
      () => true,
    )
    if (over) close()
  })
  return {
    stop,
    leave: (place) => {
      if (place === 'free') search.cancel()
      else void parkQuizQueue()
      stop()
    },
  }
}
