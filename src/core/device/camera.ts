import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { checkPermission } from './permissions'

/** Whether the camera was refused on this phone and not granted since. */
export const useCameraRefusal = create<{ refused: boolean }>()(
  persisted((): { refused: boolean } => ({ refused: false }), { name: 'kv.camera', whose: 'phone' }),
)

/**
 * Android takes the second refusal as final. So a screen that opens the camera by itself asks this first, and doesn't open it unless the
 * answer is null.
 */
export async function refusedCamera(): Promise<'denied' | 'blocked' | null> {
  if (!useCameraRefusal.getState().refused) return null
  const state = await checkPermission('camera')
  if (state === 'granted') return null
  return state === 'blocked' ? 'blocked' : 'denied'
}

/** Fails as `getUserMedia` does. */
export async function openCamera(video: MediaTrackConstraints): Promise<MediaStream> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video })
    useCameraRefusal.setState({ refused: false })
    return stream
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') useCameraRefusal.setState({ refused: true })
    throw error
  }
}
