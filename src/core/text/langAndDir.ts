/**
 * The language of a user's text, determined by its first letter after the username at which a reply begins. A right-to-left letter counts as
 * Persian.
 */
export function languageOf(text: string): 'fa' | 'en' | undefined {
  const letter = /\p{L}/u.exec(text.replace(/^\p{Cf}*@\S+\s/u, ''))?.[0]
  if (!letter) return undefined
  return /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}]/u.test(letter) ? 'fa' : 'en'
}

/**
 * For text that a user has written or is writing, in any language: `<p {...langAndDir(text)}>`. It gets its own text direction, and screen
 * readers use the right voice. An empty field keeps the direction of the page, because its placeholder is one of the app's own texts.
 */
export const langAndDir = (text: string | null | undefined): { dir?: 'auto'; lang?: 'fa' | 'en' } =>
  text ? { dir: 'auto', lang: languageOf(text) } : {}
