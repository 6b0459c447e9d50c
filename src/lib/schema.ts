import { type Fields, isMap } from './readFields'
import { rethrowBug } from './rethrowBug'

/*
 * The formats of stored records. Each shape reads a value, and throws if it is damaged. Together they describe how a store reads its
 * data: `read: fields({ entries: array(object({ id: string, at: number, photo: optional(string) })) })`. A damaged item is left out of its
 * list, and a damaged field gets its default. Why not Valibot: these rules for damaged data would still need 60 lines, and each start would
 * load 7 kB more.
 */
export type Schema<T> = (value: unknown) => T

function throwDamaged(value: unknown): never {
  throw new Error(`damaged: ${typeof value}`)
}

export const string: Schema<string> = (value) => (typeof value === 'string' ? value : throwDamaged(value))
export const number: Schema<number> = (value) => (Number.isFinite(value) ? (value as number) : throwDamaged(value))
export const boolean: Schema<boolean> = (value) => (typeof value === 'boolean' ? value : throwDamaged(value))
/** For values that are checked where they are used. */
export const unknown: Schema<unknown> = (value) => value

export const oneOf =
  <const T>(known: readonly T[]): Schema<T> =>
  (value) =>
    known.includes(value as T) ? (value as T) : throwDamaged(value)

/** Reads a value, or returns `otherwise` if it is damaged. */
const or =
  <T, Else>(shape: Schema<T>, otherwise: Else): Schema<T | Else> =>
  (value) => {
    try {
      return shape(value)
    } catch (error) {
      rethrowBug(error)
      return otherwise
    }
  }
export const nullable = <T>(shape: Schema<T>): Schema<T | null> => or(shape, null)
/** For an optional field. If it is missing, it stays missing, even if it could be `null`. */
export const optional = <T>(shape: Schema<T>): Schema<T | undefined> => {
  const read = or(shape, undefined)
  return (value) => (value === undefined ? value : read(value))
}

const LOST = Symbol('damaged')

export const array =
  <T>(shape: Schema<T>): Schema<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(or(shape, LOST)).filter((item): item is Awaited<T> & T => item !== LOST) : throwDamaged(value)

/** Like `array`, but a single damaged item makes the whole list damaged. For lists that make sense only as a whole. */
export const strictArray =
  <T>(shape: Schema<T>): Schema<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(shape) : throwDamaged(value)

/** Entries by their names or ids. */
export const record =
  <T>(shape: Schema<T>): Schema<Record<string, T>> =>
  (value) => {
    if (!isMap(value)) return throwDamaged(value)
    const read = or(shape, LOST)
    return Object.fromEntries(
      Object.entries(value).flatMap(([name, item]) => [[name, read(item)] as const].filter(([, one]) => one !== LOST)),
    ) as Record<string, T>
  }

export const lngLat: Schema<[number, number]> = (value) => {
  const [lng, lat] = strictArray(number)(value)
  return [number(lng), number(lat)]
}

type Shapes = Record<string, Schema<unknown>>
type Shaped<S extends Shapes> = { [K in keyof S]: ReturnType<S[K]> }

/** Damaged if one of its fields is. */
export const object = <S extends Shapes>(shapes: S): Schema<Shaped<S>> => {
  const fields = Object.entries(shapes)
  return (value) => {
    if (!isMap(value)) return throwDamaged(value)
    const read: Fields = {}
    for (const [name, shape] of fields) {
      const field = shape(value[name])
      if (field !== undefined) read[name] = field
    }
    return read as Shaped<S>
  }
}

/** A text in both languages. */
export const bilingualText = object({ fa: string, en: string })

/** Reads these fields of a store. A damaged field is undefined, and so gets its default. */
export const fields =
  <S extends Shapes>(shapes: S) =>
  (stored: Fields): { [K in keyof S]: ReturnType<S[K]> | undefined } =>
    Object.fromEntries(Object.entries(shapes).map(([name, shape]) => [name, optional(shape)(stored[name])])) as Shaped<S>
