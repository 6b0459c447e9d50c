import type { Bilingual } from './locale'

/** The texts of one area. A key without one of its languages, or outside its area, is a type error. */
export type Words<Area extends string> = Record<`${Area}.${string}`, Bilingual>
