import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import type { IncomingMessage } from 'node:http'
import { dirname, join, resolve } from 'node:path'
import { type Plugin, runnerImport } from 'vite'
import type { StandIn } from './standIn'

type Module = typeof import('./standIn')

const SAVE_EVERY_MS = 5000

/** The stand-ins of a development server: the town without a name, and those that a test's page has under /stand-in/NAME/. */
class StandIns {
  readonly #open = new Map<string, StandIn>()
  /** Worlds whose code is being read anew. */
  readonly #saved = new Map<string, Uint8Array>()
  /** Where the town outlives a restart. */
  readonly #file: string
  #savedCalls = 0
  #module: Promise<Module> | undefined
  /** Files of the app that the stand-in shares: a change there counts here, too. */
  #shared = new Set<string>()

  constructor(root: string) {
    this.#file = join(root, 'node_modules/.kivora/town')
  }

  #savedWorld(name: string): Uint8Array | undefined {
    const saved = this.#saved.get(name)
    return saved || name || !existsSync(this.#file) ? saved : readFileSync(this.#file)
  }

  /** Through a runner of its own, so that it may share the app's modules. */
  async #load(): Promise<Module> {
    const { module, dependencies } = await runnerImport<Module>('./dev/server/standIn.ts', {
      configFile: false,
      resolve: { tsconfigPaths: true },
    })
    this.#shared = new Set(dependencies.map((file) => resolve(file)))
    return module
  }

  async get(name: string): Promise<StandIn> {
    this.#module ??= this.#load()
    const module = this.#module
    const { StandIn } = await module
    // Changed again while it was read.
    if (module !== this.#module) return this.get(name)
    const known = this.#open.get(name)
    if (known) return known
    const town = !name || name.startsWith('town-')
    const standIn = this.#revive(StandIn, { town, saved: this.#savedWorld(name), root: name && `/stand-in/${name}` })
    this.#saved.delete(name)
    this.#open.set(name, standIn)
    if (!name) standIn.life.start()
    return standIn
  }

  /** A world that today's code can't read makes room for a new one. */
  #revive(Kind: Module['StandIn'], options: ConstructorParameters<Module['StandIn']>[0] & object): StandIn {
    try {
      return new Kind(options)
    } catch (error) {
      if (!options.saved) throw error
      console.error('[stand-in] the saved world can’t be read: a fresh one begins', error)
      return new Kind({ ...options, saved: undefined })
    }
  }

  /** The code has changed: it is read again on the next call, and everybody stays who they are. */
  changed(file: string): void {
    const isOwn = file.startsWith(import.meta.dirname) && !/\.(test\.ts|md)$/.test(file)
    if (!isOwn && !this.#shared.has(file)) return
    this.#module = undefined
    this.save()
    for (const [name, standIn] of this.#open) {
      this.#saved.set(name, standIn.world.save())
      standIn.close()
    }
    this.#open.clear()
  }

  save(): void {
    const town = this.#open.get('')
    // Without a call nothing has happened that anyone would miss.
    if (!town || town.calls.length === this.#savedCalls) return
    this.#savedCalls = town.calls.length
    mkdirSync(dirname(this.#file), { recursive: true })
    writeFileSync(this.#file, town.world.save())
  }

  /** Everybody is forgotten, the signed-in ones too. */
  fresh(): void {
    this.#open.get('')?.close()
    this.#open.delete('')
    this.#saved.delete('')
    rmSync(this.#file, { force: true })
  }
}

/** Whose request this is, with its address as the real server would see it. */
function nameOf(request: IncomingMessage): string | null {
  const [, name = '', path] = /^(?:\/stand-in\/([\w-]+))?(\/(?:v1|broadcasting|app)\/.*)$/.exec(request.url ?? '') ?? []
  // Assets by content live below /app/ too.
  if (!path || path.startsWith('/app/a/')) return null
  request.url = path
  return name
}

/** Mounts the stand-in on the development server's own port. It never enters a build. */
export function standInServer(): Plugin {
  return {
    name: 'kivora-stand-in',
    apply: 'serve',
    transformIndexHtml: () =>
      process.env.VITEST ? [] : [{ tag: 'script', attrs: { type: 'module', src: '/dev/server/stills.ts' }, injectTo: 'head' }],
    configureServer(server) {
      const standIns = new StandIns(server.config.root)
      let lastError: unknown
      server.watcher.on('all', (_, file) => standIns.changed(file))
      const saving = setInterval(() => standIns.save(), SAVE_EVERY_MS).unref()
      server.httpServer?.on('close', () => {
        clearInterval(saving)
        standIns.save()
      })
      // A test run has keys and worlds of its own.
      if (!process.env.VITEST) {
        server.bindCLIShortcuts({ customShortcuts: [{ key: 'f', description: 'begin with a fresh town', action: () => standIns.fresh() }] })
        // The town takes some seconds to wake, which nobody's first tap should wait for. What is wrong with it the first call says.
        server.httpServer?.once('listening', () => void standIns.get('').catch(() => {}))
      }

      server.middlewares.use(async (request, response, next) => {
        const name = nameOf(request)
        if (name === null) return next()
        if (!name && request.method === 'POST' && request.url === '/v1/dev/fresh') {
          standIns.fresh()
          return response.writeHead(204).end()
        }
        try {
          const standIn = await standIns.get(name)
          if (!(await standIn.handle(request, response))) next()
        } catch (error) {
          // A route that is being typed just now: said once, as every call meets it.
          if (error !== lastError) console.error('[stand-in] can’t start:', (error as Error).message)
          lastError = error
          response.writeHead(500, { 'Content-Type': 'application/json' }).end('{"error":"server"}')
        }
      })
      server.httpServer?.on('upgrade', async (request, socket, head) => {
        const name = nameOf(request)
        if (name === null) return
        try {
          const standIn = await standIns.get(name)
          standIn.realtime.upgrade(request, socket, head)
        } catch {
          socket.destroy()
        }
      })
    },
  }
}
