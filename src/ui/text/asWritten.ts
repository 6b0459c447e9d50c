/** The language in which somebody has written, by the first letter: one that runs from the right is Persian here. */
export function languageOf(text: string): 'fa' | 'en' | undefined {
  const letter = /\p{L}/u.exec(text)?.[0]
  if (!letter) return undefined
  return /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}]/u.test(letter) ? 'fa' : 'en'
}

/**
 * For what somebody has written, in whatever language: `<p {...asWritten(text)}>`. It runs its own way, and a screen reader takes the voice
 * that can say it.
 */
export const asWritten = (text: string) => ({ dir: 'auto', lang: languageOf(text) }) as const
