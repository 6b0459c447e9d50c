/** The language in which somebody has written, by the first letter: one that runs from the right is Persian here. */
export function languageOf(text: string): 'fa' | 'en' | undefined {
  const letter = /\p{L}/u.exec(text)?.[0]
  if (!letter) return undefined
  return /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}]/u.test(letter) ? 'fa' : 'en'
}

/**
 * For what somebody has written or is writing, in whatever language: `<p {...asWritten(text)}>`. It runs its own way, and a screen reader
 * takes the voice that can say it. An empty field runs as the page does: its placeholder is a sentence of the app's own.
 */
export const asWritten = (text: string | null | undefined): { dir?: 'auto'; lang?: 'fa' | 'en' } =>
  text ? { dir: 'auto', lang: languageOf(text) } : {}
