/** The types that a request's field can have, by name. */
interface Kinds {
  text: string
  number: number
  flag: boolean
  object: Record<string, unknown>
  file: File
}
type Kind = keyof Kinds
/** `text:40`: at most 40 characters. */
type Limited = Kind | `text:${number}`

/** `number`, `text:40`, `text[]`, `text|null`; `{ … }` for an object with its fields, and `[{ … }]` for a list of such objects. */
type Spec = Limited | `${Limited}[]` | `${Limited}|null` | Takes | readonly [Takes]
/** The fields of a request: `{ post_id: 'number', 'parent_id?': 'number' }`. A field with `?` is optional. */
export interface Takes {
  readonly [name: string]: Spec
}

type Held<S> = S extends Kind
  ? Kinds[S]
  : S extends `${infer L}[]`
    ? Held<L>[]
    : S extends `${infer L}|null`
      ? Held<L> | null
      : S extends `text:${number}`
        ? string
        : S extends readonly [infer T]
          ? Taken<T>[]
          : Taken<S>
/** A request's fields as the route receives them. */
export type Taken<T> = { [N in keyof T as N extends `${string}?` ? never : N]: Held<T[N]> } & {
  [N in keyof T as N extends `${infer Name}?` ? Name : never]?: Held<T[N]>
}

type Fields = Record<string, unknown>
const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)

const IS: Record<Kind, (value: unknown) => boolean> = {
  text: (value) => typeof value === 'string',
  number: Number.isFinite,
  flag: (value) => typeof value === 'boolean',
  object: isObject,
  file: (value) => value instanceof File,
}

function findFaultsAt(place: string, value: unknown, spec: Spec): string[] {
  if (typeof spec === 'string') {
    const [, kind, most = Number.POSITIVE_INFINITY] = /^(\w+)(?::(\d+))?/.exec(spec)!
    const is = (one: unknown) => IS[kind as Kind](one) && !(typeof one === 'string' && [...one].length > Number(most))
    const fits = spec.endsWith('[]') ? Array.isArray(value) && value.every(is) : is(value) || (value === null && spec.endsWith('|null'))
    return fits ? [] : [place]
  }
  if (!Array.isArray(spec)) return isObject(value) ? findFaults(value, spec as Takes, `${place}.`) : [place]
  return Array.isArray(value) ? value.flatMap((entry, k) => findFaultsAt(`${place}.${k}`, entry, spec[0])) : [place]
}

/** Names of fields that are missing, unknown or have another type. */
export function findFaults(given: Fields, takes: Takes, root = ''): string[] {
  const specs = new Map(Object.entries(takes).map(([name, spec]) => [name.replace('?', ''), spec]))
  const missing = Object.keys(takes).filter((name) => !name.endsWith('?') && !(name in given))
  return [
    ...missing.map((name) => root + name),
    ...Object.entries(given).flatMap(([name, value]) => {
      const spec = specs.get(name)
      return spec ? findFaultsAt(root + name, value, spec) : [root + name]
    }),
  ]
}

/** Frameworks trim texts, and turn empty ones into null. Passwords stay as they are. */
export function trimTexts(value: unknown, name = ''): unknown {
  if (typeof value === 'string') return name.endsWith('password') ? value : value.trim() || null
  if (Array.isArray(value)) return value.map((entry) => trimTexts(entry))
  if (!isObject(value) || value instanceof File) return value
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, trimTexts(field, key)]))
}

function setFormField(into: Fields, [key = '', ...rest]: string[], value: unknown): void {
  if (!rest.length) into[key] = value
  else if (/^\d*$/.test(rest[0]!)) into[key] = [...((into[key] as unknown[] | undefined) ?? []), value]
  else {
    into[key] ??= {}
    setFormField(into[key] as Fields, rest, value)
  }
}

/** Forms contain only strings. Those in an object stay strings, as in a database that stores the object as it came. */
function readValue(value: unknown, spec: Spec | undefined): unknown {
  if (Array.isArray(value))
    return value.map((entry) => readValue(entry, typeof spec === 'string' ? (spec.replace('[]', '') as Kind) : spec))
  if (typeof value !== 'string' || typeof spec !== 'string') return value
  if (spec.startsWith('flag')) return value === '1' || (value !== '0' && value)
  return spec.startsWith('number') && value !== '' && Number.isFinite(Number(value)) ? Number(value) : value
}

/** Converts a form to the equivalent JSON: names such as `payload[peaks][0]` and `files[]` become nested values. */
export function readForm(form: FormData, takes: Takes): Fields {
  const body: Fields = {}
  for (const [name, value] of form) setFormField(body, name.replaceAll(']', '').split('['), value)
  return Object.fromEntries(Object.entries(body).map(([name, value]) => [name, readValue(value, takes[name] ?? takes[`${name}?`])]))
}
