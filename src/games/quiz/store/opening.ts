import { serverNow } from '#/core/clock/serverClock'
import { useReachability } from '#/core/net/connection/reachability'
import { hasSession } from '#/core/session/tokens'
import type { Person } from '#/people/person'
import { gamesState } from '../../platform/hub/hubStore'
import { noteOpened } from '../../platform/lobby/waitedMatches'
import type { GameMatch } from '../../platform/match/gameMatch'
import { botAnswer, pickBot, pickRound } from '../bot/botPlayers'
import { ratingOf, ratingSpread } from '../bot/ratingStore'
import { type Search, searchOpponent } from '../lobby/searchOpponent'
import { isAnswered, isForFun, newQuizMatch, type QuizMatch, quizMatchFromServer, withMemory } from '../rules/quizMatch'
import { stopFollowing, takeSeat } from './opponent'
import { adoptResult, finish, showResult } from './results'
import { beginPlay } from './rounds'
import { shownMatches, useQuizData } from './state'

const { getState: get, setState: set } = useQuizData

let search: Search | null = null

function stopSearch(): void {
  search?.stop()
  search = null
}
/** The user leaves the search. Their place in the queue is kept or freed. */
export function leaveSearch(place: 'keep' | 'free'): void {
  search?.leave(place)
  search = null
}

export function start(opponent?: Person | null, { cup }: { cup?: string } = {}): void {
  stopSearch()
  stopFollowing()
  set({ phase: 'lobby', earned: null, error: null, match: null, search: null })
  // While the server is unreachable, nobody can be found. Cups count only its own matches.
  if (!hasSession() || (!cup && useReachability.getState().isUnreachable)) {
    set({ match: botMatch(opponent, cup) })
    return
  }
  set({ search: { until: serverNow() + 2000, calling: false, parked: false } })
  const ownSearch = searchOpponent(cup ?? null, {
    onChange: (state) => search === ownSearch && set({ search: state }),
    onFound: (match) => search === ownSearch && adopt(match, { reveal: true }),
    onFail: (why) => {
      if (search !== ownSearch) return
      // The connection was lost just before the search.
      if (why === 'offline' && !cup && useReachability.getState().isUnreachable) start()
      else set({ phase: 'idle', match: null, search: null, error: why })
    },
  })
  search = ownSearch
}

// The user wanted to play against people. If the server responds again before the match begins, they are searched for.
useReachability.subscribe(({ isUnreachable, isSilent }) => {
  const { phase, match } = get()
  if (!isUnreachable && !isSilent && (phase === 'lobby' || phase === 'ready') && match && isForFun(match)) start()
})

/** All answers of the opponent are known from the start, and are shown as if they were playing now. */
function botMatch(opponent: Person | null | undefined, cup: string | undefined): QuizMatch {
  const { random } = Math
  const questionIds = pickRound(new Set(get().seen), random)
  const bot = opponent ?? pickBot(random, ratingOf('quiz'), ratingSpread('quiz'))
  return {
    ...newQuizMatch(bot, { code: Math.floor(100_000 + random() * 900_000), ...(cup && { cup }) }),
    questionIds,
    opponentRun: questionIds.map((id) => botAnswer(bot, id)),
  }
}

export function adopt(sent: GameMatch, { reveal = false } = {}): void {
  stopSearch()
  stopFollowing()
  noteOpened(sent.id)
  const row = gamesState().active?.find(({ id }) => id === String(sent.id))
  const read = quizMatchFromServer(sent, row?.pips)
  const match = read && withMemory(read, shownMatches().get(sent.id))
  if (!match) {
    set({ phase: 'idle', match: null, search: null, error: 'live_only' })
    return
  }
  // If both play at the same time, the first question may already be running.
  const hasBegun = match.round > 0 || get().begun === match.id || (match.live && match.opponentRun.some(isAnswered))
  const isInside = hasBegun && (sent.me?.state ?? 'playing') === 'playing'
  set({ phase: match.live && !reveal ? 'ready' : 'lobby', earned: null, error: null, match, search: null })
  if (!match.result) takeSeat(sent, match.live, adoptResult)
  if (match.result) showResult(match)
  else if (match.waiting) finish()
  else if (isInside) beginPlay()
}

export function cancelSearch(): void {
  leaveSearch('free')
  set({ phase: 'idle', match: null, search: null })
}

export function opponentFound(): void {
  if (get().phase === 'lobby') set({ phase: 'ready' })
}
