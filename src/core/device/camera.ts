import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { checkPermission, noteGranted } from './permissions'

/** Whether the camera was refused on this phone and hasn't been granted since. */
export const useCameraRefusal = create<{ refused: boolean }>()(
  persisted((): { refused: boolean } => ({ refused: false }), { name: 'kv.camera', whose: 'phone' }),
)

/**
 * Android treats a second refusal as final. Screens that open the camera by themselves call this first, and open it only if the result is
 * null.
 */
export async function refusedCamera(): Promise<'denied' | 'blocked' | null> {
  if (!useCameraRefusal.getState().refused) return null
  const state = await checkPermission('camera')
  if (state === 'granted') return null
  return state === 'blocked' ? 'blocked' : 'denied'
}

/** Throws the same errors as `getUserMedia`. */
export async function openCamera(video: MediaTrackConstraints): Promise<MediaStream> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video })
    useCameraRefusal.setState({ refused: false })
    noteGranted('camera')
    return stream
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') useCameraRefusal.setState({ refused: true })
    throw error
  }
}
