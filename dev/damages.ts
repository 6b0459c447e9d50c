const isMap = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null && !Array.isArray(value)

/** Changes every value inside a value, the innermost first. */
function changeDeep(value: unknown, change: (value: unknown) => unknown): unknown {
  if (Array.isArray(value)) return change(value.map((item) => changeDeep(item, change)))
  if (isMap(value)) return change(Object.fromEntries(Object.entries(value).map(([name, item]) => [name, changeDeep(item, change)])))
  return change(value)
}
/** Changes every field of the state, but not the wrapper that the store writes. */
const changeEachField = (change: (value: unknown) => unknown) => (entry: string) => {
  try {
    const stored = JSON.parse(entry)
    if (!isMap(stored) || !isMap(stored.state)) return JSON.stringify(changeDeep(stored, change))
    const fields = Object.entries(stored.state).map(([name, field]) => [name, changeDeep(field, change)])
    return JSON.stringify({ state: Object.fromEntries(fields), version: stored.version })
  } catch {
    return entry
  }
}

/** Ways in which a stored entry can be damaged. */
export const DAMAGES: Readonly<Record<string, (entry: string) => string>> = {
  'with odd items among the others': changeEachField((value) =>
    Array.isArray(value) ? [null, ...value, 7, 'x', {}, []] : isMap(value) ? { odd: null, ...value, 0: {}, more: [7] } : value,
  ),
  'with texts for numbers, and numbers for texts': changeEachField((value) =>
    typeof value === 'string' ? 7 : typeof value === 'number' ? 'x' : value,
  ),
  'with nothing in any field': changeEachField((value) => (Array.isArray(value) || isMap(value) ? value : null)),
  'cut off': (entry) => entry.slice(0, entry.length / 2),
}
