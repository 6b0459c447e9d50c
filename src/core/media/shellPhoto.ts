import { nativePlugin } from '#/core/device/nativeShell'
import { phoneFileUrl } from '#/core/device/phoneFile'

export type PhotoSource = 'camera' | 'gallery'

interface CameraPlugin {
  getPhoto: (options: object) => Promise<{ webPath?: string; path?: string }>
}

interface PhotoOptions {
  /** In px. Wider photos are scaled down. */
  width: number
  /** Of the JPEG, up to 100. */
  quality: number
  /** Uses the front camera. */
  isSelfie?: boolean
}

type PhotoChoice = { file: Blob } | { file: null; why: 'cancelled' | 'denied' | 'failed' }

/**
 * One photo from the phone's camera or gallery. The shell converts it to JPEG, because the web view can't open all formats of cameras, such
 * as HEIC. Null in a browser, where a file input is needed.
 */
export function shellPhoto(source: PhotoSource, { isSelfie = false, ...size }: PhotoOptions): Promise<PhotoChoice> | null {
  const camera = nativePlugin<CameraPlugin>('Camera')
  return (
    camera &&
    choosePhoto(camera, {
      ...size,
      correctOrientation: true,
      allowEditing: false,
      resultType: 'uri',
      source: source === 'camera' ? 'CAMERA' : 'PHOTOS',
      ...(isSelfie && { direction: 'FRONT' }),
    })
  )
}

async function choosePhoto(camera: CameraPlugin, options: object): Promise<PhotoChoice> {
  try {
    const { webPath, path } = await camera.getPhoto(options)
    const src = webPath ?? (path && phoneFileUrl(path))
    return src ? { file: await (await fetch(src)).blob() } : { file: null, why: 'failed' }
  } catch (error) {
    const message = String((error as { message?: unknown } | null)?.message).toLowerCase()
    if (message.includes('cancel')) return { file: null, why: 'cancelled' }
    return { file: null, why: /denied|permission/.test(message) ? 'denied' : 'failed' }
  }
}
