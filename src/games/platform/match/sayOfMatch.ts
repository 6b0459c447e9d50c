import { isRefusal } from '#/core/net/apiClient'
import type { TextKey } from '#/ui/i18n/translate'
import { sayText } from '#/ui/kit/sayText'

const say = (title: TextKey, body?: TextKey) => sayText({ id: 'match', tone: 'warning', ms: 5000, title, body })

/** The user tried to open a match that can't be shown. */
export const sayNoMatch = (error: unknown): void => say(isRefusal(error) ? 'game.match.gone' : 'game.match.away')

/** The match has ended without a result. */
export const sayCalledOff = (): void => say('game.match.void', 'game.match.void.body')

/** The user has left the lobby during a search. */
export const saySearchEnded = (): void => say('lobby.search.ended')

/** The match counts as resigned, but the server doesn't know yet. */
export const sayLeftLater = (): void => say('game.match.left', 'game.match.left.later')
