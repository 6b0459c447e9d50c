/**
 * Two ways in which some servers write the same data. `terse`: they leave out fields that are null or empty. `lists`: they write empty maps,
 * and maps with the keys 0 to n, as lists.
 */
export type Dialect = 'terse' | 'lists'

const isEmpty = (value: unknown) => value === null || value === '' || (typeof value === 'object' && !Object.keys(value).length)

function toDialect(value: unknown, dialect: Dialect): unknown {
  if (!value || typeof value !== 'object') return value
  if (Array.isArray(value)) return value.map((item) => toDialect(item, dialect))
  const fields = Object.entries(value).map(([name, field]) => [name, toDialect(field, dialect)] as const)
  if (dialect === 'terse') return Object.fromEntries(fields.filter(([, field]) => !isEmpty(field)))
  return fields.every(([name], at) => name === String(at)) ? fields.map(([, field]) => field) : Object.fromEntries(fields)
}

/** The JSON of a response or event. What the request asked for is always there: `data`, `people`, or the only field. */
export function writeJson(value: unknown, dialect: Dialect | null): string {
  const json = JSON.stringify(value)
  if (!dialect) return json
  const plain = JSON.parse(json)
  const asked = Object.keys(plain ?? {}).filter((name, _, all) => name === 'data' || name === 'people' || all.length === 1)
  const written = toDialect(plain, dialect)
  const kept = dialect === 'terse' && !Array.isArray(plain) && asked.map((name) => [name, toDialect(plain[name], dialect)])
  return JSON.stringify(kept ? { ...(written as object), ...Object.fromEntries(kept) } : written)
}
