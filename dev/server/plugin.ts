import type { IncomingMessage } from 'node:http'
import { type Plugin, runnerImport } from 'vite'
import type { StandIn } from './standIn'

let module: Promise<typeof import('./standIn')> | undefined
/** By name: everybody shares the one without, and a test's page has its own under /stand-in/NAME/. */
const standIns = new Map<string, Promise<StandIn>>()

/** Loaded on the first call, through a runner of its own, so that it may share the app's modules. */
function open(name: string): Promise<StandIn> {
  module ??= runnerImport<typeof import('./standIn')>('./dev/server/standIn.ts', {
    configFile: false,
    resolve: { tsconfigPaths: true },
  }).then((loaded) => loaded.module)
  const known = standIns.get(name)
  if (known) return known
  const made = module.then(({ StandIn }) => new StandIn())
  standIns.set(name, made)
  return made
}

/** The stand-in that a request is for, with the request's address as the real server would see it. */
function standInFor(request: IncomingMessage): Promise<StandIn> | null {
  const [, name = '', path] = /^(?:\/stand-in\/([\w-]+))?(\/(?:v1|broadcasting|app)\/.*)$/.exec(request.url ?? '') ?? []
  // Assets by content live below /app/ too.
  if (!path || path.startsWith('/app/a/')) return null
  request.url = path
  return open(name)
}

/** Mounts the stand-in on the development server's own port. It never enters a build. */
export function standInServer(): Plugin {
  return {
    name: 'kivora-stand-in',
    apply: 'serve',
    configureServer(server) {
      // A changed route counts from the next call on. Everybody begins anew, as after a restart.
      server.watcher.on('all', (_, file) => {
        if (!file.startsWith(import.meta.dirname)) return
        for (const standIn of standIns.values()) void standIn.then(({ realtime }) => realtime.close()).catch(() => {})
        standIns.clear()
        module = undefined
      })
      server.middlewares.use(async (request, response, next) => {
        const standIn = standInFor(request)
        if (!standIn || !(await (await standIn).handle(request, response))) next()
      })
      server.httpServer?.on('upgrade', async (request, socket, head) => {
        const standIn = standInFor(request)
        if (standIn) (await standIn).realtime.upgrade(request, socket, head)
      })
    },
  }
}
