import type { Bilingual } from './locale'

/** Wraps a text that a user wrote, which is the same in both languages. */
export const bilingual = (text: string | null | undefined): Bilingual => ({ fa: text ?? '', en: text ?? '' })
