import type { Bilingual } from './locale'

/** The texts of one area. A key that lacks a language or has another prefix is a type error. */
export type Words<Area extends string> = Record<`${Area}.${string}`, Bilingual>
