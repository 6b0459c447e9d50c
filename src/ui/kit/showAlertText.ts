import { loadTexts } from '#/ui/i18n/dictionaries'
import { getLocale } from '#/ui/i18n/locale'
import { type TextKey, translate } from '#/ui/i18n/translate'
import { type AlertSpec, pushAlert } from './alertStore'

interface TextAlert extends Omit<AlertSpec, 'title' | 'body'> {
  title: TextKey
  body?: TextKey
}

/** Shows a notice on whatever screen the user is, even if no screen has loaded the texts yet. */
export function showAlertText({ title, body, ...look }: TextAlert): void {
  const say = () => pushAlert({ ...look, title: translate(getLocale(), title), body: body && translate(getLocale(), body) })
  loadTexts().then(say, () => {})
}
