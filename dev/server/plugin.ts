import { type Plugin, runnerImport } from 'vite'
import type { StandIn } from './standIn'

let loading: Promise<StandIn> | undefined

/** Loaded on the first call, through a runner of its own, so that it may share the app's modules. */
function load(): Promise<StandIn> {
  loading ??= runnerImport<typeof import('./standIn')>('./dev/server/standIn.ts', {
    configFile: false,
    resolve: { tsconfigPaths: true },
  }).then(({ module }) => new module.StandIn())
  return loading
}

/** Mounts the stand-in on the development server's own port. It never enters a build. */
export function standInServer(): Plugin {
  return {
    name: 'kivora-stand-in',
    apply: 'serve',
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        if (!/^\/(v1|broadcasting)\//.test(request.url ?? '')) return next()
        if (!(await (await load()).handle(request, response))) next()
      })
      server.httpServer?.on('upgrade', async (request, socket, head) => {
        if (request.url?.startsWith('/app/')) (await load()).realtime.upgrade(request, socket, head)
      })
    },
  }
}
