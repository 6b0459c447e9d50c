import { elapsedSince } from '#/core/clock/serverClock'
import { ApiError } from '#/core/net/request/apiErrors'
import { FAILURE_TEXTS, failureOf, isTemporary } from '#/core/net/request/failure'
import { hasSession } from '#/core/session/tokens'
import type { GameMatch } from '../match/gameMatch'
import type { LobbySetup, LobbyState, LobbyStore } from './lobbyState'
import { joinQueue, leaveQueue } from './queue'
import { type Search, searchUntilMatched } from './searchUntilMatched'

/** The search for any opponent of a lobby. `isWanted`: whether a running match is what the user is looking for. */
export function createLobbySearch(
  setup: LobbySetup,
  { getState: get, setState: set }: LobbyStore,
  isWanted: (match: GameMatch) => boolean,
) {
  const { game, longestMs = Number.POSITIVE_INFINITY } = setup
  const requestMatch = setup.requestMatch ?? ((cupId) => joinQueue(game, cupId ? { cup_id: cupId } : undefined))
  let search: Search | null = null

  /** Goes back to the table that is open for a friend, if there is one. */
  const endSearch = (change: Partial<LobbyState>) => set({ mode: get().table ? 'table' : 'idle', folded: get().table !== null, ...change })

  /** Whether the search goes on without an opponent, or after a failed request. */
  function shouldKeepSearching(error?: unknown): boolean {
    if (get().cupId !== null && error instanceof ApiError && error.code?.startsWith('cup')) {
      endSearch({ cupId: null, notice: 'lobby.cup.refused' })
      return false
    }
    const why = error === undefined ? null : failureOf(error)
    if (why && !isTemporary(why)) {
      endSearch({ notice: FAILURE_TEXTS[why] })
      return false
    }
    set({ cutOff: why !== null })
    if (elapsedSince(get().since) < longestMs) return true
    endSearch({ nobody: true })
    void leaveQueue(game)
    return false
  }

  function start(): void {
    const { cupId } = get()
    search = searchUntilMatched({
      game,
      isWanted,
      requestMatch: () => requestMatch(cupId),
      leaveQueue: () => leaveQueue(game),
      shouldContinue: shouldKeepSearching,
    })
  }

  return {
    start,
    stop(): void {
      search?.cancel()
      if (get().mode === 'queue') endSearch({ hasStopped: true })
    },
    /** The user now wants a different match. An open table keeps the kind that the friend expects. */
    restart(): void {
      if (get().mode !== 'queue' || !hasSession()) return
      search?.stop()
      start()
    },
  }
}

export type LobbySearch = ReturnType<typeof createLobbySearch>
