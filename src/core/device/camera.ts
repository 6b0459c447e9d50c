import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { checkPermission, markPermissionGranted } from './permissions'

/** Whether the camera was refused on this phone and hasn't been granted since. */
export const useIsCameraDenied = create<{ refused: boolean }>()(
  persisted((): { refused: boolean } => ({ refused: false }), { name: 'kv.camera', scope: 'phone' }),
)

/**
 * Android treats a second refusal as final. Screens that open the camera by themselves call this first, and open it only if the result is
 * null.
 */
export async function wasCameraDenied(): Promise<'denied' | 'blocked' | null> {
  if (!useIsCameraDenied.getState().refused) return null
  const state = await checkPermission('camera')
  if (state === 'granted') return null
  return state === 'blocked' ? 'blocked' : 'denied'
}

/** Throws the same errors as `getUserMedia`. */
export async function openCamera(video: MediaTrackConstraints): Promise<MediaStream> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video })
    useIsCameraDenied.setState({ refused: false })
    markPermissionGranted('camera')
    return stream
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') useIsCameraDenied.setState({ refused: true })
    throw error
  }
}
