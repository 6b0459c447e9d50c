import { isMe } from '#/account/ownIdentity'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { isRefusal } from '#/core/net/request/apiErrors'
import { SECOND } from '#/lib/time'
import type { ApiUser } from '#/people/person'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { gameOf } from '../games'
import type { GameMatch } from './gameMatch'

const showMatchWarning = (title: TextKey, body?: TextKey) => showAlertText({ id: 'match', tone: 'warning', ms: 5000, title, body })

/** The user tried to open a match that can't be shown. */
export const alertNoMatch = (error: unknown): void => showMatchWarning(isRefusal(error) ? 'game.match.gone' : 'game.match.away')

/** The match has ended without a result. */
export const alertMatchCancelled = (): void => showMatchWarning('game.match.void', 'game.match.void.body')

/** The user has left the lobby during a search. */
export const alertSearchEnded = (): void => showMatchWarning('lobby.search.ended')

/** The user has left the lobby, and the server hasn't confirmed that their place is held. */
export const alertPlaceLost = (): void => showMatchWarning('quiz.queue.lost')

/** The match counts as resigned, but the server doesn't know yet. */
export const alertResignationPending = (): void => showMatchWarning('game.match.left', 'game.match.left.later')

function showAlertAbout({ id, game, players }: GameMatch, text: 'game.match.waits' | 'game.match.missed'): void {
  const locale = getLocale()
  const name = players.find(({ user }) => user && !isMe(user.id))?.user?.name ?? translate(locale, 'quiz.lobby.opponent')
  const title = translate(locale, text, { name, game: translate(locale, gameOf(game)?.name ?? 'game.one') })
  pushAlert({ id: `match-${id}`, title, ms: 5000 })
}

/** Somebody waits in a match that has begun while the user plays another one. */
export const alertMatchWaits = (match: GameMatch): void => showAlertAbout(match, 'game.match.waits')

/** That match has ended before the other one. */
export const alertMatchMissed = (match: GameMatch): void => void whenFree('result', () => showAlertAbout(match, 'game.match.missed'))

/** A match opens within this time. Its screen clears earlier notices. */
const OPENING_MS = 3 * SECOND

/** The user has lost their seat at a table with a friend, because a match has begun elsewhere. They are told after it. */
export function alertTableLeft({ name }: ApiUser): void {
  const locale = getLocale()
  const title = translate(locale, 'game.table.left', { name: name ?? translate(locale, 'quiz.lobby.opponent') })
  setTimeout(() => void whenFree('result', () => pushAlert({ id: 'table', title, ms: 5000 })), OPENING_MS)
}
