import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { extname, join, resolve } from 'node:path'
import { build, type Plugin, type ResolvedConfig } from 'vite'

const FILES = 'virtual:remote-files'
const WORKER = 'src/updates/worker/main.ts'

/** The first 20 hexadecimal digits of the SHA-256, plus the file extension. */
const contentName = (path: string, bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex').slice(0, 20) + extname(path)

/** Files that the build generates, by local path. */
export type MadeFiles = Record<string, Uint8Array>

interface RemoteFile {
  name: string
  read: () => Uint8Array
}

/** All files of the folder and all generated files, by local path. */
async function findFiles(folder: string, make: () => Promise<MadeFiles>): Promise<Record<string, RemoteFile>> {
  const found = existsSync(folder) ? (readdirSync(folder, { recursive: true }) as string[]) : []
  const kept = found.filter((file) => statSync(join(folder, file)).isFile() && !/(^|\/)\.|\.md$/.test(file))
  const reads = [
    ...kept.map((file) => [`/${file}`, () => readFileSync(join(folder, file))] as const),
    ...Object.entries(await make()).map(([path, bytes]) => [path, () => bytes] as const),
  ]
  const inOrder = reads.sort(([a], [b]) => (a < b ? -1 : 1))
  return Object.fromEntries(inOrder.map(([path, read]) => [path, { name: contentName(path, read()), read }]))
}

type Names = () => Promise<Record<string, string>>

/** Gives the app's code the list of remote files. */
function remoteFileList(names: Names): Plugin {
  return {
    name: 'kivora-remote-files',
    resolveId: (id) => (id === FILES ? `\0${FILES}` : undefined),
    load: async (id) => (id === `\0${FILES}` ? `export default ${JSON.stringify(await names())}` : undefined),
  }
}

/** Builds the service worker as one plain script, because it must start even when the app's chunks are gone. */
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
 * Remote assets and the service worker. Files in `remote/`, and files generated for it, aren't part of the app: the CDN serves them under
 * names derived from their content, and the worker answers requests for their usual paths.
 */
export function assets(folder = 'remote', make: () => Promise<MadeFiles> = async () => ({})): Plugin[] {
  let config: ResolvedConfig
  let found: ReturnType<typeof findFiles> | undefined
  const files = () => {
    found ??= findFiles(resolve(config.root, folder), make)
    return found
  }
  const list = remoteFileList(async () => Object.fromEntries(Object.entries(await files()).map(([path, { name }]) => [path, name])))

  return [
    list,
    {
      name: 'kivora-assets',
      configResolved: (resolved) => {
        config = resolved
      },
      configureServer(server) {
        async function answer(pathname: string, response: ServerResponse): Promise<boolean> {
          if (pathname === '/sw.js') {
            response.setHeader('Content-Type', 'text/javascript')
            response.end(await buildWorker(config, list))
            return true
          }
          // Also served at the usual path, so that a page without the worker has its pictures.
          const all = await files()
          const file = all[pathname] ?? Object.values(all).find(({ name }) => pathname === `/app/a/${name}`)
          if (!file) return false
          response.setHeader('Access-Control-Allow-Origin', '*')
          response.end(file.read())
          return true
        }
        server.middlewares.use((request, response, next) => {
          const { pathname } = new URL(request.url ?? '/', 'http://localhost')
          answer(pathname, response).then((isAnswered) => isAnswered || next(), next)
        })
      },
      hotUpdate({ file }) {
        if (!file.startsWith(resolve(config.root, folder))) return undefined
        found = undefined
        const module = this.environment.moduleGraph.getModuleById(`\0${FILES}`)
        return module && [module]
      },
      async generateBundle() {
        this.emitFile({ type: 'asset', fileName: 'sw.js', source: await buildWorker(config, list) })
      },
      async writeBundle() {
        const { root, env, build } = config
        // If the CDN has a host of its own, its files don't ship with the app, so they get a folder beside it.
        const app = resolve(root, build.outDir)
        const target = join(env.VITE_ASSET_CDN ? `${app}-cdn` : app, 'app/a')
        rmSync(target, { recursive: true, force: true })
        mkdirSync(target, { recursive: true })
        for (const { name, read } of Object.values(await files())) writeFileSync(join(target, name), read())
      },
    },
  ]
}
