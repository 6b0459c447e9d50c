import { create } from 'zustand'
import { nativePlugin } from '#/core/device/nativeShell'
import { phoneFileUrl } from '#/core/device/phoneFile'
import { persisted } from '#/core/storage/persistedStore'

export type PhotoSource = 'camera' | 'gallery'

/** A photo in the phone's storage. */
export interface ShellPhoto {
  webPath?: string
  path?: string
}

interface CameraPlugin {
  getPhoto: (options: object) => Promise<ShellPhoto>
}

/**
 * The path of the page for which the user is choosing photos. Android may end the app meanwhile, and deliver them after the next start
 * (`restoredPhotos.ts`).
 */
export const useWantedPhotos = create<{ place: string }>()(
  persisted((): { place: string } => ({ place: '' }), { name: 'kv.photos', scope: 'user' }),
)

/** Remembers the page until the user has chosen. */
export async function whileChoosing<Choice>(place: string, choose: () => Promise<Choice>): Promise<Choice> {
  useWantedPhotos.setState({ place })
  try {
    return await choose()
  } finally {
    useWantedPhotos.setState({ place: '' })
  }
}

/** Reads photos that the shell has delivered. */
export const readShellPhotos = (photos: readonly ShellPhoto[]): Promise<Blob[]> =>
  Promise.all(
    photos.flatMap(({ webPath, path }) => webPath ?? (path ? phoneFileUrl(path) : [])).map(async (source) => (await fetch(source)).blob()),
  )

interface PhotoOptions {
  /** The path of the page that needs the photo. */
  place: string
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
export function shellPhoto(source: PhotoSource, { place, isSelfie = false, ...size }: PhotoOptions): Promise<PhotoChoice> | null {
  const camera = nativePlugin<CameraPlugin>('Camera')
  return (
    camera &&
    choosePhoto(camera, place, {
      ...size,
      correctOrientation: true,
      allowEditing: false,
      resultType: 'uri',
      source: source === 'camera' ? 'CAMERA' : 'PHOTOS',
      ...(isSelfie && { direction: 'FRONT' }),
    })
  )
}

async function choosePhoto(camera: CameraPlugin, place: string, options: object): Promise<PhotoChoice> {
  try {
    const [file] = await readShellPhotos([await whileChoosing(place, () => camera.getPhoto(options))])
    return file ? { file } : { file: null, why: 'failed' }
  } catch (error) {
    const message = String((error as { message?: unknown } | null)?.message).toLowerCase()
    if (message.includes('cancel')) return { file: null, why: 'cancelled' }
    return { file: null, why: /denied|permission/.test(message) ? 'denied' : 'failed' }
  }
}
