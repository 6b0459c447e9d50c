import type { TextKey } from '#/core/i18n/translate'
import { isRefusal } from '#/core/net/request/apiErrors'
import { showAlertText } from '#/ui/kit/notices/showAlertText'

const showMatchWarning = (title: TextKey, body?: TextKey) => showAlertText({ id: 'match', tone: 'warning', ms: 5000, title, body })

/** The user tried to open a match that can't be shown. */
export const alertNoMatch = (error: unknown): void => showMatchWarning(isRefusal(error) ? 'game.match.gone' : 'game.match.away')

/** The match has ended without a result. */
export const alertMatchCancelled = (): void => showMatchWarning('game.match.void', 'game.match.void.body')

/** The user has left the lobby during a search. */
export const alertSearchEnded = (): void => showMatchWarning('lobby.search.ended')

/** The match counts as resigned, but the server doesn't know yet. */
export const alertResignationPending = (): void => showMatchWarning('game.match.left', 'game.match.left.later')
