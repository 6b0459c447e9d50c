import { nativePlugin } from '#/core/device/nativeShell'
import { resizePhoto } from '#/core/media/resizePhoto'
import type { ChatPhoto } from '#/messages/records'

export type PhotoSource = 'camera' | 'gallery'

interface CameraPlugin {
  getPhoto: (options: object) => Promise<{ webPath?: string; path?: string }>
}

const LONGEST_SIDE = 1280
const QUALITY = 78

/** Browsers have no camera plugin, so this opens the system's file picker. Null: the user closed it. */
function chooseFile(source: PhotoSource): Promise<File | null> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' })
  if (source === 'camera') input.capture = 'environment'
  return new Promise((resolve) => {
    input.onchange = () => resolve(input.files?.[0] ?? null)
    input.oncancel = () => resolve(null)
    input.click()
  })
}

/** Falls back to a default size, so that the picture always has a place. */
async function measure(src: string): Promise<ChatPhoto> {
  const image = Object.assign(new Image(), { src })
  await image.decode().catch(() => {})
  return image.naturalWidth && image.naturalHeight ? { src, w: image.naturalWidth, h: image.naturalHeight } : { src, w: 1280, h: 960 }
}

type PickOutcome = { photo: ChatPhoto } | { photo: null; why: 'cancelled' | 'denied' | 'failed' }

/** Gets one picture from the camera or the gallery. `onChosen` runs as soon as the user has chosen one, before it has been read. */
export async function pickPhoto(source: PhotoSource, onChosen = () => {}): Promise<PickOutcome> {
  try {
    const camera = nativePlugin<CameraPlugin>('Camera')
    if (!camera) {
      const file = await chooseFile(source)
      if (!file) return { photo: null, why: 'cancelled' }
      onChosen()
      return { photo: await measure(await resizePhoto(file)) }
    }
    const { webPath, path } = await camera.getPhoto({
      width: LONGEST_SIDE,
      quality: QUALITY,
      correctOrientation: true,
      allowEditing: false,
      resultType: 'uri',
      source: source === 'camera' ? 'CAMERA' : 'PHOTOS',
    })
    const src = webPath ?? path
    if (!src) return { photo: null, why: 'failed' }
    onChosen()
    // Draws the photo again, because the shell's file still contains the place where it was taken.
    return { photo: await measure(await resizePhoto(await (await fetch(src)).blob())) }
  } catch (error) {
    const message = String((error as { message?: unknown } | null)?.message).toLowerCase()
    if (message.includes('cancel')) return { photo: null, why: 'cancelled' }
    return { photo: null, why: /denied|permission/.test(message) ? 'denied' : 'failed' }
  }
}
