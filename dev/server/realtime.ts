import { createHmac, randomInt } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { writeJson } from './dialects'
import { type Action, type ActionCall, Failure } from './route'
import { withHost } from './withHost'
import type { User, World } from './world'

const SECRET = 'stand-in'
/** Number of requests whose responses are remembered. */
const MAX_REPLIES = 2000

interface Client {
  socket: WebSocket
  id: string
  /** The host name under which the client connected. */
  host: string | undefined
  channels: Set<string>
  /** Known once a channel was authorised. */
  user?: User
  isStranded?: boolean
  /** Messages on their way. They keep their order, also when the connection becomes faster. */
  sending: string[]
}

interface Frame {
  event: string
  channel?: string
  data?: Record<string, unknown>
}

type Guard = (world: World, user: User, id: number) => boolean
const guards = new Map<string, Guard>([['user', (_, user, id) => user.id === id]])
/**
 * Sets the access rule for `private-KIND.ID`: `guardChannel('conversation', (world, user, id) => …)`, beside a feature's routes. Channels
 * without a rule are open to every user.
 */
export function guardChannel(kind: string, guard: Guard): void {
  guards.set(kind, guard)
}

/** The realtime service: the Pusher protocol with private channels, and game requests answered by `ludo.reply`. */
export class Realtime {
  readonly #world: World
  readonly #actions: readonly Action[]
  readonly #server = new WebSocketServer({ noServer: true })
  readonly #clients = new Set<Client>()
  /** Responses by user and request. The app repeats a request while it waits for the response. */
  readonly #replies = new Map<string, Promise<object>>()
  /** Connections stay open but transmit nothing, like a phone in a tunnel. */
  silent = false
  /** New connections are refused. */
  down = false
  /** Each message to the phones takes this long. */
  delayMs = 0

  constructor(world: World, actions: readonly Action[]) {
    this.#world = world
    this.#actions = actions
  }

  /** Handles upgrades to /app/KEY. Returns false for any other request. */
  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): boolean {
    if (!request.url?.startsWith('/app/')) return false
    if (this.down) stream.destroy()
    else this.#server.handleUpgrade(request, stream, head, (socket) => this.#welcome(socket, request.headers.host))
    return true
  }

  #welcome(socket: WebSocket, host: string | undefined): void {
    const client: Client = { socket, id: `${randomInt(1e6)}.${randomInt(1e9)}`, host, channels: new Set(), sending: [] }
    this.#clients.add(client)
    socket.on('close', () => this.#clients.delete(client))
    socket.on('error', () => socket.terminate())
    socket.on('message', async (text) => {
      if (this.silent || client.isStranded) return
      try {
        await this.#receive(client, JSON.parse(String(text)))
      } catch (error) {
        console.error('[stand-in] a frame that can’t be answered', String(text).slice(0, 500), error)
      }
    })
    this.#send(client, 'pusher:connection_established', { socket_id: client.id, activity_timeout: 120 })
  }

  async #receive(client: Client, frame: Frame): Promise<void> {
    const data = frame.data ?? {}
    const channel = String(frame.channel ?? data.channel ?? '')
    if (frame.event === 'pusher:ping') this.#send(client, 'pusher:pong', {})
    else if (frame.event === 'pusher:unsubscribe') client.channels.delete(channel)
    else if (frame.event === 'pusher:subscribe') {
      if (channel.startsWith('private-') && String(data.auth).split(':')[1] !== signChannel(client.id, channel)) {
        this.#send(client, 'pusher:error', { code: 4009, message: 'Invalid signature' })
        return
      }
      client.channels.add(channel)
      this.#send(client, 'pusher_internal:subscription_succeeded', {}, channel)
    } else if (frame.event === 'kv:ludo' && client.user && client.channels.has(channel)) {
      const reply = await this.#replyOnce({ world: this.#world, realtime: this, user: client.user, channel, data })
      this.#send(client, 'ludo.reply', { ...reply, request_id: data.request_id }, channel)
    }
  }

  #replyOnce(call: ActionCall): Promise<object> {
    const id = call.data.request_id
    if (typeof id !== 'string') return this.#reply(call)
    const name = `${call.user.id} ${id}`
    const reply = this.#replies.get(name) ?? this.#reply(call)
    this.#replies.set(name, reply)
    if (this.#replies.size > MAX_REPLIES) this.#replies.delete(this.#replies.keys().next().value!)
    return reply
  }

  async #reply(call: ActionCall): Promise<object> {
    const name = String(call.data.action)
    try {
      const known = this.#actions.find((action) => action.name === name)
      if (!known) {
        this.#world.invalidRequests.push(`there is no action ${name}`)
        throw new Failure(404, 'not_found')
      }
      // A copy, because the object may change later.
      return structuredClone((await known.run(call)) ?? {})
    } catch (error) {
      if (error instanceof Failure) return { error: error.code, ...error.more }
      console.error(`[stand-in] ${name}`, error)
      return { error: 'server' }
    }
  }

  #send(client: Client, event: string, data: object | null, channel?: string): void {
    if (this.silent || client.isStranded) return
    const json = writeJson(data, event.startsWith('pusher') ? null : this.#world.dialect)
    client.sending.push(JSON.stringify({ event, channel, data: withHost(json, client.host) }))
    const sendNext = () => {
      const frame = client.sending.shift()!
      if (!client.isStranded) client.socket.send(frame)
    }
    if (this.delayMs) setTimeout(sendNext, this.delayMs)
    else sendNext()
  }

  /** The signature with which a user's app subscribes to a private channel. */
  authorize(user: User, key: string, socketId: string, channel: string): string | null {
    const [, kind, id] = /^private-([\w-]+)(?:\.(.+))?$/.exec(channel) ?? []
    if (!kind || guards.get(kind)?.(this.#world, user, Number(id)) === false) return null
    for (const client of this.#clients) if (client.id === socketId) client.user = user
    return `${key}:${signChannel(socketId, channel)}`
  }

  /** `isFor`: leaves out some of the channel's users. */
  publish(channel: string, event: string, data: object | null, isFor: (user: User) => boolean = () => true): void {
    for (const client of this.#clients)
      if (client.channels.has(channel) && (!client.user || isFor(client.user))) this.#send(client, event, data, channel)
  }

  /** Sends an event to all devices of a user. */
  sendToUser(user: Pick<User, 'id'>, event: string, data: object | null): void {
    this.publish(`private-user.${user.id}`, event, data)
  }

  /** Whether one of the user's apps listens to this channel. */
  isListening({ id }: Pick<User, 'id'>, channel: string): boolean {
    return [...this.#clients].some(({ user, channels }) => user?.id === id && channels.has(channel))
  }

  subscribers(channel: string): number {
    return [...this.#clients].filter((client) => client.channels.has(channel)).length
  }

  /** Drops every connection without notice, like a lost network. */
  cut(): void {
    for (const client of this.#clients) client.socket.terminate()
  }

  /** Like a switch of the VPN: the connections stay open but transmit nothing any more, and new ones work. */
  strand(): void {
    for (const client of this.#clients) client.isStranded = true
  }

  /** The apps notice that their stranded connections have ended. */
  cutStranded(): void {
    for (const { socket, isStranded } of this.#clients) if (isStranded) socket.terminate()
  }

  close(): void {
    this.cut()
    this.#server.close()
  }
}

const signChannel = (socketId: string, channel: string) => createHmac('sha256', SECRET).update(`${socketId}:${channel}`).digest('hex')
