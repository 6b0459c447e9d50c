import type { Bilingual } from '#/core/i18n/locale'

/** A block of a legal document: a heading, paragraph, list item, note or warning, or a row with a label and a value. */
export type DocBlock = { k: 'h' | 'p' | 'li' | 'note' | 'warn'; text: Bilingual } | { k: 'row'; a: Bilingual; b: Bilingual }

const block =
  (k: 'h' | 'p' | 'li' | 'note' | 'warn') =>
  (fa: string, en: string): DocBlock => ({ k, text: { fa, en } })

export const docHeading = block('h')
export const docParagraph = block('p')
export const docItem = block('li')
export const docNote = block('note')
export const docWarning = block('warn')
export const docRow = (labelFa: string, labelEn: string, valueFa: string, valueEn: string): DocBlock => ({
  k: 'row',
  a: { fa: labelFa, en: labelEn },
  b: { fa: valueFa, en: valueEn },
})
