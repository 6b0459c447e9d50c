/*
 * How a reply or a stored record is read: `fieldsOf` takes it apart, and one function gives each field its kind (`textOf(name) ?? ''`).
 * A list is a list or a failure: `readList` throws where there is none, as a call without an answer does, and leaves single odd items out.
 */
export type Fields = Record<string, unknown>

export const fieldsOf = (value: unknown): Fields => (value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {})

/** An empty text counts as none. */
export const textOf = (value: unknown): string | null => (typeof value === 'string' && value ? value : null)

export const numberOf = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null)

/** An id or a code, which comes as a text from one server and as a number from the next. */
export const idOf = (value: unknown): string | null => textOf(value) ?? (numberOf(value) === null ? null : String(value))

/** What each item is: its kind, or what reads it and gives null, or throws, for an odd one. */
type Item<T> = 'string' | 'number' | 'object' | ((item: Fields) => T | null | undefined)

/** Empty where there is no list: for stored records, and for what a reply may leave out. */
export function optionalList<T>(value: unknown, item: Item<T>): T[] {
  if (!Array.isArray(value)) return []
  if (typeof item === 'string') return value.filter((one) => one !== null && typeof one === item)
  return value.flatMap((one) => {
    try {
      const read = item(fieldsOf(one))
      return read == null ? [] : [read]
    } catch {
      return []
    }
  })
}

/** Null where there is no list. */
export const listOf = <T>(value: unknown, item: Item<T>): T[] | null => (Array.isArray(value) ? optionalList(value, item) : null)

/** For what a reply is asked for: `readList(fieldsOf(reply).data, toPerson)`. */
export function readList<T>(value: unknown, item: Item<T>): T[] {
  const list = listOf(value, item)
  if (!list) throw new Error(`a list was asked for, and ${value === null ? 'null' : typeof value} came`)
  return list
}
