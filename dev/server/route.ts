import { findFaults, readForm, type Taken, type Takes, trimTexts } from './fields'
import type { Realtime } from './realtime'
import type { User, World } from './world'

type Fields = Record<string, unknown>

/** The world in which a request runs. */
export interface Here {
  world: World
  realtime: Realtime
}

export interface Call<Body = Fields> extends Here {
  method: string
  path: string
  params: Record<string, string>
  query: URLSearchParams
  /** The fields of the JSON or form body; {} without a body. */
  body: Body
  /** The raw body of an upload. */
  raw: Buffer
  form: () => Promise<FormData>
  headers: Record<string, string | undefined>
  token: string | undefined
  /** The signed-in user. Reading it without a valid token answers 401. */
  readonly user: User
}

/** A response other than 200 with JSON. General limits have no code, because the framework answers for the route. */
export class Failure extends Error {
  constructor(
    readonly status: number,
    readonly code: string | null,
    readonly more: Record<string, unknown> = {},
  ) {
    super(`${status} ${code}`)
  }
}

/** One field of the request is invalid, and why. */
export const invalidField = (field: string, why: string) => new Failure(422, 'validation', { fields: { [field]: [why] } })

/** Bytes in place of JSON. */
export class FileReply {
  constructor(
    readonly bytes: Uint8Array,
    readonly type: string,
  ) {}
}
/** Lets a route answer with a picture, a voice message or a video. */
export const fileReply = (bytes: Uint8Array, type: string) => new FileReply(bytes, type)

export interface Route {
  method: string
  pattern: string
  run: (call: Call) => unknown
}

/** The app sent fields that no route accepts. A real server may refuse that, so it is refused here, and tests fail. */
function refuseFaults(world: World, place: string, faults: string[]): void {
  if (!faults.length) return
  world.invalidRequests.push(`${place}: ${faults.join(', ')}`)
  throw new Failure(422, 'validation', { fields: Object.fromEntries(faults.map((name) => [name, ['unknown']])) })
}

/**
 * `route('POST /posts/:id/vote', { option: 'number' }, ({ user, params, body }) => …)`: the handler returns the response's JSON, or nothing
 * for an empty response. The request may only have the named fields, and the query parameters after the `?`: `GET /explore?limit&cursor`.
 */
export function route(place: string, run: (call: Call<Record<string, never>>) => unknown): Route
export function route<const T extends Takes>(place: string, takes: T, run: (call: Call<Taken<T>>) => unknown): Route
export function route(place: string, ...[second, third]: unknown[]): Route {
  const [takes, run] = (third ? [second, third] : [{}, second]) as [Takes, Route['run']]
  const [method = 'GET', address = '/'] = place.split(' ')
  const [pattern = '/', names = ''] = address.split('?')
  const asked = names.split('&')
  const readBody = (call: Call, given: Fields) => {
    const body = trimTexts(given) as Fields
    const strangers = [...call.query.keys()].filter((name) => !asked.includes(name))
    refuseFaults(call.world, `${method} ${pattern}`, [...strangers.map((name) => `?${name}`), ...findFaults(body, takes)])
    call.body = body
    return run(call)
  }
  return {
    method,
    pattern,
    run: (call) =>
      call.headers['content-type']?.startsWith('multipart/')
        ? call.form().then((form) => readBody(call, readForm(form, takes)))
        : readBody(call, call.body),
  }
}

/** A request that a user's app sends over the socket. */
export interface ActionCall<Data = Fields> {
  world: World
  realtime: Realtime
  user: User
  channel: string
  data: Data
}

export interface Action {
  name: string
  run: (call: ActionCall) => object | undefined | Promise<object | undefined>
}

/**
 * `action('room_sync', { room_id: 'number' }, ({ world, user, data }) => reply)`: the handler returns the response's fields. A thrown
 * `Failure` becomes its error.
 */
export function action<const T extends Takes>(
  name: string,
  takes: T,
  run: (call: ActionCall<Taken<T>>) => object | undefined | Promise<object | undefined>,
): Action {
  return {
    name,
    run(call) {
      const { action: _, request_id: __, ...data } = call.data
      refuseFaults(call.world, `the action ${name}`, findFaults(data, takes))
      return run({ ...call, data: data as Taken<T> })
    },
  }
}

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

/** One page of a list: `?cursor=` is the start, `?limit=` the size. */
export function pageOf<T>(items: readonly T[], { world, query }: Pick<Call, 'world' | 'query'>, size = 20) {
  const from = Number(query.get('cursor') ?? 0) || 0
  const next = from + Math.min(Math.max(Number(query.get('limit')) || size, 1), 100)
  return { data: items.slice(from, next), meta: { cursor: next < items.length ? world.chooseForm(String(next), next) : null } }
}
