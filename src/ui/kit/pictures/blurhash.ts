import { clamp } from '#/lib/clamp'

const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz#$%*+,-.:;=?@[]^_{|}~'

/** The value of a base-83 number, or -1 if a character isn't one of its digits. */
export function decodeBase83(text: string): number {
  let value = 0
  for (const character of text) {
    const digit = DIGITS.indexOf(character)
    if (digit < 0) return -1
    value = value * 83 + digit
  }
  return value
}

export function srgbToLinear(byte: number): number {
  const value = byte / 255
  return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
}

export function linearToSrgb(value: number): number {
  const clamped = clamp(value, 0, 1)
  return Math.round(255 * (clamped <= 0.0031308 ? clamped * 12.92 : 1.055 * clamped ** (1 / 2.4) - 0.055))
}

const STEPS = 4096
let bytes: Uint8Array | undefined

/** Like `linearToSrgb`, but from a table. Calculating a power for each pixel would be noticeably slow on a weak phone. */
function quickSrgb(value: number): number {
  bytes ??= Uint8Array.from({ length: STEPS + 1 }, (_, step) => linearToSrgb(step / STEPS))
  return bytes[Math.round(clamp(value, 0, 1) * STEPS)]!
}

export const signPow = (x: number, e: number): number => Math.sign(x) * Math.abs(x) ** e

type Color = [red: number, green: number, blue: number]

/** The waves of a hash, with the average first. Null if the text isn't a hash. */
function readWaves(hash: string): { across: number; waves: Color[] } | null {
  const counts = decodeBase83(hash.charAt(0))
  const across = (counts % 9) + 1
  const down = Math.floor(counts / 9) + 1
  if (hash.length < 6 || decodeBase83(hash) < 0 || hash.length !== 4 + 2 * across * down) return null
  const average = decodeBase83(hash.slice(2, 6))
  const strongest = (decodeBase83(hash.charAt(1)) + 1) / 166
  const waves: Color[] = [[average >> 16, (average >> 8) & 255, average & 255].map(srgbToLinear) as Color]
  for (let k = 6; k < hash.length; k += 2) {
    const value = decodeBase83(hash.slice(k, k + 2))
    const parts = [Math.floor(value / 361), Math.floor(value / 19) % 19, value % 19]
    waves.push(parts.map((part) => signPow((part - 9) / 9, 2) * strongest) as Color)
  }
  return { across, waves }
}

/** The strength of each wave at each point of a side. */
const cosineTable = (waves: number, points: number) =>
  Array.from({ length: waves }, (_, wave) =>
    Float64Array.from({ length: points }, (_, point) => Math.cos((Math.PI * wave * point) / points)),
  )

/**
 * Decodes a BlurHash into RGBA bytes. Returns null if the text isn't one. Why not fast-blurhash: it also draws texts that aren't a hash,
 * and is just as large.
 */
export function decodeBlurhash(hash: string, width: number, height: number): Uint8ClampedArray<ArrayBuffer> | null {
  const read = readWaves(hash)
  if (!read) return null
  const { across, waves } = read
  const alongX = cosineTable(across, width)
  const alongY = cosineTable(waves.length / across, height)
  const pixels = new Uint8ClampedArray(width * height * 4)
  let at = 0
  for (let y = 0; y < height; y++) {
    // The vertical part of the waves is the same for a whole row.
    const row = Array.from({ length: across }, (): Color => [0, 0, 0])
    for (const [k, wave] of waves.entries()) {
      const strength = alongY[Math.floor(k / across)]![y]!
      const sum = row[k % across]!
      for (const part of [0, 1, 2] as const) sum[part] += wave[part] * strength
    }
    for (let x = 0; x < width; x++) {
      for (const part of [0, 1, 2] as const) {
        let value = 0
        for (let i = 0; i < across; i++) value += row[i]![part] * alongX[i]![x]!
        pixels[at++] = quickSrgb(value)
      }
      pixels[at++] = 255
    }
  }
  return pixels
}

export const BLURHASH_CACHE_MAX = 400

/** Caches the results for the latest hashes, including those without a result. */
function memoizeByHash<Value>(work: (hash: string) => Value | null) {
  const cache = new Map<string, Value | null>()
  return (hash: string | null | undefined): Value | null => {
    if (!hash) return null
    const known = cache.get(hash)
    if (known !== undefined) return known
    if (cache.size >= BLURHASH_CACHE_MAX) cache.delete(cache.keys().next().value!)
    const value = work(hash)
    cache.set(hash, value)
    return value
  }
}

export const BLURHASH_PX = 32

/** The data URL of a small picture that is shown while the real one loads. */
export const blurhashDataUrl = memoizeByHash((hash) => {
  const pixels = decodeBlurhash(hash, BLURHASH_PX, BLURHASH_PX)
  if (!pixels || typeof document === 'undefined') return null
  const canvas = document.createElement('canvas')
  canvas.width = BLURHASH_PX
  canvas.height = BLURHASH_PX
  const context = canvas.getContext('2d')
  if (!context) return null
  context.putImageData(new ImageData(pixels, BLURHASH_PX, BLURHASH_PX), 0, 0)
  return canvas.toDataURL()
})

const HUE_BINS = 12
const MAX_HUES = 3

/**
 * The hue in degrees, and its weight: strong colours of medium lightness count most. Null for greys, and for colours close to black or
 * white.
 */
function hueOf(r: number, g: number, b: number): { hue: number; weight: number } | null {
  const max = Math.max(r, g, b)
  const min = Math.min(r, g, b)
  const chroma = max - min
  const lightness = (max + min) / 2
  if (chroma < 0.06 || lightness < 0.12 || lightness > 0.92) return null
  const saturation = chroma / (1 - Math.abs(2 * lightness - 1))
  const weight = saturation * (1 - Math.abs(lightness - 0.52) * 1.2)
  if (saturation < 0.16 || weight <= 0) return null
  const sixth = max === r ? (g - b) / chroma + (g < b ? 6 : 0) : max === g ? (b - r) / chroma + 2 : (r - g) / chroma + 4
  return { hue: sixth * 60, weight }
}

/** Up to three main colours of a picture, the strongest first. Null if it is grey. */
export const blurhashHues = memoizeByHash((hash) => {
  const pixels = decodeBlurhash(hash, 8, 8)
  if (!pixels) return null
  const bins = Array.from({ length: HUE_BINS }, () => ({ weight: 0, x: 0, y: 0 }))
  for (let k = 0; k < pixels.length; k += 4) {
    const found = hueOf(pixels[k]! / 255, pixels[k + 1]! / 255, pixels[k + 2]! / 255)
    if (!found) continue
    const { hue, weight } = found
    const bin = bins[Math.floor((hue / 360) * HUE_BINS) % HUE_BINS]!
    bin.weight += weight
    bin.x += weight * Math.cos((hue * Math.PI) / 180)
    bin.y += weight * Math.sin((hue * Math.PI) / 180)
  }
  const strongest = bins.filter(({ weight }) => weight > 0.08).sort((a, b) => b.weight - a.weight)
  if (!strongest.length) return null
  return strongest.slice(0, MAX_HUES).map(({ x, y }, k) => {
    const hue = Math.round((Math.atan2(y, x) * 180) / Math.PI + 360) % 360
    return `hsl(${hue} 88% ${64 - 5 * k}%)`
  })
})
