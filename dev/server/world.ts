import { randomBytes, randomUUID } from 'node:crypto'
import { deserialize, serialize } from 'node:v8'
import type { Ways } from './town/people'

/** A person as the stand-in knows them. Features keep their own data in bags; `me` is what /me says of them beyond these fields. */
export interface User {
  id: number
  username: string
  name: string
  guest: boolean
  email: string | null
  phone: string | null
  password: string | null
  me: Record<string, unknown>
  /** How somebody of the town lives. Who comes from outside has none. */
  ways?: Ways
  /** Until when they had such ways: then somebody from outside has signed in as them. */
  waysUntil?: number
  /** When their app was last heard, and the language in which it speaks. */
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
  /** Used refresh tokens, by the access token that each has brought. */
  spent: Map<string, string>
  bags: Map<string, unknown>
  lastId: number
}

/** All that the stand-in remembers: people, tokens and the features' bags. */
export class World {
  readonly #memory: Memory
  /** What the app has said that no route takes. */
  readonly strange: string[] = []
  /** Servers differ in how they send some things, such as a table's code as a text or a number: true is the less usual way. */
  isOdd = false

  /** A new world, or one that was saved. `root` stands before /v1 in the addresses that it gives out. */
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

  /** Everything, as bytes. A bag that holds more than plain data, maps and sets is named and left behind. */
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

  /** A feature's own data, made on first use: plain values, maps and sets, which outlive a restart. */
  bag<T>(name: string, make: () => T): T {
    const { bags } = this.#memory
    if (!bags.has(name)) bags.set(name, make())
    return bags.get(name) as T
  }

  /** The next use of the bag makes it anew. */
  dropBag(name: string): void {
    this.#memory.bags.delete(name)
  }

  /** The usual way to send something, or the other one. */
  either<T, U>(usual: T, odd: U): T | U {
    return this.isOdd ? odd : usual
  }

  nextId(): number {
    return ++this.#memory.lastId
  }

  addUser(fields: Partial<User> = {}): User {
    const id = fields.id ?? this.nextId()
    const user: User = { id, username: `user${id}`, name: '', guest: false, email: null, phone: null, password: null, me: {}, ...fields }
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

  /** A refresh token is good until the token that it brought is used: the reply may have been lost on the way. */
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

  /** All that were issued and not taken back. */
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
