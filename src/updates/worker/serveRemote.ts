import { ASSET_CACHE, remoteAssets } from '../remoteAssets'

const TYPES: Record<string, string> = { webp: 'image/webp', png: 'image/png', json: 'application/json' }

async function digestOf(bytes: ArrayBuffer): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

const MAX_SILENCE_MS = 12_000

/**
 * Downloads a file, with a timeout between chunks. A server that stops sending would otherwise block the file, and with it the next version
 * of this worker.
 */
async function readSteadily(url: string): Promise<ArrayBuffer | null> {
  const stop = new AbortController()
  let silence: ReturnType<typeof setTimeout> | undefined
  const resetTimeout = () => {
    clearTimeout(silence)
    silence = setTimeout(() => stop.abort(), MAX_SILENCE_MS)
  }
  resetTimeout()
  try {
    // Bypasses the browser's HTTP cache, which could return a damaged copy again and again.
    const reply = await fetch(url, { mode: 'cors', credentials: 'omit', cache: 'no-store', signal: stop.signal })
    if (!reply.ok || !reply.body) return null
    const reader = reply.body.getReader()
    const parts: Uint8Array<ArrayBuffer>[] = []
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      resetTimeout()
      parts.push(part.value)
    }
    return await new Blob(parts).arrayBuffer()
  } finally {
    clearTimeout(silence)
  }
}

/** Returns the file if its content matches the hash in its name. */
async function fetchVerified(url: string, name: string): Promise<Response | null> {
  const bytes = await readSteadily(url)
  if (!bytes) return null
  if (!name.startsWith((await digestOf(bytes)).slice(0, 20))) return null
  const type = TYPES[name.split('.').pop()!] ?? 'application/octet-stream'
  return new Response(bytes, { headers: { 'Content-Type': type } })
}

/** The host that responded last comes first, because each file waits long for one that a network blocks. */
let hosts = [remoteAssets.base, remoteAssets.mirror]

async function fetchFromAnyHost(name: string): Promise<Response | null> {
  for (const host of hosts) {
    const file = await fetchVerified(host + name, name).catch(() => null)
    if (!file) continue
    hosts = [host, ...hosts.filter((other) => other !== host)]
    return file
  }
  return null
}

async function fetchCached(url: string, name: string): Promise<Response | null> {
  const cache = await caches.open(ASSET_CACHE)
  const kept = await cache.match(url)
  if (kept) return kept
  const file = await fetchFromAnyHost(name)
  // Cached before it is returned, because the page checks the cache as soon as it has the response.
  if (file) await cache.put(url, file.clone()).catch(() => {})
  return file
}

const onTheWay = new Map<string, Promise<Response | null>>()

/** Simultaneous requests for a file share one download. */
function fetchCachedOnce(url: string, name: string): Promise<Response | null> {
  let file = onTheWay.get(url)
  if (!file) {
    file = fetchCached(url, name)
      .catch(() => null)
      .finally(() => onTheWay.delete(url))
    onTheWay.set(url, file)
  }
  return file
}

async function serveFallback(path: string): Promise<Response> {
  const rule = remoteAssets.fallback.find(([pattern]) => pattern.test(path))
  return rule ? fetch(path.replace(...rule)) : new Response(null, { status: 404 })
}

/** The remote asset of a local path, or its replacement. */
export async function serveRemote(path: string, name: string): Promise<Response> {
  const file = await fetchCachedOnce(remoteAssets.base + name, name)
  return file?.clone() ?? serveFallback(path)
}

/** Deletes cached files that this build doesn't use. */
export async function pruneRemote(): Promise<void> {
  const named = new Set(Object.values(remoteAssets.files).map((name) => remoteAssets.base + name))
  const cache = await caches.open(ASSET_CACHE)
  const stale = (await cache.keys()).filter(({ url }) => !named.has(url))
  await Promise.all(stale.map((request) => cache.delete(request)))
}
