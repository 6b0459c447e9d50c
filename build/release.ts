import { createHash } from 'node:crypto'
import { loadEnv, type Plugin } from 'vite'

interface Setting {
  form: RegExp
  /** The expected value, in words. */
  is: string
}
const HOST: Setting = { form: /^[a-z\d]([a-z\d.-]*[a-z\d])?(:\d+)?$/i, is: 'a host alone, such as api.example.com' }
const ADDRESS: Setting = { form: /^https:\/\/[^\s/]+/i, is: 'a whole address that begins with https://' }
const AD_UNIT: Setting = { form: /^[\w-]+$/, is: 'the id of an ad unit' }

/** A trial build has defaults for these. In a release, requests would go to the wrong place, and no rewarded video would play. */
const NEEDED: Record<string, Setting> = {
  VITE_API_HOST: HOST,
  VITE_REALTIME_HOST: HOST,
  VITE_REALTIME_KEY: { form: /^[\da-f]{20}$/i, is: '20 hexadecimal digits' },
  VITE_ASSET_CDN: HOST,
  VITE_TILES_URL: ADDRESS,
  VITE_ADIVERY_REWARDED: AD_UNIT,
  VITE_ADIVERY_INTERSTITIAL: AD_UNIT,
  VITE_PARTNER_SITE: ADDRESS,
}
const SETTINGS: Record<string, Setting> = {
  ...NEEDED,
  VITE_PUBLIC_WEB_HOST: HOST,
  VITE_CHANNEL: { form: /^(direct|bazaar|myket|telegram)$/, is: 'direct, bazaar, myket or telegram' },
  VITE_TAPSELL_REWARDED: AD_UNIT,
  VITE_TAPSELL_INTERSTITIAL: AD_UNIT,
  VITE_TAPSELL_TEST_REWARDED: AD_UNIT,
  VITE_TAPSELL_TEST_INTERSTITIAL: AD_UNIT,
}

const hashOf = (script: string) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`

/**
 * The page's content security policy. It allows the page's own files, its unchanged inline scripts, and the services for which it was
 * built.
 */
function policyOf(html: string, env: Record<string, string>): string {
  const inline = [...html.matchAll(/<script(?![^>]*\bsrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(([, script]) => hashOf(script!))
  const socket = env.VITE_REALTIME_HOST ? [`wss://${env.VITE_REALTIME_HOST}`] : []
  const rules: Record<string, string[]> = {
    'default-src': ["'self'"],
    // One of the animation players is WebAssembly.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...inline],
    'style-src': ["'self'", "'unsafe-inline'"],
    // Users' pictures, videos and voice messages may come from any host, and are also read as data.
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
 * Adds the security policy to the page and the date to the code, and refuses to build a release with missing settings. A build with
 * `--mode trial` uses the page's own origin, for tests and demos.
 */
export function release(): Plugin {
  let env: Record<string, string> = {}
  return {
    name: 'kivora-release',
    apply: 'build',
    config(_, { mode }) {
      env = loadEnv(mode, process.cwd())
      const missing = Object.keys(NEEDED).filter((name) => !env[name])
      if (mode === 'production' && missing.length)
        throw new Error(`A release needs ${missing.join(', ')}. To try the built app against the page's own origin: npm run build:trial`)
      const unknown = Object.keys(env).filter((name) => !SETTINGS[name])
      if (mode === 'production' && unknown.length) throw new Error(`These aren’t settings of the app: ${unknown.join(', ')}`)
      const odd = Object.entries(SETTINGS).filter(([name, { form }]) => env[name] && !form.test(env[name]))
      if (odd.length) throw new Error(odd.map(([name, { is }]) => `${name} is ${is}, and not "${env[name]}".`).join('\n'))
      return { define: { 'import.meta.env.VITE_BUILT_AT': JSON.stringify(String(Date.parse(new Date().toISOString().slice(0, 10)))) } }
    },
    transformIndexHtml: {
      order: 'post',
      // After the character set, which browsers look for only at the very beginning.
      handler: (html) =>
        html.replace(
          /<meta charset="[^"]+" \/>/,
          (meta) => `${meta}\n    <meta http-equiv="Content-Security-Policy" content="${policyOf(html, env)}" />`,
        ),
    },
  }
}
