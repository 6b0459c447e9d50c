import { isRealtimeConnected } from '#/core/realtime/socket'
import { gamesState } from '../platform/hub/hubStore'
import type { GameMatch } from '../platform/match/gameMatch'
import { fetchMatch } from '../platform/match/matchCalls'
import { createRoom, fetchRoom, leaveRoom } from '../platform/rooms/roomCalls'
import { enqueueQuiz, leaveQuizQueue, parkQuizQueue, pollQuizQueue } from './quizCalls'

const POLL_MS = 2000
/** The person enters the queue anew so often, as long as the search is young. */
const REFRESH_MS = 15_000
const PARK_MS = 180_000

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
export function searchOpponent(cup: number | null, news: SearchNews): Search {
  const startedAt = Date.now()
  let enteredAt = startedAt
  let state: SearchState = { until: startedAt + POLL_MS, calling: false, parked: false }
  let roomId: number | null = null
  let over = false
  let timer: ReturnType<typeof setTimeout>

  function change(next: Partial<SearchState>): void {
    state = { ...state, ...next }
    news.change(state)
  }

  function stop(): void {
    over = true
    clearTimeout(timer)
    if (roomId !== null) void leaveRoom(roomId)
    roomId = null
  }

  function found(match: GameMatch | null): boolean {
    if (over || !match) return false
    stop()
    news.found(match)
    return true
  }

  async function openTable(): Promise<void> {
    const room = await createRoom('quiz', cup)
    if (room && over) void leaveRoom(room.id)
    else if (room) roomId = room.id
  }

  /** Somebody has sat down at the table. */
  async function lookAtTable(): Promise<boolean> {
    const room = roomId === null ? undefined : gamesState().roomsWire[roomId]
    if (room?.state !== 'started' || room.match_id === null) {
      // Without events nobody else keeps the copy fresh.
      if (roomId !== null && !isRealtimeConnected()) void fetchRoom(roomId)
      return false
    }
    const match = await fetchMatch(room.match_id).catch(() => null)
    if (!match) return false
    roomId = null
    return match.game === 'quiz' && found(match)
  }

  async function enter(): Promise<void> {
    enteredAt = Date.now()
    found((await enqueueQuiz(cup))?.match ?? null)
  }

  async function lookAtQueue(): Promise<void> {
    const queue = await pollQuizQueue()
    if (over || found(queue?.match ?? null)) return
    const isYoung = Date.now() - startedAt < PARK_MS
    if (queue?.status !== 'waiting') {
      if (isYoung) return enter()
      return change({ parked: true })
    }
    if (queue.until !== state.until) change({ until: queue.until })
    if (isYoung && Date.now() - enteredAt >= REFRESH_MS) await enter()
  }

  const again = () => {
    timer = setTimeout(async () => {
      if (!(await lookAtTable()) && !over) await lookAtQueue()
      if (!over && !state.parked) again()
    }, POLL_MS)
  }

  async function begin(): Promise<void> {
    const queue = await enqueueQuiz(cup)
    if (over) return
    if (!queue || queue.refused) {
      stop()
      return news.fail(queue?.refused ?? 'offline')
    }
    if (found(queue.match)) return
    change({ until: queue.until, calling: queue.calling })
    again()
  }

  void openTable()
  void begin()
  return {
    stop,
    leave: (place) => {
      stop()
      void (place === 'keep' ? parkQuizQueue() : leaveQuizQueue())
    },
  }
}
