import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import type { IncomingMessage } from 'node:http'
import { dirname, join, resolve } from 'node:path'
import { type Plugin, runnerImport } from 'vite'
import type { StandIn } from './standIn'

type Module = typeof import('./standIn')

const SAVE_EVERY_MS = 5000

/** The stand-ins of a development server: the town has no name, and tests have theirs under /stand-in/NAME/. */
class StandIns {
  readonly #open = new Map<string, StandIn>()
  /** Saved worlds whose code is being reloaded. */
  readonly #saved = new Map<string, Uint8Array>()
  /** The file in which the town survives a restart. */
  readonly #file: string
  #savedCalls = 0
  #module: Promise<Module> | undefined
  /** App files that the stand-in shares. Changing them reloads it, too. */
  #shared = new Set<string>()

  constructor(root: string) {
    this.#file = join(root, 'node_modules/.kivora/town')
  }

  #savedWorld(name: string): Uint8Array | undefined {
    const saved = this.#saved.get(name)
    return saved || name || !existsSync(this.#file) ? saved : readFileSync(this.#file)
  }

  /** Uses its own module runner, so that it can share the app's modules. */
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
    // The code changed again during the import.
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

  /** A world that the current code can't read is replaced by a new one. */
  #revive(Kind: Module['StandIn'], options: ConstructorParameters<Module['StandIn']>[0] & object): StandIn {
    try {
      return new Kind(options)
    } catch (error) {
      if (!options.saved) throw error
      console.error('[stand-in] the saved world can’t be read: a fresh one begins', error)
      return new Kind({ ...options, saved: undefined })
    }
  }

  /** The code has changed: the next request reloads it, and all users stay signed in. */
  reloadIfChanged(file: string): void {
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
    // Without a new request, there is nothing to save.
    if (!town || town.calls.length === this.#savedCalls) return
    this.#savedCalls = town.calls.length
    mkdirSync(dirname(this.#file), { recursive: true })
    writeFileSync(this.#file, town.world.save())
  }

  /** Starts over with a new town. All users are forgotten, including signed-in ones. */
  startNewTown(): void {
    this.#open.get('')?.close()
    this.#open.delete('')
    this.#saved.delete('')
    rmSync(this.#file, { force: true })
  }
}

/** The name of the stand-in that a request is for. Rewrites the address to what the real server would see. */
function nameOf(request: IncomingMessage): string | null {
  const [, name = '', path] = /^(?:\/stand-in\/([\w-]+))?(\/(?:v1|broadcasting|app)\/.*)$/.exec(request.url ?? '') ?? []
  // Assets with hashed names are also below /app/.
  if (!path || path.startsWith('/app/a/')) return null
  request.url = path
  return name
}

/** Mounts the stand-in on the development server's port. It is never part of a build. */
export function standInServer(): Plugin {
  return {
    name: 'kivora-stand-in',
    apply: 'serve',
    transformIndexHtml: () =>
      process.env.VITEST ? [] : [{ tag: 'script', attrs: { type: 'module', src: '/dev/server/stills.ts' }, injectTo: 'head' }],
    configureServer(server) {
      const standIns = new StandIns(server.config.root)
      let lastError: unknown
      server.watcher.on('all', (_, file) => standIns.reloadIfChanged(file))
      const saving = setInterval(() => standIns.save(), SAVE_EVERY_MS).unref()
      server.httpServer?.on('close', () => {
        clearInterval(saving)
        standIns.save()
      })
      // Test runs have their own keyboard shortcuts and worlds.
      if (!process.env.VITEST) {
        server.bindCLIShortcuts({
          customShortcuts: [{ key: 'f', description: 'begin with a fresh town', action: () => standIns.startNewTown() }],
        })
        // The town takes some seconds to start, so it starts before the first request. That request reports any error.
        server.httpServer?.once('listening', () => void standIns.get('').catch(() => {}))
      }

      server.middlewares.use(async (request, response, next) => {
        const name = nameOf(request)
        if (name === null) return next()
        if (!name && request.method === 'POST' && request.url === '/v1/dev/fresh') {
          standIns.startNewTown()
          return response.writeHead(204).end()
        }
        try {
          const standIn = await standIns.get(name)
          if (!(await standIn.handle(request, response))) next()
        } catch (error) {
          // Logs an error once, although every request hits it while a route is being edited.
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
