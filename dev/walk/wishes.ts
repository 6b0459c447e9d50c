import type { Phone } from './phone'
import type { Picture } from './pictures'

/**
 * The values that a user expects after an action, by their path in the server's data: `{ 'posts.7.liked': true }`. `texts.post12` is a text
 * that a user has written, or null once they have deleted it.
 */
export type Wishes = Record<string, unknown>

interface Wish {
  user: number
  /** The number of the phone. */
  who: number
  /** Position in the order of the taps. */
  tap: number
  name: string
  value: unknown
}

/** Each text begins with a mark of its own: its kind and a number. */
export const markOf = (text: string): string => /^[a-z]+\d+\b/.exec(text)?.[0] ?? ''

const isText = (name: string) => name.startsWith('texts.')
const isSame = (one: Wish, other: Wish) => one.name === other.name && (isText(one.name) || one.user === other.user)
const isEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

function findValue(held: unknown, [name, ...rest]: string[]): unknown {
  if (name === undefined || !held) return held
  return Array.isArray(held) ? held.some((entry) => String(entry) === name) : findValue((held as Picture)[name], rest)
}

/** Records the values that users expect, independently of the phones and the server. */
export function startWishes() {
  let wishes: Wish[] = []
  const excused = new Set<RegExp>()
  let taps = 0
  let settled = 0
  /** Whether `other` replaces `one` as the expected value. A deleted text stays deleted. */
  const isOver = (one: Wish, other: Wish) => {
    if (one === other || !isSame(one, other)) return false
    const isDeleted = (wish: Wish) => isText(wish.name) && wish.value === null
    if (isDeleted(one) || isDeleted(other)) return !isDeleted(one)
    // Until everything has arrived, the last choice on another phone may win.
    return one.tap < other.tap && (one.who === other.who || (one.tap <= settled && other.tap > settled))
  }
  const giveUp = (called: string) => {
    wishes = wishes.filter(({ name }) => name !== called)
  }
  return {
    /** Call this at the tap. It returns a function that takes the expected values once they are known. */
    recordTap: (who: number, { user }: Phone) => {
      const tap = ++taps
      return (wished: Wishes) => {
        const news = Object.entries(wished).map(([name, value]) => ({ user: user.id, who, tap, name, value }))
        const all = [...wishes, ...news]
        wishes = all.filter((one) => !all.some((other) => isOver(one, other))).sort((one, other) => one.tap - other.tap)
      }
    },
    /** Everything has arrived, so later choices on any phone win. */
    markSettled: () => {
      settled = taps
    },
    /** Drops an expected value after an error message, because the action has failed or its result is unknown. */
    giveUp,
    /** Expects `value` once `change` has succeeded. If the app is closed before that, the result stays unknown. */
    expectAfter: async (change: Promise<unknown>, name: string, value: unknown): Promise<Wishes | undefined> => {
      const inDoubt = new RegExp(`^${name}$`)
      excused.add(inDoubt)
      const isDone = await change
      excused.delete(inDoubt)
      if (isDone) return { [name]: value }
      giveUp(name)
    },
    /** Ignores differences in these values from now on, because other events may change them. */
    ignoreNames: (names: RegExp) => void excused.add(names),
    has: ({ user }: Phone, name: string, value: unknown) =>
      wishes.some((wish) => wish.user === user.id && wish.name === name && isEqual(wish.value, value)),
    /** Describes the user's expected values that the server's data lacks. */
    findBroken({ user }: Phone, held: Picture): string[] {
      const own = wishes.filter((wish) => wish.user === user.id)
      return [...new Set(own.map(({ name }) => name))].flatMap((name) => {
        const wanted = own.filter((wish) => wish.name === name).map(({ value }) => value)
        const actual = findValue(held, name.split('.')) ?? (isText(name) ? null : undefined)
        // The thing itself is gone, such as a liked post.
        if (actual === undefined || wanted.some((value) => isEqual(value, actual))) return []
        // Nothing excuses a text that exists twice.
        const isExcused = !(isText(name) && Array.isArray(actual)) && [...excused].some((names) => names.test(name))
        if (isExcused) return []
        const list = wanted.map((value) => JSON.stringify(value)).join(' or ')
        return `“${name.replace(/d?[\da-f-]{36}|\d+/g, '…')}” isn’t what the user wanted\n  ${user.name} wanted ${name}: ${list}\n  it is ${JSON.stringify(actual)}`
      })
    },
    /** The marks of all texts that were taken back. */
    get deleted(): string[] {
      return wishes.flatMap(({ name, value }) => (isText(name) && value === null ? name.slice('texts.'.length) : []))
    },
  }
}
