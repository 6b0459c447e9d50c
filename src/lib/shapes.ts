import { type Fields, isMap } from './readFields'
import { tellFault } from './tellFault'

/*
 * The formats of stored records. Each shape reads a value, and throws if it is damaged. Together they describe how a store reads its
 * data: `read: shaped({ entries: listed(record({ id: text, at: number, photo: maybe(text) })) })`. A damaged item is left out of its list,
 * and a damaged field gets its default. Why not Valibot: every start would load 7 kB more.
 */
export type Shape<T> = (value: unknown) => T

function damaged(value: unknown): never {
  throw new Error(`damaged: ${typeof value}`)
}

export const text: Shape<string> = (value) => (typeof value === 'string' ? value : damaged(value))
export const number: Shape<number> = (value) => (Number.isFinite(value) ? (value as number) : damaged(value))
export const flag: Shape<boolean> = (value) => (typeof value === 'boolean' ? value : damaged(value))
/** For values that are checked where they are used. */
export const anything: Shape<unknown> = (value) => value

export const oneOf =
  <const T>(known: readonly T[]): Shape<T> =>
  (value) =>
    known.includes(value as T) ? (value as T) : damaged(value)

/** Reads a value, or returns `otherwise` if it is damaged. */
const or =
  <T, Else>(shape: Shape<T>, otherwise: Else): Shape<T | Else> =>
  (value) => {
    try {
      return shape(value)
    } catch (error) {
      tellFault(error)
      return otherwise
    }
  }
export const orNull = <T>(shape: Shape<T>): Shape<T | null> => or(shape, null)
/** For an optional field. If it is missing, it stays missing, even if it could be `null`. */
export const maybe = <T>(shape: Shape<T>): Shape<T | undefined> => {
  const read = or(shape, undefined)
  return (value) => (value === undefined ? value : read(value))
}

const LOST = Symbol('damaged')

export const listed =
  <T>(shape: Shape<T>): Shape<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(or(shape, LOST)).filter((item): item is Awaited<T> & T => item !== LOST) : damaged(value)

/** Like `listed`, but a single damaged item makes the whole list damaged. For lists that make sense only as a whole. */
export const whole =
  <T>(shape: Shape<T>): Shape<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(shape) : damaged(value)

/** Entries by their names or ids. */
export const mapped =
  <T>(shape: Shape<T>): Shape<Record<string, T>> =>
  (value) => {
    if (!isMap(value)) return damaged(value)
    const read = or(shape, LOST)
    return Object.fromEntries(
      Object.entries(value).flatMap(([name, item]) => [[name, read(item)] as const].filter(([, one]) => one !== LOST)),
    ) as Record<string, T>
  }

export const place: Shape<[number, number]> = (value) => {
  const [lng, lat] = whole(number)(value)
  return [number(lng), number(lat)]
}

type Shapes = Record<string, Shape<unknown>>
type Shaped<S extends Shapes> = { [K in keyof S]: ReturnType<S[K]> }

/** Damaged if one of its fields is. */
export const record = <S extends Shapes>(shapes: S): Shape<Shaped<S>> => {
  const fields = Object.entries(shapes)
  return (value) => {
    if (!isMap(value)) return damaged(value)
    const read: Fields = {}
    for (const [name, shape] of fields) {
      const field = shape(value[name])
      if (field !== undefined) read[name] = field
    }
    return read as Shaped<S>
  }
}

/** A text in both languages. */
export const pair = record({ fa: text, en: text })

/** Reads these fields of a store. A damaged field is undefined, and so gets its default. */
export const shaped =
  <S extends Shapes>(shapes: S) =>
  (stored: Fields): { [K in keyof S]: ReturnType<S[K]> | undefined } =>
    Object.fromEntries(Object.entries(shapes).map(([name, shape]) => [name, maybe(shape)(stored[name])])) as Shaped<S>
