import { randomBytes, randomUUID } from 'node:crypto'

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

/** All that the stand-in remembers: in memory, gone with the process. */
export class World {
  readonly users = new Map<number, User>()
  readonly #sessions = new Map<string, Session>()
  readonly #refreshes = new Map<string, Session>()
  /** Used refresh tokens, by the access token that each has brought. */
  readonly #spent = new Map<string, string>()
  readonly #bags = new Map<string, unknown>()
  #lastId = 1000

  /** A feature's own data, made on first use. */
  bag<T>(name: string, make: () => T): T {
    if (!this.#bags.has(name)) this.#bags.set(name, make())
    return this.#bags.get(name) as T
  }

  nextId(): number {
    return ++this.#lastId
  }

  addUser(fields: Partial<User> = {}): User {
    const id = fields.id ?? this.nextId()
    const user: User = { id, username: `user${id}`, name: '', guest: false, email: null, phone: null, password: null, me: {}, ...fields }
    this.users.set(id, user)
    return user
  }

  findUser(test: (user: User) => boolean): User | undefined {
    return [...this.users.values()].find(test)
  }

  issueTokens(user: User, deviceId = ''): TokenPair {
    const session = { userId: user.id, deviceId, expiresAt: Date.now() + TOKEN_LIFE_MS }
    const pair = { token: randomUUID(), refresh_token: randomBytes(24).toString('hex') }
    this.#sessions.set(pair.token, session)
    this.#refreshes.set(pair.refresh_token, session)
    return pair
  }

  /** A refresh token is good until the token that it brought is used: the reply may have been lost on the way. */
  refresh(refreshToken: string): TokenPair | null {
    const session = this.#refreshes.get(refreshToken)
    const user = session && this.users.get(session.userId)
    if (!session || !user) return null
    const pair = this.issueTokens(user, session.deviceId)
    this.#spent.set(pair.token, refreshToken)
    return pair
  }

  userOf(token = ''): User | undefined {
    const session = this.#sessions.get(token)
    if (!session || session.expiresAt <= Date.now()) return undefined
    this.#refreshes.delete(this.#spent.get(token) ?? '')
    return this.users.get(session.userId)
  }

  expireTokens(): void {
    for (const session of this.#sessions.values()) session.expiresAt = 0
  }

  revoke(test: (session: Readonly<Session>) => boolean): void {
    for (const list of [this.#sessions, this.#refreshes]) for (const [key, session] of list) if (test(session)) list.delete(key)
  }
}
