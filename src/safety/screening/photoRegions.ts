import { pause } from '#/lib/time'
import { classify, closePicture } from './classifier'
import { cropRegions, type Region } from './cropRegions'
import { noteScreeningSkip } from './skipReason'
import { EXPLICIT_WHOLE, explicitScore } from './verdict'

export interface PhotoRegions {
  whole: number
  /** Empty if the whole photo is clearly explicit or too small for regions. */
  parts: number[]
}

async function decodePhoto(url: string, signal: AbortSignal): Promise<ImageBitmap | null> {
  try {
    const reply = await fetch(url, { signal })
    return await createImageBitmap(await reply.blob())
  } catch {
    if (!signal.aborted) noteScreeningSkip('read-failed')
    return null
  }
}

async function scoreRegion(region?: Region, picture?: ImageBitmap): Promise<number | null> {
  const classes = await classify({ picture, region })
  return classes && classes !== 'flat' ? explicitScore(classes) : null
}

/**
 * How explicit a photo is, as a whole and in its regions. Null if that can't be determined. `longest`: time limit in ms. The regions checked by
 * then count.
 */
export async function classifyPhotoRegions(url: string, longest: number, signal: AbortSignal): Promise<PhotoRegions | null> {
  const late = pause(longest).then(() => 'late' as const)
  const photo = await decodePhoto(url, signal)
  if (!photo || signal.aborted) {
    photo?.close()
    return null
  }
  const { width, height } = photo
  try {
    const whole = await scoreRegion(undefined, photo)
    if (whole === null) return null
    const parts: number[] = []
    for (const region of whole < EXPLICIT_WHOLE ? cropRegions(width, height) : []) {
      if (signal.aborted) break
      const part = await Promise.race([scoreRegion(region), late])
      if (part === 'late') break
      if (part === null) return { whole, parts: [] }
      parts.push(part)
    }
    return { whole, parts }
  } finally {
    closePicture()
  }
}
