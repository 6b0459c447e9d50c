import { closeOverlaysHere } from '#/core/device/closeOverlaysHere'
import { haptic } from '#/core/device/haptics'
import { amongSamples } from '#/core/net/withoutAccount'
import type { QuizState } from '#/games/quiz/quizStore'
import type { Person } from '#/people/person'
import type { TextKey } from '#/ui/i18n/translate'
import { markPlace } from '#/ui/kit/markPlace'
import { HUB } from '../game'
import { gamePagePath, matchPath, roomPath, startFromHub } from '../gamePaths'
import { gameIdOf, gameOf } from '../games'
import { matchBegun } from '../lobby/matchBegun'
import type { GameMatch } from '../match/gameMatch'
import { holdMatch } from '../match/heldMatch'
import { fetchMatch } from '../match/matchCalls'
import { sayNoMatch } from '../match/sayOfMatch'
import { ACCEPT_TROUBLE, acceptGameInvite, declineGameInvite } from '../rooms/inviteCalls'
import { answerInChat } from '../rooms/inviteToGame'
import { findRoomByCode, joinRoom } from '../rooms/roomCalls'
import { setWatchSeats } from '../rooms/watchSeats'
import type { ActiveMatch, GameRoom } from '../tables'
import { openHubSheet, pointAt, tellTrouble } from './hubSheet'
import { type GameInvite, gamesState } from './hubStore'
import { useQuizShown } from './quizShown'
import { refreshGamesHub } from './refreshHub'
import { absorbRoom, type RoomWire } from './rooms'

/** Where the hub's controls lead. What happens only after an answer does so wherever the person is by then. */
export type Go = (path: string, options?: { replace: boolean }) => void | Promise<void>

/** The quiz is played on the hub itself. Its code comes with the first one, and that of its screen at the same time. */
async function withQuiz(run: (quiz: QuizState) => void): Promise<void> {
  useQuizShown.setState({ shown: true })
  try {
    const { useQuizStore } = await import('#/games/quiz/quizStore')
    run(useQuizStore.getState())
    const { phase, error } = useQuizStore.getState()
    useQuizShown.setState({ shown: phase !== 'idle' || error !== null })
  } catch {
    useQuizShown.setState({ shown: false })
    tellTrouble('quiz.error.offline')
  }
}

/** Looks for somebody to play with. Without an account a sample person sits down, `rival` where one is asked for. */
export const startQuiz = ({ rival, cup }: { rival?: Person; cup?: string } = {}): Promise<void> =>
  withQuiz((quiz) => quiz.start(rival, { cup }))

/** Opens a quiz that has begun, unless another one is being played: that knows of its own matches itself. */
function enterQuiz(match: GameMatch): Promise<void> {
  // Its clock runs, and no other screen comes with which the sheets over the hub would close.
  if (!useQuizShown.getState().shown) closeOverlaysHere()
  return withQuiz(({ phase, match: shown, adopt }) => {
    if (phase === 'idle' || (phase === 'result' && shown?.id !== match.id)) adopt(match)
  })
}

/** `rival`: who has asked for it, among the sample people. */
export const startGame = (game: string, go: Go, rival?: Person): void =>
  startFromHub(game, (path) => {
    if (game === 'quiz') void startQuiz({ rival })
    else go(path)
  })

export async function enterMatch(match: GameMatch, go: Go): Promise<void> {
  const { id, game } = match
  if (game === 'quiz' && globalThis.location?.pathname === HUB) return enterQuiz(match)
  // Its screen begins with what is known already.
  holdMatch(match)
  go(matchPath(game, id))
}

/** A match that somebody's link, a notice or a table leads to. Whoever is elsewhere when the answer comes is asked, and not led away. */
export async function openMatch(id: number | string, go: Go): Promise<void> {
  const isHere = markPlace()
  const match = await fetchMatch(id).catch((error: unknown) => void sayNoMatch(error))
  if (!match) await refreshGamesHub()
  else if (isHere()) await enterMatch(match, go)
  else matchBegun(match)
}

/** A match that the person chooses in the list. */
export function playMatch({ id, game, opponent }: Pick<ActiveMatch, 'id' | 'game' | 'opponent'>, go: Go): Promise<void> | void {
  if (!amongSamples()) return openMatch(id, go)
  if (game === 'quiz') return startQuiz({ rival: opponent })
  go('/ludo')
}

/** A quiz is waited for on the hub, which opens it when it begins. Whoever has gone on meanwhile is asked then. */
const waitAtTable = ({ game, id }: RoomWire, go: Go, isHere: () => boolean) =>
  game === 'quiz' || !isHere() ? refreshGamesHub() : go(roomPath(game, id))

const JOIN_TROUBLE: Partial<Record<string, TextKey>> = { full: 'game.room.full', closed: 'game.room.closed' }

/** Sits down at a table, or goes back to the person's own. */
export async function joinTable({ id, game, mine }: Pick<GameRoom, 'id' | 'game' | 'mine'>, go: Go): Promise<void> {
  if (!gameOf(game)) return go(gamePagePath(game))
  if (mine || amongSamples()) {
    if (game === 'quiz') void startQuiz()
    else go(roomPath(game, id))
    return
  }
  const isHere = markPlace(HUB)
  const outcome = await joinRoom(id)
  if (!outcome.ok) {
    tellTrouble(JOIN_TROUBLE[outcome.why] ?? 'quiz.error.offline')
    await refreshGamesHub()
    return
  }
  haptic('success')
  if (outcome.match) matchBegun(outcome.match)
  else await waitAtTable(outcome.room, go, isHere)
}

/** A sample table, which no server knows, is shown as it is. */
export function watchTable({ game, matchId, players }: GameRoom, go: Go): void {
  if (matchId === undefined) {
    const order = game === 'monch' ? [3, 0, 1, 2] : [3, 1]
    const seats = [0, 1, 2, 3].map((seat) => players[order.indexOf(seat)] ?? null)
    setWatchSeats(seats, order)
  }
  go(matchId === undefined ? '/ludo?watch=1' : matchPath(game, matchId, true))
}

/** Follows a table's code, which came with a link: nobody sits down without having said so. */
export async function openRoomCode(code: string, go: Go): Promise<void> {
  const isHere = markPlace()
  const found = await findRoomByCode(code)
  // Whoever has gone on meanwhile has let it be.
  if (!isHere()) return
  if (!found || found.can === 'gone') {
    tellTrouble('game.link.gone')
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
 * Leads to an invitation among the others. A notice names it by its number; a link that somebody has shared names them and their `game`, and
 * whoever follows it needn't be the one who is invited.
 */
export async function showInvite(id: string, game: string | null = null): Promise<void> {
  const isHere = markPlace()
  // It may have come after the hub was last asked for.
  const isRead = await refreshGamesHub.afresh()
  if (!isHere()) return
  const same = gamesState().invites.filter((invite) => game === null || invite.game === gameIdOf(game))
  const found = same.find((invite) => String(invite.id) === id) ?? same.find(({ from }) => String(from?.id) === id)
  if (found || !isRead) pointAt(`invite-${found?.id ?? id}`)
  else tellTrouble(game === null ? 'game.invite.closed' : 'game.invite.none')
}

export async function acceptInvite(invite: GameInvite, go: Go): Promise<void> {
  const { id, game } = invite
  // Nobody is to wait there for somebody who can't come.
  if (!gameOf(game)) return go(gamePagePath(game))
  const isHere = markPlace(HUB)
  const outcome = await acceptGameInvite(id)
  if (!outcome.ok) return tellTrouble(ACCEPT_TROUBLE[outcome.why])
  void answerInChat(invite, 'accepted')
  if (outcome.match) matchBegun(outcome.match)
  else if (outcome.room) {
    // The server's list may leave private tables out, and its match is to find the person anywhere.
    absorbRoom(outcome.room)
    await waitAtTable(outcome.room, go, isHere)
  } else await refreshGamesHub()
}

export function declineInvite(invite: GameInvite): Promise<void> {
  void answerInChat(invite, 'declined')
  return declineGameInvite(invite.id)
}
