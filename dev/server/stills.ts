// In every page of the development server, which can't look into a video itself: the first page that finds no picture of a clip takes one, for
// everybody from then on.
const taken = new Map<string, Promise<string | null>>()

async function take(clip: string): Promise<string | null> {
  const { grabVideoFrame } = await import('#/core/media/videoFrames')
  // None of a picture that is really missing.
  const still = await grabVideoFrame(clip, 0).catch(() => null)
  const post = { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify({ clip, still }) }
  if (still) await fetch('/v1/stills', post)
  return still
}

// The event of an image passes by here only on its way down.
addEventListener('error', ({ target }) => void show(target), true)

async function show(image: EventTarget | null): Promise<void> {
  if (!(image instanceof HTMLImageElement) || !/\/v1\/files\/\d+$/.test(image.src)) return
  const clip = image.src
  taken.set(clip, taken.get(clip) ?? take(clip))
  const still = await taken.get(clip)
  if (still) image.src = still
}
