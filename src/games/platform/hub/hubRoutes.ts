import type { Person } from '#/account/person'
import { haptic } from '#/core/device/haptics'
import { serverNow } from '#/core/net/serverClock'
import { hasSession } from '#/core/net/tokens'
import type { QuizState } from '#/games/quiz/quizStore'
import type { TextKey } from '#/ui/i18n/translate'
import { matchPath, roomPath, startFromHub } from '../gamePaths'
import type { GameMatch } from '../match/gameMatch'
import { fetchMatch } from '../match/matchCalls'
import { type AcceptOutcome, acceptGameInvite } from '../rooms/inviteCalls'
import { findRoomByCode, type JoinOutcome, joinRoom } from '../rooms/roomCalls'
import { setWatchSeats } from '../rooms/watchSeats'
import { type ActiveMatch, firstTables, type GameRoom, ownFirst, SHOWN_MATCHES, stillRunning } from '../tables'
import { toComeAt, toComeOf } from '../toCome'
import { openHubSheet, pointAt, tellSoon, tellTrouble } from './hubSheet'
import { type GameInvite, gamesState } from './hubStore'
import { refreshGamesHub, refreshHubAnew } from './refreshHub'

/** Where the hub's controls lead. What happens only after an answer does so wherever the person is by then. */
export type Go = (path: string, options?: { replace: boolean }) => unknown

export function goTo(path: string, go: Go): void {
  const missing = toComeAt(path)
  if (missing) tellSoon(missing)
  else go(path)
}

/** The quiz is played on the hub itself. Its code comes with the first one. */
async function withQuiz(run: (quiz: QuizState) => void): Promise<void> {
  try {
    run((await import('#/games/quiz/quizStore')).useQuizStore.getState())
  } catch {
    tellTrouble('quiz.error.offline')
  }
}

/** Looks for somebody to play with. Without an account a sample person sits down, `rival` where one is asked for. */
export const startQuiz = ({ rival, cup }: { rival?: Person; cup?: string } = {}): Promise<void> =>
  withQuiz((quiz) => quiz.start(rival, { cup }))

/** Opens a quiz that has begun, unless another one is being played: that knows of its own matches itself. */
const enterQuiz = (match: GameMatch): Promise<void> =>
  withQuiz(({ phase, match: shown, adopt }) => {
    if (phase === 'idle' || (phase === 'result' && shown?.id !== match.id)) adopt(match)
  })

export const startGame = (game: string, go: Go): void =>
  startFromHub(game, (path) => {
    if (game === 'quiz') void startQuiz()
    else goTo(path, go)
  })

/** Leads to a match, or to its line in the hub while its game has no screen. */
export async function enterMatch(match: GameMatch, go: Go): Promise<void> {
  const { id, game, state } = match
  if (game === 'quiz') return enterQuiz(match)
  if (!toComeOf(game)) {
    // Its screen begins with what is known already.
    if (game === 'chess') await import('#/games/chess/online/chessApi').then((chess) => chess.holdPendingMatch(match), console.warn)
    if (game === 'football')
      await import('#/games/football/match/footballCalls').then((football) => football.setFootballPreload(match), console.warn)
    return void go(matchPath(game, id))
  }
  await refreshHubAnew()
  const place = stillRunning(gamesState().active ?? [], serverNow()).findIndex((one) => one.id === String(id))
  if (state === 'done') openHubSheet({ kind: 'history' })
  else if (place < SHOWN_MATCHES) pointAt(`match-${id}`)
  else openHubSheet({ kind: 'matches' })
}

async function enterRoom({ id, game }: { id: number; game: string }, go: Go): Promise<void> {
  if (!toComeOf(game)) return void go(roomPath(game, id))
  await refreshHubAnew()
  const shown = firstTables(ownFirst(gamesState().rooms ?? []))
  if (shown.some((table) => table.id === String(id))) pointAt(`table-${id}`)
  else openHubSheet({ kind: 'tables' })
}

/** A match that somebody's link, a notice or a table leads to. */
export async function openMatch(id: number | string, go: Go): Promise<void> {
  const match = await fetchMatch(id).catch(() => null)
  if (match) await enterMatch(match, go)
  else await refreshGamesHub()
}

/** A match that the person chooses in the list. */
export function playMatch({ id, game, opponent }: Pick<ActiveMatch, 'id' | 'game' | 'opponent'>, go: Go): Promise<void> | void {
  const missing = toComeOf(game)
  if (missing) return tellSoon(missing)
  if (hasSession()) return openMatch(id, go)
  if (game === 'quiz') return startQuiz({ rival: opponent })
  go('/ludo')
}

const JOIN_TROUBLE: Partial<Record<string, TextKey>> = { full: 'game.room.full', closed: 'game.room.closed' }

/** Sits down at a table, or goes back to the person's own. */
export async function joinTable({ id, game, mine }: Pick<GameRoom, 'id' | 'game' | 'mine'>, go: Go): Promise<void> {
  if (mine || !hasSession()) {
    if (game === 'quiz') void startQuiz()
    else goTo(roomPath(game, id), go)
    return
  }
  const outcome = await again<JoinOutcome>(() => joinRoom(id), 'other')
  if (!outcome.ok) {
    tellTrouble(JOIN_TROUBLE[outcome.why] ?? 'quiz.error.offline')
    await refreshGamesHub()
    return
  }
  haptic('success')
  await (outcome.match ? enterMatch(outcome.match, go) : enterRoom(outcome.room, go))
}

/** A sample table, which no server knows, is shown as it is. */
export function watchTable({ game, matchId, players }: GameRoom, go: Go): void {
  if (matchId === undefined) {
    const order = game === 'monch' ? [3, 0, 1, 2] : [3, 1]
    const seats = [0, 1, 2, 3].map((seat) => players[order.indexOf(seat)] ?? null)
    setWatchSeats(seats, order)
  }
  goTo(matchId === undefined ? '/ludo?watch=1' : matchPath(game, matchId, true), go)
}

/** Follows a table's code. */
export async function openRoomCode(code: string, go: Go): Promise<void> {
  const found = await findRoomByCode(code)
  if (!found || found.can === 'gone') {
    tellTrouble('game.link.gone')
    await refreshGamesHub()
    return
  }
  const { room, can } = found
  if (can === 'watch' && room.match_id !== null) return goTo(matchPath(room.game, room.match_id, true), go)
  if (can === 'seated' && room.state === 'started' && room.match_id !== null) return openMatch(room.match_id, go)
  if (can === 'seated') return room.game === 'quiz' ? startQuiz() : enterRoom(room, go)
  if (room.private) return openHubSheet({ kind: 'table', room })
  return joinTable({ id: String(room.id), game: room.game, mine: false }, go)
}

const ACCEPT_TROUBLE: Partial<Record<string, TextKey>> = {
  opponent_offline: 'game.invite.offline',
  closed: 'game.invite.closed',
  blocked: 'game.invite.blocked',
}

export async function acceptInvite({ id }: Pick<GameInvite, 'id'>, go: Go): Promise<void> {
  const outcome = await again<AcceptOutcome>(() => acceptGameInvite(id), 'offline')
  if (!outcome.ok) return tellTrouble(ACCEPT_TROUBLE[outcome.why] ?? 'quiz.error.offline')
  if (outcome.match) await enterMatch(outcome.match, go)
  else if (outcome.room) await enterRoom(outcome.room, go)
  else await refreshGamesHub()
}

/** Asks once more where nothing came back: the server may have done it all the same, and says so then. */
async function again<Outcome extends { ok: boolean }>(ask: () => Promise<Outcome>, lost: string): Promise<Outcome> {
  const outcome = await ask()
  return 'why' in outcome && outcome.why === lost && hasSession() ? ask() : outcome
}
