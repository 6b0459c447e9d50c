// Runs in every page of the development server. The server can't decode videos, so the first page that finds a clip without a poster
// captures one and uploads it for all.
const taken = new Map<string, Promise<string | null>>()

async function grabStill(clip: string): Promise<string | null> {
  const { grabVideoFrame } = await import('#/core/media/videoFrames')
  // Nothing is uploaded for a picture that is really missing.
  const still = await grabVideoFrame(clip, 0).catch(() => null)
  const post = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify({ clip, still }) }
  if (still) await fetch('/v1/stills', post)
  return still
}

// Error events of images don't bubble, so this listens in the capture phase.
addEventListener('error', ({ target }) => void showStill(target), true)

async function showStill(image: EventTarget | null): Promise<void> {
  const [clip] = image instanceof HTMLImageElement ? image.src.split('?', 1) : []
  if (!(image instanceof HTMLImageElement) || !clip || !/\/v1\/files\/\d+$/.test(clip)) return
  taken.set(clip, taken.get(clip) ?? grabStill(clip))
  const still = await taken.get(clip)
  if (still) image.src = still
}
