import { loadTexts } from '#/core/i18n/dictionaries'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { type AlertSpec, pushAlert } from './alertStore'

interface TextAlert extends Omit<AlertSpec, 'title' | 'body'> {
  title: TextKey
  body?: TextKey
}

/** Shows a notice on whatever screen the user is, even if no screen has loaded the texts yet. */
export function showAlertText({ title, body, ...look }: TextAlert): void {
  const pushText = () => pushAlert({ ...look, title: translate(getLocale(), title), body: body && translate(getLocale(), body) })
  loadTexts().then(pushText, () => {})
}
