import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { extname, join, resolve } from 'node:path'
import { build, type Plugin, type ResolvedConfig } from 'vite'

const FILES = 'virtual:remote-files'
const WORKER = 'src/core/updates/worker/main.ts'

/** The first 20 hexadecimal digits of the SHA-256, and the ending. */
const contentName = (path: string, bytes: Buffer) => createHash('sha256').update(bytes).digest('hex').slice(0, 20) + extname(path)

/** Local path → content name, for every file of the folder. */
function nameFiles(folder: string): Record<string, string> {
  const found = existsSync(folder) ? (readdirSync(folder, { recursive: true }) as string[]) : []
  const files = found.filter((file) => statSync(join(folder, file)).isFile() && !/(^|\/)\.|\.md$/.test(file)).sort()
  return Object.fromEntries(files.map((file) => [`/${file}`, contentName(file, readFileSync(join(folder, file)))]))
}

/** Gives the app's code the list of remote files. */
function manifest(files: () => Record<string, string>): Plugin {
  return {
    name: 'kivora-remote-files',
    resolveId: (id) => (id === FILES ? `\0${FILES}` : undefined),
    load: (id) => (id === `\0${FILES}` ? `export default ${JSON.stringify(files())}` : undefined),
  }
}

/** The service worker as one plain script: it must start alone, also when the app's own chunks are gone. */
async function buildWorker({ root, mode }: ResolvedConfig, files: Plugin): Promise<string> {
  const result = await build({
    configFile: false,
    root,
    mode,
    logLevel: 'warn',
    resolve: { tsconfigPaths: true },
    plugins: [files],
    build: {
      write: false,
      target: 'es2022',
      rolldownOptions: { input: join(root, WORKER), output: { format: 'iife' }, treeshake: { moduleSideEffects: false } },
    },
  })
  const [script] = (result as { output: { code: string }[] }).output
  return script!.code
}

/**
 * Remote assets and the service worker. What lies in `remote/` is not a part of the app: it is served by the CDN under names taken
 * from its content, and the worker answers its usual paths. The build puts the CDN's files under `app/a/`.
 */
export function assets(folder = 'remote'): Plugin[] {
  let config: ResolvedConfig
  let named: Record<string, string> | undefined
  const files = () => {
    named ??= nameFiles(resolve(config.root, folder))
    return named
  }
  const read = (path: string) => readFileSync(join(resolve(config.root, folder), path))
  const list = manifest(files)

  return [
    list,
    {
      name: 'kivora-assets',
      configResolved: (resolved) => {
        config = resolved
      },
      configureServer(server) {
        server.middlewares.use((request, response, next) => {
          const { pathname } = new URL(request.url ?? '/', 'http://localhost')
          if (pathname === '/sw.js') {
            response.setHeader('Content-Type', 'text/javascript')
            return void buildWorker(config, list).then((script) => response.end(script), next)
          }
          // The usual path too: a page without the worker still shows its pictures here.
          const path = pathname in files() ? pathname : Object.keys(files()).find((one) => pathname === `/app/a/${files()[one]}`)
          if (!path) return next()
          response.setHeader('Access-Control-Allow-Origin', '*')
          response.end(read(path))
        })
      },
      hotUpdate({ file }) {
        if (!file.startsWith(resolve(config.root, folder))) return undefined
        named = undefined
        const module = this.environment.moduleGraph.getModuleById(`\0${FILES}`)
        return module && [module]
      },
      async generateBundle() {
        this.emitFile({ type: 'asset', fileName: 'sw.js', source: await buildWorker(config, list) })
        // Files that are alike share a name.
        const paths = Object.fromEntries(Object.entries(files()).map(([path, name]) => [name, path]))
        for (const [name, path] of Object.entries(paths)) this.emitFile({ type: 'asset', fileName: `app/a/${name}`, source: read(path) })
      },
    },
  ]
}
