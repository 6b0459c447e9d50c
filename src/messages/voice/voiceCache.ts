import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { withoutSignature } from '#/lib/fileAddress'
import { SECOND } from '#/lib/time'
import { useVoicePlayerStore } from './voicePlayerStore'

/** The cache of voice notes that have been played, by URL without its signature. */
export const VOICE_CACHE = 'kv-voice-v1'
/** Also finds the notes that earlier versions of the app stored by their whole URL. */
const ANY_SIGNATURE = { ignoreSearch: true }

interface NotesMark {
  own: boolean
}
/**
 * Whether the cached notes belong to the current user. The mark is deleted with its owner's data, and `dropOthersNotes` then finds it
 * missing.
 */
const useNotesMark = create<NotesMark>()(persisted((): NotesMark => ({ own: false }), { name: 'kv.voice', scope: 'firstAccount' }))

/** Object URLs of the notes that this page has loaded, by their original URL without its signature. */
const urls = new Map<string, string>()
function createNoteUrl(src: string, note: Blob): string {
  const url = URL.createObjectURL(note)
  urls.set(withoutSignature(src), url)
  return url
}

/** The URL of a cached note; null if it has to be loaded. */
export async function cachedVoiceUrl(src: string): Promise<string | null> {
  const known = urls.get(withoutSignature(src))
  if (known) return known
  try {
    const reply = await (await caches.open(VOICE_CACHE)).match(src, ANY_SIGNATURE)
    return reply ? createNoteUrl(src, await reply.blob()) : null
  } catch {
    // some web views have no cache
    return null
  }
}

/** After this time without any data, the connection is probably dead, for example because the user has switched their VPN. */
const STALL_MS = 20 * SECOND

/**
 * Loads a note and caches it. `onProgress` receives the loaded share, or -1 if the total size is unknown. Rejects if the connection stalls,
 * because a new request may work.
 */
export async function downloadVoice(src: string, onProgress: (share: number) => void, signal: AbortSignal): Promise<string> {
  const request = new AbortController()
  const stop = () => request.abort()
  signal.addEventListener('abort', stop, { signal: request.signal })
  // Has no effect once the note has loaded.
  let stall = setTimeout(stop, STALL_MS)
  const reply = await fetch(src, { signal: request.signal })
  if (!reply.ok || !reply.body) throw new Error(`voice ${reply.status}`)
  const total = Number(reply.headers.get('Content-Length')) || 0
  const type = reply.headers.get('Content-Type') ?? 'audio/webm'
  onProgress(total ? 0 : -1)
  const chunks: BlobPart[] = []
  let received = 0
  const reader = reply.body.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    clearTimeout(stall)
    stall = setTimeout(stop, STALL_MS)
    chunks.push(part.value)
    received += part.value.length
    if (total) onProgress(Math.min(1, received / total))
  }
  const note = new Blob(chunks, { type })
  void storeNote(src, note)
  return createNoteUrl(src, note)
}

async function storeNote(src: string, note: Blob): Promise<void> {
  try {
    const headers = { 'Content-Type': note.type, 'Content-Length': String(note.size) }
    useNotesMark.setState({ own: true })
    await (await caches.open(VOICE_CACHE)).put(withoutSignature(src), new Response(note, { headers }))
  } catch {
    // it plays from memory
  }
}

/** Removes a response that turned out not to be audio, such as the sign-in page of a hotel's network. The next try loads it again. */
export async function dropVoice(src: string): Promise<void> {
  const name = withoutSignature(src)
  const url = urls.get(name)
  if (url) URL.revokeObjectURL(url)
  urls.delete(name)
  try {
    await (await caches.open(VOICE_CACHE)).delete(src, ANY_SIGNATURE)
  } catch {
    // there is no cache
  }
}

export async function voiceCacheStats(): Promise<{ count: number; bytes: number }> {
  try {
    const cache = await caches.open(VOICE_CACHE)
    const replies = await Promise.all((await cache.keys()).map((request) => cache.match(request)))
    const bytes = replies.map((reply) => Number(reply?.headers.get('Content-Length')) || 0)
    return { count: replies.length, bytes: bytes.reduce((sum, size) => sum + size, 0) }
  } catch {
    return { count: 0, bytes: 0 }
  }
}

export async function clearVoiceCache(): Promise<void> {
  // The player may still be using one of them.
  if (useVoicePlayerStore.getState().id === null) for (const url of urls.values()) URL.revokeObjectURL(url)
  urls.clear()
  try {
    await caches.delete(VOICE_CACHE)
  } catch {
    // there is no cache
  }
}

/** Removes the voice notes that another user has played on this phone. */
export async function dropOthersNotes(): Promise<void> {
  if (!useNotesMark.getState().own) await clearVoiceCache()
}
