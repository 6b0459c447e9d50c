import { createHmac, randomInt } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { Failure } from './route'
import type { User } from './world'

const SECRET = 'stand-in'

interface Client {
  socket: WebSocket
  id: string
  channels: Set<string>
}

type ClientEvent = { channel: string; data: Record<string, unknown> }
/** Gives the reply's fields, or nothing where the event is not for it. A thrown `Failure` fails the request. */
type ActionHandler = (event: ClientEvent) => Record<string, unknown> | undefined | Promise<Record<string, unknown> | undefined>

/** The realtime service: the Pusher protocol with private channels, and game requests answered by `ludo.reply`. */
export class Realtime {
  readonly #server = new WebSocketServer({ noServer: true })
  readonly #clients = new Set<Client>()
  readonly #handlers: ActionHandler[] = [
    ({ data }) => (data.action === 'echo' ? { ...data } : undefined),
    ({ data }) => {
      if (data.action === 'refuse') throw new Failure(409, 'not_your_turn')
      return undefined
    },
  ]
  /** Connections stay open but nothing comes through: a phone in a tunnel. */
  silent = false
  /** New connections are refused. */
  down = false

  /** Takes the upgrades to /app/KEY and says whether this was one. */
  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): boolean {
    if (!request.url?.startsWith('/app/')) return false
    if (this.down) stream.destroy()
    else this.#server.handleUpgrade(request, stream, head, (socket) => this.#welcome(socket))
    return true
  }

  #welcome(socket: WebSocket): void {
    const client: Client = { socket, id: `${randomInt(1e6)}.${randomInt(1e9)}`, channels: new Set() }
    this.#clients.add(client)
    socket.on('close', () => this.#clients.delete(client))
    socket.on('message', (text) => {
      if (!this.silent) void this.#receive(client, JSON.parse(String(text)))
    })
    this.#send(client, 'pusher:connection_established', { socket_id: client.id, activity_timeout: 120 })
  }

  async #receive(client: Client, frame: { event: string; channel?: string; data?: Record<string, unknown> }): Promise<void> {
    const data = frame.data ?? {}
    const channel = String(frame.channel ?? data.channel ?? '')
    if (frame.event === 'pusher:ping') this.#send(client, 'pusher:pong', {})
    else if (frame.event === 'pusher:unsubscribe') client.channels.delete(channel)
    else if (frame.event === 'pusher:subscribe') {
      if (String(data.auth).split(':')[1] !== sign(client.id, channel)) {
        this.#send(client, 'pusher:error', { code: 4009, message: 'Invalid signature' })
        return
      }
      client.channels.add(channel)
      this.#send(client, 'pusher_internal:subscription_succeeded', {}, channel)
    } else if (frame.event === 'kv:ludo' && client.channels.has(channel)) {
      const reply = await this.#answer({ channel, data })
      if (reply) this.#send(client, 'ludo.reply', { request_id: data.request_id, ...reply }, channel)
    }
  }

  async #answer(event: ClientEvent): Promise<Record<string, unknown> | undefined> {
    try {
      for (const handler of this.#handlers) {
        const reply = await handler(event)
        if (reply) return reply
      }
    } catch (error) {
      if (error instanceof Failure) return { error: error.code, ...error.more }
      console.error('[stand-in]', event, error)
      return { error: 'server' }
    }
    return undefined
  }

  #send(client: Client, event: string, data: object, channel?: string): void {
    if (!this.silent) client.socket.send(JSON.stringify({ event, channel, data: JSON.stringify(data) }))
  }

  /** The proof with which a person's app subscribes: their own channels, and those that a feature opens to them. */
  authorize(user: User, key: string, socketId: string, channel: string): string | null {
    const [kind, id] = channel.split('.')
    if (!channel.startsWith('private-') || (kind === 'private-user' && id !== String(user.id))) return null
    return `${key}:${sign(socketId, channel)}`
  }

  publish(channel: string, event: string, data: object): void {
    for (const client of this.#clients) if (client.channels.has(channel)) this.#send(client, event, data, channel)
  }

  onAction(handler: ActionHandler): void {
    this.#handlers.push(handler)
  }

  subscribers(channel: string): number {
    return [...this.#clients].filter((client) => client.channels.has(channel)).length
  }

  /** Drops every connection without a word, as a lost network does. */
  cut(): void {
    for (const client of this.#clients) client.socket.terminate()
  }

  close(): void {
    this.cut()
    this.#server.close()
  }
}

const sign = (socketId: string, channel: string) => createHmac('sha256', SECRET).update(`${socketId}:${channel}`).digest('hex')
