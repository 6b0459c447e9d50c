import { randomBytes, randomUUID } from 'node:crypto'
import { deserialize, serialize } from 'node:v8'
import type { Dialect } from './dialects'
import type { Ways } from './town/people'

/** A user as the stand-in stores them. Features keep their own data in bags. `me` has the other fields of /me. */
export interface User {
  id: number
  username: string
  name: string
  guest: boolean
  email: string | null
  phone: string | null
  password: string | null
  me: Record<string, unknown>
  /** A resident's habits. Real users have none. */
  ways?: Ways
  /** Until when this was a resident, before a real user signed in as them. */
  waysUntil?: number
  /** When the user signed up. */
  signedUpAt?: number
  /** A newcomer whom the town doesn't greet, so they begin with nothing. */
  isUnknown?: boolean
  /** When the user's app last made a request, and its language. */
  seenAt?: number
  lang?: 'fa' | 'en'
}

interface Session {
  userId: number
  deviceId: string
  expiresAt: number
}

export interface TokenPair {
  token: string
  refresh_token: string
}

const TOKEN_LIFE_MS = 60 * 60_000

interface Memory {
  users: Map<number, User>
  sessions: Map<string, Session>
  refreshes: Map<string, Session>
  /** Used refresh tokens, by the access token that each has produced. */
  spent: Map<string, string>
  bags: Map<string, unknown>
  lastId: number
}

/** All data of the stand-in: users, tokens and the features' bags. */
export class World {
  readonly #memory: Memory
  /** Requests without a route, and fields that no route accepts. Tests fail because of them. */
  readonly invalidRequests: string[] = []
  /** Servers differ in how they send some values, such as a table's code as a string or a number. True selects the less common way. */
  isOdd = false
  /** How responses and events are written; null for all fields, as the routes return them. */
  dialect = (process.env.KIVORA_DIALECT as Dialect | undefined) ?? null

  /** A new world, or a saved one. `root` comes before /v1 in the addresses that it sends. */
  constructor(
    saved?: Uint8Array,
    readonly root = '',
  ) {
    this.#memory = saved
      ? deserialize(saved)
      : { users: new Map(), sessions: new Map(), refreshes: new Map(), spent: new Map(), bags: new Map(), lastId: 1000 }
  }

  get users(): Map<number, User> {
    return this.#memory.users
  }

  /** Serialises the world. Bags with anything but plain data, maps and sets are reported and left out. */
  save(): Uint8Array {
    try {
      return serialize(this.#memory)
    } catch {
      const bags = [...this.#memory.bags].filter(([name, bag]) => {
        try {
          return serialize(bag)
        } catch (error) {
          console.error(`[stand-in] the bag “${name}” can’t be kept`, error)
          return false
        }
      })
      return serialize({ ...this.#memory, bags: new Map(bags) })
    }
  }

  /** A feature's own data, created on first use: plain values, maps and sets, which survive a restart. */
  dataOf<T>(name: string, make: () => T): T {
    const { bags } = this.#memory
    if (!bags.has(name)) bags.set(name, make())
    return bags.get(name) as T
  }

  /** Deletes a bag. Its next use creates it again. */
  dropBag(name: string): void {
    this.#memory.bags.delete(name)
  }

  /** The usual form of a value, or the alternative one. */
  chooseForm<T, U>(usual: T, odd: U): T | U {
    return this.isOdd ? odd : usual
  }

  nextId(): number {
    return ++this.#memory.lastId
  }

  addUser(fields: Partial<User> = {}): User {
    const id = fields.id ?? this.nextId()
    const basics = { username: `user${id}`, name: '', guest: false, email: null, phone: null, password: null, signedUpAt: Date.now() }
    const user: User = { id, ...basics, me: {}, ...fields }
    this.users.set(id, user)
    return user
  }

  findUser(test: (user: User) => boolean): User | undefined {
    for (const user of this.users.values()) if (test(user)) return user
    return undefined
  }

  issueTokens(user: User, deviceId = ''): TokenPair {
    const session = { userId: user.id, deviceId, expiresAt: Date.now() + TOKEN_LIFE_MS }
    const pair = { token: randomUUID(), refresh_token: randomBytes(24).toString('hex') }
    this.#memory.sessions.set(pair.token, session)
    this.#memory.refreshes.set(pair.refresh_token, session)
    return pair
  }

  /** A refresh token works until the token that it produced is used, because the response may have been lost. */
  refresh(refreshToken: string): TokenPair | null {
    const session = this.#memory.refreshes.get(refreshToken)
    const user = session && this.users.get(session.userId)
    if (!session || !user) return null
    const pair = this.issueTokens(user, session.deviceId)
    this.#memory.spent.set(pair.token, refreshToken)
    return pair
  }

  userOf(token = ''): User | undefined {
    const session = this.#memory.sessions.get(token)
    if (!session || session.expiresAt <= Date.now()) return undefined
    this.#memory.refreshes.delete(this.#memory.spent.get(token) ?? '')
    return this.users.get(session.userId)
  }

  /** All valid tokens. */
  get tokens(): Iterable<string> {
    return this.#memory.sessions.keys()
  }

  expireTokens(): void {
    for (const session of this.#memory.sessions.values()) session.expiresAt = 0
  }

  revoke(test: (session: Readonly<Session>) => boolean): void {
    const { sessions, refreshes } = this.#memory
    for (const list of [sessions, refreshes]) for (const [key, session] of list) if (test(session)) list.delete(key)
  }
}
