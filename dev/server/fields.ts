/** The types that a request's field can have, by name. */
interface Kinds {
  text: string
  number: number
  flag: boolean
  object: Record<string, unknown>
  file: File
}
type Kind = keyof Kinds

/** `number`, `text[]`, `text|null`; `{ … }` for an object with its fields, and `[{ … }]` for a list of such objects. */
type Spec = Kind | `${Kind}[]` | `${Kind}|null` | Takes | readonly [Takes]
/** The fields of a request: `{ post_id: 'number', 'parent_id?': 'number' }`. A field with `?` is optional. */
export interface Takes {
  readonly [name: string]: Spec
}

type Held<S> = S extends Kind
  ? Kinds[S]
  : S extends `${infer K extends Kind}[]`
    ? Kinds[K][]
    : S extends `${infer K extends Kind}|null`
      ? Kinds[K] | null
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
    const [kind = ''] = spec.split(/\[|\|/)
    const is = IS[kind as Kind]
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

function setFormField(into: Fields, [key = '', ...rest]: string[], value: unknown): void {
  if (!rest.length) into[key] = value
  else if (/^\d*$/.test(rest[0]!)) into[key] = [...((into[key] as unknown[] | undefined) ?? []), value]
  else {
    into[key] ??= {}
    setFormField(into[key] as Fields, rest, value)
  }
}

/** Forms contain only strings. */
function readValue(value: unknown, spec: Spec | undefined): unknown {
  if (Array.isArray(value))
    return value.map((entry) => readValue(entry, typeof spec === 'string' ? (spec.replace('[]', '') as Kind) : spec))
  if (isObject(value) && !(value instanceof File))
    return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, readValue(field, 'number')]))
  if (typeof value !== 'string' || typeof spec !== 'string') return value
  if (value === '' && spec.endsWith('|null')) return null
  if (spec.startsWith('flag')) return value === '1' || (value !== '0' && value)
  return spec.startsWith('number') && value !== '' && Number.isFinite(Number(value)) ? Number(value) : value
}

/** Converts a form to the equivalent JSON: names such as `payload[peaks][0]` and `files[]` become nested values. */
export function readForm(form: FormData, takes: Takes): Fields {
  const body: Fields = {}
  for (const [name, value] of form) setFormField(body, name.replaceAll(']', '').split('['), value)
  return Object.fromEntries(Object.entries(body).map(([name, value]) => [name, readValue(value, takes[name] ?? takes[`${name}?`])]))
}
