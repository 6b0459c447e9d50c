import { closeOverlaysHere } from '#/core/device/closeOverlaysHere'
import { haptic } from '#/core/device/haptics'
import { FAILURE_TEXTS, failureText } from '#/core/net/failure'
import { hasSession } from '#/core/net/tokens'
import type { QuizState } from '#/games/quiz/quizStore'
import type { Person } from '#/people/person'
import type { TextKey } from '#/ui/i18n/translate'
import { trackNavigation } from '#/ui/kit/trackNavigation'
import { HUB } from '../game'
import { gamePagePath, matchPath, roomPath, startFromHub } from '../gamePaths'
import { gameIdOf, gameOf } from '../games'
import { matchBegun } from '../lobby/matchBegun'
import { leaveQueue } from '../lobby/queue'
import type { GameMatch } from '../match/gameMatch'
import { holdMatch } from '../match/heldMatch'
import { fetchMatch } from '../match/matchCalls'
import { sayNoMatch } from '../match/sayOfMatch'
import { ACCEPT_TROUBLE, acceptGameInvite, declineGameInvite } from '../rooms/inviteCalls'
import { answerInChat } from '../rooms/inviteToGame'
import { findRoomByCode, type JoinOutcome, joinRoom } from '../rooms/roomCalls'
import { setWatchSeats } from '../rooms/watchSeats'
import type { ActiveMatch, GameRoom } from '../tables'
import { openHubSheet, pointAt, tellTrouble } from './hubSheet'
import { type GameInvite, gamesState } from './hubStore'
import { useQuizShown } from './quizShown'
import { refreshGamesHub } from './refreshHub'
import type { RoomWire } from './rooms'

/** Where the hub's controls lead. Actions that wait for a response also work after the user has left the hub. */
export type Go = (path: string, options?: { replace: boolean }) => void | Promise<void>

/** The quiz is played on the hub itself. Its code loads with the first quiz, at the same time as that of its screen. */
async function withQuiz(run: (quiz: QuizState) => void): Promise<void> {
  const isHere = trackNavigation()
  useQuizShown.setState({ shown: true })
  try {
    const { useQuizStore } = await import('#/games/quiz/quizStore')
    run(useQuizStore.getState())
    const { phase, error } = useQuizStore.getState()
    useQuizShown.setState({ shown: phase !== 'idle' || error !== null })
  } catch (error) {
    useQuizShown.setState({ shown: false })
    tellTrouble(failureText(error), isHere())
  }
}

/** Searches for an opponent. Without an account, the opponent is a sample person: `rival`, if given. */
export const startQuiz = ({ rival, cup }: { rival?: Person; cup?: string } = {}): Promise<void> =>
  withQuiz((quiz) => quiz.start(rival, { cup }))

/**
 * Opens a quiz that has begun, or its result. A quiz that is being played stays open, because it follows its matches itself. A search for the
 * next opponent ends.
 */
function enterQuiz(match: GameMatch): Promise<void> {
  // The quiz's clock is running, and sheets over the hub wouldn't close by themselves, because no other screen opens.
  if (!useQuizShown.getState().shown) closeOverlaysHere()
  return withQuiz(({ phase, match: shown, adopt }) => {
    const isNews = shown?.id !== match.id || (match.result !== null && !shown.result)
    const isSearching = phase === 'lobby' && !shown
    if (isSearching) void leaveQueue(match.game)
    if (phase === 'idle' || isSearching || (phase === 'result' && isNews)) adopt(match)
  })
}

/** `rival`: the sample person who has invited the user. */
export const startGame = (game: string, go: Go, rival?: Person): void =>
  startFromHub(game, (path) => {
    if (game === 'quiz') void startQuiz({ rival })
    else go(path)
  })

export async function enterMatch(match: GameMatch, go: Go): Promise<void> {
  const { id, game } = match
  if (game === 'quiz' && globalThis.location?.pathname === HUB) return enterQuiz(match)
  // Its screen starts with the data that is already known.
  holdMatch(match)
  go(matchPath(game, id))
}

/**
 * Opens a match from a link, notification or table. If the user has left by the time the response arrives, they are asked instead of taken
 * there.
 */
export async function openMatch(id: number | string, go: Go): Promise<void> {
  const isHere = trackNavigation()
  const match = await fetchMatch(id).catch((error: unknown) => void sayNoMatch(error))
  if (!match) await refreshGamesHub()
  else if (isHere()) await enterMatch(match, go)
  else matchBegun(match)
}

/** Opens a match that the user has selected in the list. */
export function playMatch({ id, game, opponent }: Pick<ActiveMatch, 'id' | 'game' | 'opponent'>, go: Go): Promise<void> | void {
  if (hasSession()) return openMatch(id, go)
  if (game === 'quiz') return startQuiz({ rival: opponent })
  go('/ludo')
}

/** For a quiz, the user waits on the hub, which opens it when it begins. A user who has left in the meantime is asked then. */
const waitAtTable = ({ game, id }: RoomWire, go: Go, isHere: () => boolean) =>
  game === 'quiz' || !isHere() ? refreshGamesHub() : go(roomPath(game, id))

const JOIN_TROUBLE: Record<(JoinOutcome & { ok: false })['why'], TextKey> = {
  ...FAILURE_TEXTS,
  full: 'game.room.full',
  closed: 'game.room.closed',
}

/** Joins a table, or returns to the user's own. */
export async function joinTable({ id, game, mine }: Pick<GameRoom, 'id' | 'game' | 'mine'>, go: Go): Promise<void> {
  if (!gameOf(game)) return go(gamePagePath(game))
  if (mine || !hasSession()) {
    if (game === 'quiz') void startQuiz()
    else go(roomPath(game, id))
    return
  }
  const isHere = trackNavigation(HUB)
  const outcome = await joinRoom(id)
  if (!outcome.ok) {
    tellTrouble(JOIN_TROUBLE[outcome.why], isHere())
    await refreshGamesHub()
    return
  }
  haptic('success')
  if (outcome.match) matchBegun(outcome.match)
  else await waitAtTable(outcome.room, go, isHere)
}

/** The server doesn't know sample tables, so their own data is shown. */
export function watchTable({ game, matchId, players }: GameRoom, go: Go): void {
  if (matchId === undefined) {
    const order = game === 'monch' ? [3, 0, 1, 2] : [3, 1]
    const seats = [0, 1, 2, 3].map((seat) => players[order.indexOf(seat)] ?? null)
    setWatchSeats(seats, order)
  }
  go(matchId === undefined ? '/ludo?watch=1' : matchPath(game, matchId, true))
}

/** Opens a table by the code in a link. The user never joins without confirming. */
export async function openRoomCode(code: string, go: Go): Promise<void> {
  const isHere = trackNavigation()
  const found = await findRoomByCode(code)
  // The user has left in the meantime.
  if (!isHere()) return
  if (!found.ok || found.can === 'gone') {
    tellTrouble(found.ok || found.why === 'refused' ? 'game.link.gone' : FAILURE_TEXTS[found.why])
    await refreshGamesHub()
    return
  }
  const { room, can } = found
  if (can === 'watch' && gameOf(room.game)?.watched === false) return tellTrouble('game.room.full')
  if (can === 'watch' && room.match_id !== null) return go(matchPath(room.game, room.match_id, true))
  if (can === 'seated' && room.state === 'started' && room.match_id !== null) return openMatch(room.match_id, go)
  if (can === 'seated') return room.game === 'quiz' ? startQuiz() : go(roomPath(room.game, room.id))
  openHubSheet({ kind: 'table', room })
}

/**
 * Shows an invitation among the others. A notification names it by its id. A shared link names the sender and the `game`, and the user who
 * opens it may not be the invited one.
 */
export async function showInvite(id: string, game: string | null = null): Promise<void> {
  const isHere = trackNavigation()
  // The invitation may be newer than the last refresh.
  const isRead = await refreshGamesHub.afresh()
  if (!isHere()) return
  const same = gamesState().invites.filter((invite) => game === null || invite.game === gameIdOf(game))
  const found = same.find((invite) => String(invite.id) === id) ?? same.find(({ from }) => String(from?.id) === id)
  if (found || !isRead) pointAt(`invite-${found?.id ?? id}`)
  else tellTrouble(game === null ? 'game.invite.closed' : 'game.invite.none')
}

export async function acceptInvite(invite: GameInvite, go: Go): Promise<void> {
  const { id, game } = invite
  // This version can't play the game, so the others shouldn't wait for the user.
  if (!gameOf(game)) return go(gamePagePath(game))
  const isHere = trackNavigation(HUB)
  const outcome = await acceptGameInvite(id)
  if (!outcome.ok) return tellTrouble(ACCEPT_TROUBLE[outcome.why], isHere())
  void answerInChat(invite, 'accepted')
  if (outcome.match) matchBegun(outcome.match)
  else if (outcome.room) await waitAtTable(outcome.room, go, isHere)
  else await refreshGamesHub()
}

export function declineInvite(invite: GameInvite): Promise<void> {
  void answerInChat(invite, 'declined')
  return declineGameInvite(invite.id)
}
