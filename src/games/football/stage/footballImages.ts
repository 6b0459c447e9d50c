import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { ensureAssets } from '#/updates/assetWorker'
import { isClub } from '../kit'
import type { FootballSide } from '../rules/world'

type FootballImageKind = 'club' | 'disc' | 'ball' | 'stadium' | 'pitch'

export interface FootballImageEntry {
  img: HTMLImageElement | null
  /** A disc in side b's colour. */
  red: HTMLCanvasElement | null
  state: 'loading' | 'ready' | 'missing'
}

interface Wanted {
  kind: FootballImageKind
  id: string
}

/** The fraction of its square image that a crest, disc or ball fills. */
export const ART_FILL = 0.86
/** Kinds that also have small images. */
const THUMB_KINDS: readonly FootballImageKind[] = ['stadium', 'ball']

const entries = new Map<string, FootballImageEntry>()
const listeners = new Set<(key: string) => void>()

/** Recolours a disc for side b: blue becomes red, while metal and wood stay the same. */
function recolorToRed(image: HTMLImageElement): HTMLCanvasElement | null {
  const copy = document.createElement('canvas')
  copy.width = image.naturalWidth
  copy.height = image.naturalHeight
  const canvas = copy.getContext('2d', { willReadFrequently: true })
  if (!canvas) return null
  canvas.drawImage(image, 0, 0)
  const pixels = canvas.getImageData(0, 0, copy.width, copy.height)
  const { data } = pixels
  for (let at = 0; at < data.length; at += 4) {
    const blue = data[at + 2]!
    const least = Math.min(data[at]!, data[at + 1]!)
    if (blue <= Math.max(data[at]!, data[at + 1]!)) continue
    data[at] = blue
    data[at + 1] = least
    data[at + 2] = least + 0.18 * (blue - least)
  }
  canvas.putImageData(pixels, 0, 0)
  return copy
}

async function loadImage(entry: FootballImageEntry, wanted: Wanted, path: string, tries = 0): Promise<void> {
  const image = new Image()
  const src = `/game/football/${path}.webp`
  // The browser would show the earlier response again.
  image.src = tries ? `${src}?${tries}` : src
  const retryOnReturn = () => {
    const stop = onReturnOrReconnect(() => {
      stop()
      void loadImage(entry, wanted, path, tries + 1)
    })
  }
  try {
    await image.decode()
  } catch {
    if (entry.state !== 'ready') entry.state = 'missing'
    return retryOnReturn()
  }
  const { kind, id } = wanted
  if (kind === 'disc') entry.red = recolorToRed(image)
  entry.img = image
  entry.state = 'ready'
  for (const listener of [...listeners]) listener(`${kind}/${id}`)
  // After a failed download, the free item's picture takes its place.
  if (!(await ensureAssets([src]))) retryOnReturn()
}

/**
 * Returns an image's entry, and starts to load it on the first call. After a failure it is requested again when the network or the user
 * returns.
 */
export function loadFootballImage(kind: FootballImageKind, id: string, thumb = false): FootballImageEntry {
  const path = `${kind}/${thumb ? 'thumb/' : ''}${encodeURIComponent(id)}`
  let entry = entries.get(path)
  if (!entry) {
    const able = typeof Image !== 'undefined'
    entry = { img: null, red: null, state: able ? 'loading' : 'missing' }
    entries.set(path, entry)
    if (able) void loadImage(entry, { kind, id }, path)
  }
  return entry
}

/** Returns the image if it has loaded. With `thumb`, the small one is enough, unless the large one has already loaded. */
export function footballImage(
  kind: FootballImageKind,
  id: string,
  side: FootballSide = 'a',
  thumb = false,
): HTMLImageElement | HTMLCanvasElement | null {
  if (kind === 'club' && !isClub(id)) return null
  const small = thumb && THUMB_KINDS.includes(kind) && entries.get(`${kind}/${encodeURIComponent(id)}`)?.state !== 'ready'
  const { img, red, state } = loadFootballImage(kind, id, small)
  if (state !== 'ready') return null
  return side === 'b' && red ? red : img
}

export function preloadFootballImages(wanted: readonly Wanted[]): void {
  for (const { kind, id } of wanted) loadFootballImage(kind, id)
}

/** Number of finished images. Missing ones count too, so that they don't block the caller. */
export function footballImagesProgress(wanted: readonly Wanted[]): { ready: number; total: number } {
  const done = wanted.filter(({ kind, id }) => {
    const entry = entries.get(`${kind}/${encodeURIComponent(id)}`)
    return entry && entry.state !== 'loading'
  })
  return { ready: done.length, total: wanted.length }
}

/** Calls the listener with `kind/id` after each image that has loaded, small or large. */
export function onFootballImage(listener: (key: string) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
