import type { Realtime } from './realtime'
import type { User, World } from './world'

export interface Call {
  world: World
  realtime: Realtime
  method: string
  path: string
  params: Record<string, string>
  query: URLSearchParams
  /** The JSON body, {} without one. */
  body: Record<string, unknown>
  /** An upload as it came, and its fields and files. */
  raw: Buffer
  form: () => Promise<FormData>
  headers: Record<string, string | undefined>
  token: string | undefined
  /** The signed-in person. Reading it without a valid token answers 401. */
  readonly user: User
}

/** An answer other than 200 with JSON. */
export class Failure extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    readonly more: Record<string, unknown> = {},
  ) {
    super(`${status} ${code}`)
  }
}

/** One field of the call is not as it should be, and why. */
export const invalid = (field: string, why: string) => new Failure(422, 'validation', { fields: { [field]: [why] } })

/** Bytes in place of JSON. */
export class FileReply {
  constructor(
    readonly bytes: Uint8Array,
    readonly type: string,
  ) {}
}
/** What a route gives to answer with a picture, a voice, a video. */
export const file = (bytes: Uint8Array, type: string) => new FileReply(bytes, type)

export interface Route {
  method: string
  pattern: string
  run: (call: Call) => unknown
}

/** `route('POST /posts/:id/like', ({ user, params }) => …)`: what it gives is the reply's JSON, nothing an empty reply. */
export function route(place: string, run: Route['run']): Route {
  const [method = 'GET', pattern = '/'] = place.split(' ')
  return { method, pattern, run }
}

/** What a person's app asks over the socket. */
export interface ActionCall {
  world: World
  realtime: Realtime
  user: User
  channel: string
  data: Record<string, unknown>
}

export interface Action {
  name: string
  run: (call: ActionCall) => object | undefined | Promise<object | undefined>
}

/** `action('roll', ({ world, user, data }) => …)`: what it gives is the reply's fields; a thrown `Failure` is its error. */
export const action = (name: string, run: Action['run']): Action => ({ name, run })

export function matchPath(pattern: string, path: string): Record<string, string> | null {
  const wanted = pattern.split('/')
  const given = path.split('/')
  if (wanted.length !== given.length) return null
  const params: Record<string, string> = {}
  for (const [k, part] of wanted.entries()) {
    const value = given[k]!
    if (part.startsWith(':')) params[part.slice(1)] = decodeURIComponent(value)
    else if (part !== value) return null
  }
  return params
}

/** One page of a list: `?cursor=` names where it goes on, `?limit=` how many are wanted. */
export function pageOf<T>(items: readonly T[], query: URLSearchParams, size = 20): { data: T[]; meta: { cursor: string | null } } {
  const from = Number(query.get('cursor') ?? 0) || 0
  const next = from + Math.min(Math.max(Number(query.get('limit')) || size, 1), 100)
  return { data: items.slice(from, next), meta: { cursor: next < items.length ? String(next) : null } }
}
