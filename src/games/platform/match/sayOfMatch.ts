import { isRefusal } from '#/core/net/apiClient'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { getLocale } from '#/ui/i18n/locale'
import { type TextKey, translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'

/** Shows a message about a match, on any screen. */
function say(title: TextKey, body?: TextKey): void {
  const [locale, ms] = [getLocale(), 5000]
  const tell = () => pushAlert({ id: 'match', tone: 'warning', ms, title: translate(locale, title), body: body && translate(locale, body) })
  loadTexts().then(tell, () => {})
}

/** The user tried to open a match that can't be shown. */
export const sayNoMatch = (error: unknown): void => say(isRefusal(error) ? 'game.match.gone' : 'game.match.away')

/** The match counts as resigned, but the server doesn't know yet. */
export const sayLeftLater = (): void => say('game.match.left', 'game.match.left.later')
