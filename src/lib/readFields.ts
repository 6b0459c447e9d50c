/** For the one function that reads a reply or a stored record: what is missing or odd gives `null`, or nothing. */
export type Fields = Record<string, unknown>

export const fieldsOf = (value: unknown): Fields => (value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {})

/** An empty text counts as none. */
export const textOf = (value: unknown): string | null => (typeof value === 'string' && value ? value : null)

export const numberOf = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null)

export const listOf = <T>(value: unknown, kind: 'string' | 'number' | 'object'): T[] | null =>
  Array.isArray(value) ? (value.filter((item) => item !== null && typeof item === kind) as T[]) : null
