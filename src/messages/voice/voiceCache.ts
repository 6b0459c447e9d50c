/** Where voice notes stay once they were heard, by their address. */
export const VOICE_CACHE = 'kv-voice-v1'

export async function voiceCacheStats(): Promise<{ count: number; bytes: number }> {
  try {
    const cache = await caches.open(VOICE_CACHE)
    const replies = await Promise.all((await cache.keys()).map((request) => cache.match(request)))
    const bytes = replies.map((reply) => Number(reply?.headers.get('Content-Length')) || 0)
    return { count: replies.length, bytes: bytes.reduce((sum, size) => sum + size, 0) }
  } catch {
    // not every web view has such a cache
    return { count: 0, bytes: 0 }
  }
}

export async function clearVoiceCache(): Promise<void> {
  try {
    await caches.delete(VOICE_CACHE)
  } catch {
    // there is none
  }
}
