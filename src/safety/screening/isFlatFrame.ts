const SIDE = 8
const SMALLEST_SPREAD = 3

let pen: OffscreenCanvasRenderingContext2D | null = null

/** Whether a picture is blank, such as a black frame between two scenes or a frame that isn't rendered yet. */
export function isFlatFrame(picture: CanvasImageSource): boolean {
  pen ??= new OffscreenCanvas(SIDE, SIDE).getContext('2d', { willReadFrequently: true })
  if (!pen) return false
  pen.drawImage(picture, 0, 0, SIDE, SIDE)
  const { data } = pen.getImageData(0, 0, SIDE, SIDE)
  const lumas = Array.from(
    { length: SIDE * SIDE },
    (_, at) => 0.299 * data[at * 4]! + 0.587 * data[at * 4 + 1]! + 0.114 * data[at * 4 + 2]!,
  )
  const mean = lumas.reduce((sum, luma) => sum + luma, 0) / lumas.length
  const variance = lumas.reduce((sum, luma) => sum + luma * luma, 0) / lumas.length - mean * mean
  return Math.sqrt(Math.max(0, variance)) < SMALLEST_SPREAD
}
