import { createHash } from 'node:crypto'
import { loadEnv, type Plugin } from 'vite'

/** Without any of these a phone's app would look for a service in its own files, and have no live events, no map or no remote pictures. */
const NEEDED = ['VITE_API_HOST', 'VITE_REALTIME_HOST', 'VITE_REALTIME_KEY', 'VITE_ASSET_CDN', 'VITE_TILES_URL']

const hashOf = (script: string) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`

/** What the page may load and run: its own files, its two inline scripts as they stand, and the services that it was built for. */
function policyOf(html: string, env: Record<string, string>): string {
  const inline = [...html.matchAll(/<script(?![^>]*\bsrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(([, script]) => hashOf(script!))
  const socket = env.VITE_REALTIME_HOST ? [`wss://${env.VITE_REALTIME_HOST}`] : []
  const rules: Record<string, string[]> = {
    'default-src': ["'self'"],
    // One of the animation players is WebAssembly.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...inline],
    'style-src': ["'self'", "'unsafe-inline'"],
    // People's pictures, clips and voices come from wherever the server keeps them, and are also read as data.
    'img-src': ["'self'", 'https:', 'data:', 'blob:'],
    'media-src': ["'self'", 'https:', 'data:', 'blob:'],
    'connect-src': ["'self'", 'https:', 'data:', 'blob:', ...socket],
    'worker-src': ["'self'", 'blob:'],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'form-action': ["'none'"],
  }
  return Object.entries(rules)
    .map(([rule, from]) => [rule, ...from].join(' '))
    .join('; ')
}

/**
 * What only a build has: the page's security policy, and the refusal to ship an app that knows no server. A build with `--mode trial`
 * speaks to the page's own origin, for tests and for looking at it.
 */
export function release(): Plugin {
  let env: Record<string, string> = {}
  return {
    name: 'kivora-release',
    apply: 'build',
    config(_, { mode }) {
      env = loadEnv(mode, process.cwd())
      const missing = NEEDED.filter((name) => !env[name])
      if (mode === 'production' && missing.length)
        throw new Error(`A release needs ${missing.join(', ')}. To try the built app against the page's own origin: npm run build:trial`)
    },
    transformIndexHtml: {
      order: 'post',
      // Behind the character set, which browsers look for only at the very beginning.
      handler: (html) =>
        html.replace(
          /<meta charset="[^"]+" \/>/,
          (meta) => `${meta}\n    <meta http-equiv="Content-Security-Policy" content="${policyOf(html, env)}" />`,
        ),
    },
  }
}
