/*
 * Reads responses and stored records. `fieldsOf` returns the fields, and one function per type reads each of them (`textOf(name) ?? ''`).
 * `readList` throws if there is no list, as a request does without a response, and leaves out single invalid items.
 */
export type Fields = Record<string, unknown>

export const fieldsOf = (value: unknown): Fields => (value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {})

/** An empty text counts as missing. */
export const textOf = (value: unknown): string | null => (typeof value === 'string' && value ? value : null)

export const numberOf = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null)

/** An id or code, which some servers send as a text and others as a number. */
export const idOf = (value: unknown): string | null => textOf(value) ?? (numberOf(value) === null ? null : String(value))

/** What each item is: its type, or a function that reads it. The function returns null or throws if the item is invalid. */
type Item<T> = 'string' | 'number' | 'object' | ((item: Fields) => T | null | undefined)

/** Empty if there is no list. For stored records, and for optional parts of a response. */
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

/** Null if there is no list. */
export const listOf = <T>(value: unknown, item: Item<T>): T[] | null => (Array.isArray(value) ? optionalList(value, item) : null)

/** For the list that was requested: `readList(fieldsOf(reply).data, toPerson)`. */
export function readList<T>(value: unknown, item: Item<T>): T[] {
  const list = listOf(value, item)
  if (!list) throw new Error(`a list was asked for, and ${value === null ? 'null' : typeof value} came`)
  return list
}
