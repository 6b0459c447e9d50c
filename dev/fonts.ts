import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Plugin } from 'vite'

const FACES = ['Shabnam', 'Shabnam-Medium', 'Shabnam-Bold']

/** Serves the font package under /fonts/ and copies it into the build. */
export function fonts(): Plugin {
  const read = (face: string) => readFileSync(createRequire(import.meta.url).resolve(`shabnam-font/dist/${face}.woff2`))
  return {
    name: 'kivora-fonts',
    // The styles already use the paths of the build.
    config: () => ({ build: { rolldownOptions: { external: [/^\/fonts\//] } } }),
    configureServer(server) {
      server.middlewares.use('/fonts/', (request, response, next) => {
        const face = FACES.find((name) => request.url === `/${name}.woff2`)
        if (!face) return next()
        response.setHeader('Content-Type', 'font/woff2')
        response.end(read(face))
      })
    },
    generateBundle() {
      for (const face of FACES) this.emitFile({ type: 'asset', fileName: `fonts/${face}.woff2`, source: read(face) })
    },
  }
}
