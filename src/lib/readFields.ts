import { rethrowBug } from './rethrowBug'

/*
 * Reads responses and stored records. `fieldsOf` returns the fields, and one function per type reads each of them (`textOf(name) ?? ''`).
 * `readList` throws if there is no list, as a request does without a response, and leaves out single invalid items. Why not Valibot or Zod:
 * servers write the same value in different ways, so each field would need its own conversion.
 */
export type Fields = Record<string, unknown>

export const fieldsOf = (value: unknown): Fields => (value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {})

/** Whether a map was sent, perhaps an empty one. */
export const isMap = (value: unknown): value is Fields => fieldsOf(value) === value || (Array.isArray(value) && !value.length)

/** An empty text counts as missing. */
export const textOf = (value: unknown): string | null => (typeof value === 'string' && value ? value : null)

export const numberOf = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null)

/** An id or code, which some servers send as a text and others as a number. */
export const idOf = (value: unknown): string | null => textOf(value) ?? (numberOf(value) === null ? null : String(value))

/** The type of each item, or a function that reads it. The function returns null or throws if the item is invalid. */
type Item<T> = 'string' | 'number' | 'object' | ((item: Fields) => T | null | undefined)

function tryRead<T>(read: () => T): T | null {
  try {
    return read()
  } catch (error) {
    rethrowBug(error)
    return null
  }
}

/** Empty if there is no list. For stored records, and for optional parts of a response. */
export function optionalList<T>(value: unknown, item: Item<T>): T[] {
  if (!Array.isArray(value)) return []
  if (typeof item === 'string') return value.filter((entry) => entry !== null && typeof entry === item)
  return value.flatMap((entry) => {
    const read = tryRead(() => item(fieldsOf(entry)))
    return read == null ? [] : [read]
  })
}

/**
 * Entries by their names or ids: `mapOf(reply.prices, numberOf)`. Missing and invalid entries are left out. Some server languages write an
 * empty map as `[]`, and one with the keys 0 to n as a list.
 */
export function mapOf<T>(value: unknown, item: (value: unknown, key: string) => T | null | undefined): Record<string, T> {
  const entries = Object.entries(Array.isArray(value) ? value : fieldsOf(value))
  return Object.fromEntries(
    entries.flatMap(([key, entry]): [string, T][] => {
      const read = tryRead(() => item(entry, key))
      return read == null ? [] : [[key, read]]
    }),
  )
}

/** The items as they were sent; none if there is no list. For lists whose places count, and for lists of lists. */
export const itemsOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** Null if there is no list. */
export const listOf = <T>(value: unknown, item: Item<T>): T[] | null => (Array.isArray(value) ? optionalList(value, item) : null)

/** The response lacks the list that was requested. */
export class NoList extends Error {}

/** For the list that was requested: `readList(fieldsOf(reply).data, toPerson)`. */
export function readList<T>(value: unknown, item: Item<T>): T[] {
  const list = listOf(value, item)
  if (!list) throw new NoList(`expected a list, got ${value === null ? 'null' : typeof value}`)
  return list
}
