import { loadTexts } from '#/core/i18n/dictionaries'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { type AlertSpec, pushAlert } from './alertStore'

interface TextAlert extends Omit<AlertSpec, 'title' | 'body'> {
  title: TextKey
  body?: TextKey
  /** Values for both texts. */
  vars?: Record<string, string>
}

/** Shows a notice on whatever screen the user is, even if no screen has loaded the texts yet. */
export function showAlertText({ title, body, vars, ...look }: TextAlert): void {
  const show = (key: TextKey) => translate(getLocale(), key, vars)
  const pushText = () => pushAlert({ ...look, title: show(title), body: body && show(body) })
  loadTexts().then(pushText, () => {})
}
