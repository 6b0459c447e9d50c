import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, failureText } from '#/core/net/request/failure'
import { hasSession } from '#/core/session/tokens'
import type { QuizState } from '#/games/quiz/store/quizStore'
import type { Person } from '#/people/person'
import { closeCurrentOverlays } from '#/ui/navigation/closeCurrentOverlays'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { startOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { HUB } from '../game'
import { gamePagePath, matchPath, roomPath, startFromHub } from '../gamePaths'
import { gameIdOf, gameOf } from '../games'
import { announceMatch } from '../lobby/announceMatch'
import { leaveQueue } from '../lobby/queue'
import type { GameMatch } from '../match/gameMatch'
import { alertNoMatch } from '../match/matchAlerts'
import { fetchMatch } from '../match/matchCalls'
import { stashMatch, takeStashedMatch } from '../match/stashedMatch'
import { ACCEPT_ERROR, acceptGameInvite, declineGameInvite } from '../rooms/inviteCalls'
import { answerInChat } from '../rooms/inviteToGame'
import { findRoomByCode, type JoinOutcome, joinRoom } from '../rooms/roomCalls'
import { setWatchSeats } from '../rooms/watchSeats'
import type { ActiveMatch, GameRoom } from '../tables'
import { highlightRow, openHubSheet, showHubError } from './hubSheet'
import { type GameInvite, gamesState } from './hubStore'
import { useQuizShown } from './quizShown'
import { refreshGamesHub } from './refreshHub'
import { fullTableText, type RoomWire } from './rooms'

/** Where the hub's controls lead. Actions that wait for a response also work after the user has left the hub. */
export type OpenPath = (path: string, options?: { replace: boolean }) => void | Promise<void>

/** The quiz is played on the hub itself. Its code loads with the first quiz, at the same time as that of its screen. */
async function withQuiz(run: (quiz: QuizState) => void): Promise<void> {
  const isStillHere = guardNavigation()
  useQuizShown.setState({ shown: true })
  try {
    const { useQuizStore } = await import('#/games/quiz/store/quizStore')
    run(useQuizStore.getState())
    const { phase, error } = useQuizStore.getState()
    useQuizShown.setState({ shown: phase !== 'idle' || error !== null })
  } catch (error) {
    useQuizShown.setState({ shown: false })
    showHubError(failureText(error), isStillHere())
  }
}

/** Searches for an opponent. Without an account, the opponent is a sample person: `opponent`, if given. */
export const startQuiz = ({ opponent, cup }: { opponent?: Person; cup?: string } = {}): Promise<void> =>
  withQuiz((quiz) => quiz.start(opponent, { cup }))

/**
 * Opens a quiz that has begun, or its result. A quiz that is being played stays open, because it follows its matches itself. A search for the
 * next opponent ends, and so does a match against the computer.
 */
function enterQuiz(match: GameMatch): Promise<void> {
  // The quiz's clock is running, and sheets over the hub wouldn't close by themselves, because no other screen opens.
  if (!useQuizShown.getState().shown) closeCurrentOverlays()
  return withQuiz(({ phase, match: shown, adopt }) => {
    const isNews = shown?.id !== match.id || (match.result !== null && !shown.result)
    const isSearching = phase === 'lobby' && !shown
    if (isSearching) void leaveQueue(match.game)
    if (phase === 'idle' || isSearching || shown?.id === null || (phase === 'result' && isNews)) adopt(match)
  })
}

/** `opponent`: the sample person who has invited the user. */
export const startGame = (game: string, openPath: OpenPath, opponent?: Person): void =>
  startFromHub(game, (path) => {
    if (game === 'quiz') void startQuiz({ opponent })
    else openPath(path)
  })

export async function enterMatch(match: GameMatch, openPath: OpenPath): Promise<void> {
  const { id, game } = match
  if (game === 'quiz' && globalThis.location?.pathname === HUB) return enterQuiz(match)
  // Its screen starts with the data that is already known.
  stashMatch(match)
  openPath(matchPath(game, id))
}

/**
 * Opens a match from a link, notification or table. If the user has left by the time the response arrives, they are asked instead of taken
 * there.
 */
export async function openMatch(id: number | string, openPath: OpenPath): Promise<void> {
  const isStillHere = guardNavigation()
  const match = takeStashedMatch(Number(id)) ?? (await fetchMatch(id).catch((error: unknown) => void alertNoMatch(error)))
  if (!match) await refreshGamesHub.runAgain()
  else if (isStillHere()) await enterMatch(match, openPath)
  else announceMatch(match)
}

/** Opens a match that the user has selected in the list. A game's own screen shows that the match is loading. The quiz has none. */
export function playMatch({ id, game, opponent }: Pick<ActiveMatch, 'id' | 'game' | 'opponent'>, openPath: OpenPath): Promise<void> | void {
  if (game === 'quiz') return hasSession() ? openMatch(id, openPath) : startQuiz({ opponent })
  openPath(hasSession() ? matchPath(game, id) : '/ludo')
}

/** For a quiz, the user waits on the hub, which opens it when it begins. A user who has left in the meantime is asked then. */
const waitAtTable = ({ game, id }: RoomWire, openPath: OpenPath, isStillHere: () => boolean) =>
  game === 'quiz' || !isStillHere() ? refreshGamesHub.runAgain() : openPath(roomPath(game, id))

const JOIN_ERROR: Record<(JoinOutcome & { ok: false })['why'], TextKey> = {
  ...FAILURE_TEXTS,
  full: 'game.room.full',
  closed: 'game.room.closed',
}

/** Joins a table, or returns to the user's own. */
export async function joinTable({ id, game, mine }: Pick<GameRoom, 'id' | 'game' | 'mine'>, openPath: OpenPath): Promise<void> {
  if (!gameOf(game)) return openPath(gamePagePath(game))
  if (mine || !hasSession()) {
    if (game === 'quiz') void startQuiz()
    else openPath(roomPath(game, id))
    return
  }
  // A badge's sheet, for example, would stay open over the table.
  const letOthersOpen = startOverlayActivity('wait')
  await takeSeat(id, openPath).finally(letOthersOpen)
}

async function takeSeat(id: GameRoom['id'], openPath: OpenPath): Promise<void> {
  const isStillHere = guardNavigation(HUB)
  const outcome = await joinRoom(id)
  if (!outcome.ok) {
    showHubError(JOIN_ERROR[outcome.why], isStillHere())
    await refreshGamesHub.runAgain()
    return
  }
  haptic('success')
  if (outcome.match) announceMatch(outcome.match)
  else await waitAtTable(outcome.room, openPath, isStillHere)
}

/** The server doesn't know sample tables, so their own data is shown. */
export function watchTable({ game, matchId, players }: GameRoom, openPath: OpenPath): void {
  if (matchId === undefined) {
    const order = game === 'monch' ? [3, 0, 1, 2] : [3, 1]
    const seats = [0, 1, 2, 3].map((seat) => players[order.indexOf(seat)] ?? null)
    setWatchSeats(seats, order)
  }
  openPath(matchId === undefined ? '/ludo?watch=1' : matchPath(game, matchId, true))
}

/** Opens a table by the code in a link. The user never joins without confirming. */
export async function openRoomCode(code: string, openPath: OpenPath): Promise<void> {
  const isStillHere = guardNavigation()
  const found = await findRoomByCode(code)
  // The user has left in the meantime.
  if (!isStillHere()) return
  if (!found.ok || found.can === 'gone') {
    showHubError(found.ok || found.why === 'refused' ? 'game.link.gone' : FAILURE_TEXTS[found.why])
    await refreshGamesHub.runAgain()
    return
  }
  const { room, can } = found
  if (can === 'watch') {
    if (room.match_id === null || gameOf(room.game)?.watched === false) return showHubError(fullTableText(room))
    return openPath(matchPath(room.game, room.match_id, true))
  }
  if (can === 'seated' && room.state === 'started' && room.match_id !== null) return openMatch(room.match_id, openPath)
  if (can === 'seated') return room.game === 'quiz' ? startQuiz() : openPath(roomPath(room.game, room.id))
  openHubSheet({ kind: 'table', room })
}

/**
 * Shows an invitation among the others. A notification names it by its id. A shared link names the sender and the `game`, and the user who
 * opens it may not be the invited one.
 */
export async function showInvite(id: string, game: string | null = null): Promise<void> {
  const isStillHere = guardNavigation()
  // The invitation may be newer than the last refresh.
  const isRead = await refreshGamesHub.runAgain()
  if (!isStillHere()) return
  const same = gamesState().invites.filter((invite) => game === null || invite.game === gameIdOf(game))
  const found = same.find((invite) => String(invite.id) === id) ?? same.find(({ from }) => String(from?.id) === id)
  if (found || !isRead) highlightRow(`invite-${found?.id ?? id}`)
  else showHubError(game === null ? 'game.invite.closed' : 'game.invite.none')
}

export async function acceptInvite(invite: GameInvite, openPath: OpenPath): Promise<void> {
  const { id, game } = invite
  // This version can't play the game, so the others shouldn't wait for the user.
  if (!gameOf(game)) return openPath(gamePagePath(game))
  const isStillHere = guardNavigation(HUB)
  const outcome = await acceptGameInvite(id)
  if (!outcome.ok) return showHubError(ACCEPT_ERROR[outcome.why], isStillHere())
  void answerInChat(invite, 'accepted')
  if (outcome.match) announceMatch(outcome.match)
  else if (outcome.room) await waitAtTable(outcome.room, openPath, isStillHere)
  else await refreshGamesHub.runAgain()
}

export function declineInvite(invite: GameInvite): Promise<void> {
  void answerInChat(invite, 'declined')
  return declineGameInvite(invite.id)
}
