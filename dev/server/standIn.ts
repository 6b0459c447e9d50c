import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'
import { pause } from '#/lib/time'
import { hostOf } from '../hosts'
import { type Dialect, writeJson } from './dialects'
import { enterApp } from './enterApp'
import { Realtime } from './realtime'
import { type Call, Failure, FileReply, matchPath } from './route'
import { actions, routes } from './routes'
import { habits } from './town'
import { Life } from './town/life'
import { becomeRealUser } from './town/people'
import { withHost } from './withHost'
import { type User, World } from './world'

/** A planned failure: which requests it affects, how, and how often. */
export interface Trouble {
  /** "PATCH /me/settings", or only a path. ":id" matches any segment. Default: every request. */
  on?: string
  /** Only requests whose body contains this text. */
  saying?: string
  /** Only requests that change something. */
  writes?: true
  /** Only requests that send a file. */
  uploads?: true
  status?: number
  /** Sent as JSON; a string is sent as an HTML page, like one of a captive portal. */
  body?: unknown
  delayMs?: number
  /**
   * `before`: closes the connection before the request runs. `after`: runs it and loses the response. `body`: runs it and answers `{}`.
   * `lists`: runs it and writes `null` in place of each list.
   */
  drop?: 'before' | 'after' | 'body' | 'lists'
  /** The number of requests that fail; 1 by default. */
  times?: number
}

interface Coming {
  /** Number of requests still to fail. */
  left: number
  /** Resolves when the request may run. */
  meet?: (call: Call) => Promise<void>
  /** Resolves when the response may be sent. */
  hold?: () => Promise<void>
}

/** Releases a held response. */
interface LetGo {
  (): void
  /** Resolves when the request has arrived and its response is held. */
  reached: Promise<void>
}

/** A response as it is sent, so that a repeated request gets exactly the same. */
interface Answer {
  status: number
  type?: string
  body?: string | Uint8Array
}

interface StandInOptions {
  /** Adds residents. Otherwise the world is empty. */
  town?: boolean
  /** A saved world. */
  saved?: Uint8Array
  /** Path before /v1 in the addresses. */
  root?: string
}

/** The API and the realtime service in memory. They behave like the real ones, and fail on demand. */
export class StandIn {
  readonly world: World
  readonly realtime: Realtime
  /** Events that happen by themselves. They wait for `start()` or `advanceTime(seconds)`. */
  readonly life: Life
  /** All received requests, for tests that count them. */
  readonly calls: { method: string; path: string; headers: Record<string, string | undefined>; body: Record<string, unknown> }[] = []
  /** Number of responses that wait for a test, or for time to pass. */
  delayed = 0
  #troubles: (Trouble & Coming)[] = []
  #lagMs = 0
  /** Open connections, and those among them that transmit nothing any more. */
  readonly #connections = new Set<Socket>()
  readonly #silent = new WeakSet<Socket>()
  readonly #held = new Map<LetGo, string | undefined>()
  /** Tokens of forgotten phones. */
  readonly #gone = new Set<string>()
  /** Responses by idempotency key. A repeated request gets the first response, even if that is still pending. */
  readonly #answers = new Map<string, Promise<Answer>>()

  constructor({ town = false, saved, root }: StandInOptions = {}) {
    this.world = new World(saved, root)
    this.realtime = new Realtime(this.world, actions)
    this.life = new Life(this.world, this.realtime, town ? habits : [])
  }

  close(): void {
    this.life.stop()
    this.realtime.close()
  }

  trouble(trouble: Trouble): void {
    this.#troubles.push({ ...trouble, left: trouble.times ?? 1 })
  }

  /**
   * Holds the response of the next such request until the returned function is called. The work is done at once; with a status, the request
   * is refused instead. Later requests aren't held.
   */
  hold(on?: string, how: Pick<Trouble, 'saying' | 'status' | 'body' | 'drop'> = {}): LetGo {
    let arrive = () => {}
    const reached = new Promise<void>((resolve) => {
      arrive = resolve
    })
    let release = () => {}
    const released = new Promise<void>((resolve) => {
      release = resolve
    })
    const letGo: LetGo = Object.assign(() => release(), { reached })
    const hold = () => {
      arrive()
      return released
    }
    this.#held.set(letGo, on)
    this.#troubles.push({ ...how, on, left: 1, hold })
    return letGo
  }

  /** The next two such requests by different phones run in the same moment: the first one waits for the second. */
  atOnce(one: string, other = one): void {
    const callers = new Set<string | undefined>()
    let start = () => {}
    const started = new Promise<void>((resolve) => {
      start = resolve
    })
    const meet = ({ token }: Call) => {
      if (callers.add(token).size === 2) {
        this.#troubles = this.#troubles.filter((trouble) => trouble.meet !== meet)
        start()
      }
      return started
    }
    for (const on of new Set([one, other])) this.#troubles.push({ on, left: Number.POSITIVE_INFINITY, meet })
    this.#held.set(Object.assign(start, { reached: started }), one)
  }

  /** Each response takes this long from now on, and each message over the socket. */
  slowDown(ms: number): void {
    this.#lagMs = ms
    this.realtime.delayMs = ms
  }

  /**
   * All users switch their VPN: no open connection transmits anything any more, and nobody tells the app. New ones work. Browsers use a single
   * connection over HTTP/2, so when the app gives up the first request here, the other connections end, too.
   */
  switchVpn(): void {
    const open = [...this.#connections]
    const end = () => {
      for (const socket of open) socket.destroy()
    }
    for (const socket of open) {
      this.#silent.add(socket)
      socket.once('close', end)
    }
    this.realtime.strand()
  }

  #noteConnection(socket: Socket): void {
    if (this.#connections.has(socket)) return
    this.#connections.add(socket)
    socket.once('close', () => this.#connections.delete(socket))
  }

  /** Releases held responses of this name, or all. */
  letGo(on?: string): void {
    for (const [letGo, name] of this.#held) {
      if (on && name !== on) continue
      letGo()
      this.#held.delete(letGo)
    }
  }

  endTroubles(): void {
    this.letGo()
    this.#troubles = []
    this.slowDown(0)
    for (const socket of this.#connections) if (this.#silent.has(socket)) socket.destroy()
    this.realtime.cutStranded()
    Object.assign(this.realtime, { down: false, silent: false })
  }

  /** Disconnects all phones that are signed in now: their requests fail, aren't recorded, and don't trigger planned failures. */
  forgetPhones(): void {
    for (const token of this.world.tokens) this.#gone.add(token)
  }

  /** Answers requests for the stand-in and returns whether it did. Errors are answered too. */
  async handle(request: IncomingMessage, response: ServerResponse): Promise<boolean> {
    this.#noteConnection(request.socket)
    if (!/^\/(v1\/|broadcasting\/auth)/.test(request.url ?? '')) return false
    if (this.#silent.has(request.socket)) return true
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Expose-Headers', 'Date')
    // Node's own header would have the real time when a test has set the clock.
    response.setHeader('Date', new Date().toUTCString())
    response.setHeader('Cache-Control', 'no-store')
    if (request.method === 'OPTIONS') {
      response.setHeader('Access-Control-Allow-Headers', request.headers['access-control-request-headers'] ?? '*')
      response.setHeader('Access-Control-Allow-Methods', 'GET,POST,PUT,PATCH,DELETE')
      response.writeHead(204).end()
      return true
    }
    // The app only asks whether the server responds. So only what befalls all requests counts.
    if (request.method === 'HEAD' || request.url === '/v1/app/bootstrap?ping') {
      const trouble = this.#troubles.find(({ on, saying, writes, uploads, left }) => left > 0 && !on && !saying && !writes && !uploads)
      if (this.#lagMs) await this.#delay(pause(this.#lagMs))
      if (trouble?.drop === 'before') request.socket.destroy()
      else
        response
          .writeHead(trouble?.status ?? 200, { 'Content-Type': typeof trouble?.body === 'string' ? 'text/html' : 'application/json' })
          .end()
      return true
    }
    try {
      await this.#handle(request, response)
    } catch (error) {
      console.error(`[stand-in] ${request.method} ${request.url}`, error)
      if (!response.headersSent) response.writeHead(500)
      response.end()
    }
    return true
  }

  async #handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost')
    const path = pathname.replace(/^\/v1\//, '/')
    let call: Call
    try {
      call = await this.#read(request, path, searchParams)
    } catch {
      // An aborted upload, or a body that isn't JSON.
      response.writeHead(400).end()
      return
    }
    if (path === '/dev/invalidRequests') return sendAnswer(call, response, writeReply(200, this.world.invalidRequests))
    if (path.startsWith('/dev/')) {
      await this.#script(path.slice(5), call.body)
      response.writeHead(204).end()
      return
    }
    if (this.#gone.has(call.token ?? '')) {
      request.socket.destroy()
      return
    }
    this.calls.push({ method: call.method, path, headers: call.headers, body: call.body })
    const trouble = this.#nextTrouble(call)
    if (trouble?.delayMs) await this.#delay(pause(trouble.delayMs))
    if (trouble?.drop === 'before') {
      request.socket.destroy()
      return
    }
    if (trouble?.meet) await this.#delay(trouble.meet(call))
    const answer = trouble?.status ? writeReply(trouble.status, trouble.body) : await this.#answerOnce(call)
    if (trouble?.hold) await this.#delay(trouble.hold())
    // Photos have a host of their own, and would fill the browser's few connections here.
    if (this.#lagMs && hostOf(request.url!) === 'api') await this.#delay(pause(this.#lagMs))
    if (this.#silent.has(request.socket)) return
    if (trouble?.drop === 'after') request.socket.destroy()
    else if (trouble?.drop === 'body' && answer.status < 400) sendAnswer(call, response, writeReply(200, {}))
    else sendAnswer(call, response, trouble?.drop === 'lists' ? withoutLists(answer) : answer)
  }

  async #delay(end: Promise<void>): Promise<void> {
    this.delayed++
    await end
    this.delayed--
  }

  /** Controls for test pages. Tests in Node call the same methods directly. */
  async #script(what: string, body: Record<string, unknown>): Promise<void> {
    if (what === 'trouble') this.trouble(body as Trouble)
    else if (what === 'hold') this.hold(body.on as string | undefined, body as Trouble)
    else if (what === 'held') await Promise.all([...this.#held].map(([{ reached }, name]) => (!body.on || name === body.on) && reached))
    else if (what === 'letGo') this.letGo(body.on as string | undefined)
    else if (what === 'expire') this.world.expireTokens()
    else if (what === 'step') this.life.advanceTime(Number(body.seconds))
    else if (what === 'cut') this.realtime.cut()
    else if (what === 'silence') this.realtime.silent = body.on === true
    else if (what === 'publish') this.realtime.publish(String(body.channel), String(body.event), body.data as object)
    else if (what === 'odd') this.world.isOdd = body.on === true
    else if (what === 'dialect') this.world.dialect = (body.is as Dialect | undefined) ?? null
    else if (what === 'endTroubles') this.endTroubles()
    else this.world.invalidRequests.push(`there is no control ${what}`)
  }

  #nextTrouble({ method, path, headers, raw }: Call): (Trouble & Coming) | undefined {
    const found = this.#troubles.find(({ on, saying, writes, uploads, left }) => {
      const [place = '', verb] = (on ?? '').split(' ').reverse()
      if (writes && method === 'GET') return false
      if (uploads && !headers['content-type']?.startsWith('multipart/')) return false
      return left > 0 && (!saying || raw.includes(saying)) && (!on || ((!verb || verb === method) && matchPath(place, path)))
    })
    if (found) found.left--
    return found
  }

  async #read(request: IncomingMessage, path: string, query: URLSearchParams): Promise<Call> {
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk as Buffer)
    const raw = Buffer.concat(chunks)
    const { world, realtime } = this
    const type = request.headers['content-type'] ?? ''
    const token = request.headers.authorization?.replace(/^Bearer /, '')
    return {
      world,
      realtime,
      method: request.method ?? 'GET',
      path,
      params: {},
      query,
      body: readBody(raw, type),
      raw,
      form: () => new Response(new Uint8Array(raw), { headers: { 'Content-Type': type } }).formData(),
      headers: request.headers as Record<string, string | undefined>,
      token,
      get user() {
        const user = world.userOf(token)
        if (!user) throw new Failure(401, 'unauthenticated')
        return user
      },
    }
  }

  #answerOnce(call: Call): Promise<Answer> {
    const user = this.world.userOf(call.token)
    if (user) {
      if (user.ways && !user.seenAt) becomeRealUser(user)
      user.seenAt = Date.now()
      user.lang = call.headers['accept-language']?.startsWith('en') ? 'en' : 'fa'
      this.life.welcome(user)
    }
    const key = call.headers['idempotency-key']
    if (!key) return this.#answer(call)
    // A request may delete its own account, after which only the token identifies the caller.
    const device = call.headers['x-device-id']
    const names = [user?.id ?? device, call.token ?? device].map((who) => `${who} ${call.method} ${call.path} ${key}`)
    const known = names.map((name) => this.#answers.get(name)).find(Boolean)
    if (known) return known
    const answer = this.#answer(call).then((made) => {
      // A refused request had no effect, so the same key may be used again after a token refresh or a rate limit. Some servers keep final
      // refusals.
      const isFinal = this.world.isOdd && [409, 422].includes(made.status)
      if (made.status >= 400 && !isFinal) for (const name of names) this.#answers.delete(name)
      return made
    })
    for (const name of names) this.#answers.set(name, answer)
    return answer
  }

  async #answer(call: Call): Promise<Answer> {
    try {
      for (const { method, pattern, run } of routes) {
        const params = method === call.method ? matchPath(pattern, call.path) : null
        if (!params) continue
        call.params = params
        const body = await run(call)
        return writeReply(body === undefined ? 204 : 200, body, this.world.dialect)
      }
      this.#nameMissing(call)
      throw new Failure(404, 'not_found')
    } catch (error) {
      if (error instanceof Failure) return writeReply(error.status, { error: error.code ?? undefined, ...error.more }, this.world.dialect)
      console.error(`[stand-in] ${call.method} ${call.path}`, error)
      return writeReply(500, { error: 'server' })
    }
  }

  /** Reports each missing route once. */
  #nameMissing({ method, path }: Call): void {
    const fault = `there is no route for ${method} ${path.replace(/\/\d+(?=\/|$)/g, '/:id')}`
    if (this.world.invalidRequests.includes(fault)) return
    this.world.invalidRequests.push(fault)
    console.warn(`[stand-in] ${fault}`)
  }
}

function writeReply(status: number, body: unknown, dialect: Dialect | null = null): Answer {
  if (body === undefined) return { status }
  if (body instanceof FileReply) return { status, type: body.type, body: body.bytes }
  if (typeof body === 'string') return { status, type: 'text/html', body }
  return { status, type: 'application/json', body: writeJson(body, dialect) }
}

function withoutLists(answer: Answer): Answer {
  if (answer.type !== 'application/json' || typeof answer.body !== 'string') return answer
  const emptied = JSON.parse(answer.body, (_, value) => (Array.isArray(value) ? null : value))
  return { ...answer, body: JSON.stringify(emptied) }
}

function sendAnswer({ headers: { host, range } }: Pick<Call, 'headers'>, response: ServerResponse, { status, type, body }: Answer): void {
  if (body === undefined) return void response.writeHead(status).end()
  if (typeof body === 'string') return void response.writeHead(status, { 'Content-Type': type }).end(withHost(body, host))
  // Video players request ranges, and allow seeking only if the server supports them.
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(range ?? '') ?? []
  const last = Math.min(Number(to || body.length), body.length - 1)
  // The content of a file address never changes, so it can be cached for ever.
  const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes', 'X-Content-Type-Options': 'nosniff', 'Cache-Control': 'max-age=86400' }
  if (from === undefined || Number(from) > last) response.writeHead(status, headers).end(body)
  else
    response
      .writeHead(206, { ...headers, 'Content-Range': `bytes ${from}-${last}/${body.length}` })
      .end(body.subarray(Number(from), last + 1))
}

function readBody(raw: Buffer, type: string): Record<string, unknown> {
  if (type.includes('form-urlencoded')) return Object.fromEntries(new URLSearchParams(raw.toString()))
  if (!type.includes('json') || !raw.length) return {}
  const value: unknown = JSON.parse(raw.toString())
  return value && typeof value === 'object' ? (value as Record<string, unknown>) : {}
}

/** A stand-in on its own port, for tests. Its world is empty unless `town` is set. */
export async function startStandIn(options?: StandInOptions) {
  const standIn = new StandIn(options)
  const server = createServer(async (request, response) => {
    if (!(await standIn.handle(request, response))) response.writeHead(404).end()
  })
  // Otherwise, a late request on a busy machine could meet a connection that is just being closed.
  server.keepAliveTimeout = 0
  server.on('upgrade', (request, socket, head) => {
    if (!standIn.realtime.upgrade(request, socket, head)) socket.destroy()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const stop = async () => {
    standIn.close()
    server.closeAllConnections()
    await new Promise((resolve) => server.close(resolve))
    const { invalidRequests } = standIn.world
    if (invalidRequests.length) throw new Error(`the app has said what no route takes: ${invalidRequests.join('; ')}`)
  }
  /** Connects the app's modules to this stand-in and signs a user in: a new one, or an existing one by id. */
  async function signIn(who: Partial<User> = {}): Promise<User> {
    const { world } = standIn
    const user = world.users.get(who.id ?? 0) ?? world.addUser(who)
    const { buildSettings } = await import('#/core/build/buildSettings')
    buildSettings.apiRoot = `${origin}/v1`
    await enterApp(user.id, world.issueTokens(user))
    return user
  }
  return { standIn, origin, signIn, stop }
}
