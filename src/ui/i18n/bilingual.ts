import type { Bilingual } from './locale'

/** What a person wrote, which is the same in both languages. */
export const bilingual = (text: string | null | undefined): Bilingual => ({ fa: text ?? '', en: text ?? '' })
