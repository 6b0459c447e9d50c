/** Maximum length of the longer side of a saved or sent photo, in px. */
export const PHOTO_MAX_SIDE = 1440
/** Minimum length of the shorter side, so that the text of a long screenshot stays readable. */
const PHOTO_LEAST_SIDE = 1080
/** The same for pictures that are shown cropped. Even a panorama then fills its frame, and its file stays small. */
export const CROPPED_LEAST_SIDE = 720
/** No phone can encode larger pictures. */
const MAX_SIDE = 8192
const PHOTO_QUALITY = 0.9

type Drawable = { source: CanvasImageSource; width: number; height: number; release: () => void }

function loadImage(file: Blob): Promise<Drawable> {
  const address = URL.createObjectURL(file)
  return new Promise<Drawable>((resolve, reject) => {
    const image = new Image()
    image.onload = () => resolve({ source: image, width: image.naturalWidth, height: image.naturalHeight, release: () => {} })
    image.onerror = () => reject(new Error('decode failed'))
    image.src = address
  }).finally(() => URL.revokeObjectURL(address))
}

async function decodePhoto(file: Blob): Promise<Drawable> {
  try {
    const bitmap = await createImageBitmap(file)
    return { source: bitmap, width: bitmap.width, height: bitmap.height, release: () => bitmap.close() }
  } catch {
    return loadImage(file)
  }
}

/** Never enlarges. The shorter side of a very long picture keeps at least `least` px, if it has them. */
export function fitWithin(width: number, height: number, most: number, least = 0): { width: number; height: number } {
  const [short, long] = [Math.min(width, height), Math.max(width, height)]
  const scale = Math.min(1, Math.max(most / long, least / short), MAX_SIDE / long)
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

const encodeCanvas = (canvas: HTMLCanvasElement, type: string) =>
  new Promise<Blob | null>((done) => canvas.toBlob(done, type, PHOTO_QUALITY))

const toDataUrl = (blob: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })

/** A part of a picture, in its own pixels. */
export interface Region {
  left: number
  top: number
  width: number
  height: number
}

interface ResizeOptions {
  /** The part to keep. It is cut out before resizing, so that a small part of a large photo stays sharp. */
  selectRegion?: (width: number, height: number) => Region
  /** Minimum length of the shorter side, if the picture has it. */
  least?: number
}

/** Resizes a chosen photo and returns it as a `data:` address. Drawing it again removes its metadata, such as the location. */
export async function resizePhoto(file: Blob, { selectRegion, least = PHOTO_LEAST_SIDE }: ResizeOptions = {}): Promise<string> {
  const picture = await decodePhoto(file)
  try {
    const { left, top, width, height } = selectRegion?.(picture.width, picture.height) ?? { left: 0, top: 0, ...picture }
    const canvas = document.createElement('canvas')
    Object.assign(canvas, fitWithin(width, height, PHOTO_MAX_SIDE, least))
    const context = canvas.getContext('2d')
    if (!context) throw new Error('no 2d context')
    // Transparent areas would turn black, and dark text on them unreadable.
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
    context.imageSmoothingQuality = 'high'
    context.drawImage(picture.source, left, top, width, height, 0, 0, canvas.width, canvas.height)
    // Browsers that can't encode WebP return another type.
    const webp = await encodeCanvas(canvas, 'image/webp')
    const blob = webp?.type === 'image/webp' ? webp : await encodeCanvas(canvas, 'image/jpeg')
    if (!blob) throw new Error('encode failed')
    return await toDataUrl(blob)
  } finally {
    picture.release()
  }
}
