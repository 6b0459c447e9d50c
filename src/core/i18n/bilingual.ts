import { fieldsOf, textOf } from '#/lib/readFields'
import { type Bilingual, getLocale } from './locale'

/** Wraps a text that a user wrote, which is the same in both languages. */
export const bilingual = (text: string | null | undefined): Bilingual => ({ fa: text ?? '', en: text ?? '' })

/** Reads a stored text that a user wrote. Earlier versions of the app stored it in both languages. */
export const writtenText = (value: unknown): string => textOf(value) ?? textOf(fieldsOf(value)[getLocale()]) ?? ''
