import { type RefObject, useEffect, useRef, useState } from 'react'
import { openCamera } from '#/core/device/camera'
import { mediaErrorToPermission } from '#/core/device/permissions'
import type { TextKey } from '#/core/i18n/translate'
import { fitWithin } from '#/core/media/resizePhoto'
import { onVisibilityChange } from '#/lib/foreground'
import { SELFIE_MAX_PX } from './setupSteps'

const WISH: MediaTrackConstraints = { facingMode: { ideal: 'user' }, width: { ideal: 1280 } }
const QUALITY = 0.85

function getErrorText(error: unknown): TextKey {
  const isRefused = ['denied', 'blocked'].includes(mediaErrorToPermission(error, 'camera'))
  return isRefused ? 'setup.verify.denied' : 'setup.verify.busyCamera'
}

/** Rejects with null if the page can't use a camera. */
async function openFrontCamera(): Promise<MediaStream> {
  if (!navigator.mediaDevices?.getUserMedia) throw null
  return openCamera(WISH)
}

function playIn(video: HTMLVideoElement, stream: MediaStream): Promise<void> {
  video.srcObject = stream
  return video.play()
}

/**
 * The front camera with a preview. It is off while the app is in the background. After a refusal, it asks again only when it is opened
 * again.
 */
export function useSelfieCamera(preview: RefObject<HTMLVideoElement | null>) {
  const [ready, setReady] = useState(false)
  const [error, setError] = useState<TextKey | null>(null)
  const stop = useRef(() => {})

  useEffect(() => {
    let stream: MediaStream | null = null
    let asking = false
    let over = false

    function stopCamera(): void {
      for (const track of stream?.getTracks() ?? []) track.stop()
      stream = null
      setReady(false)
    }
    async function startCamera(): Promise<void> {
      if (stream || asking || over) return
      asking = true
      await showPreview().catch(showCameraError)
      asking = false
    }
    async function showPreview(): Promise<void> {
      stream = await openFrontCamera()
      if (over || document.hidden) return stopCamera()
      await playIn(preview.current!, stream)
      setReady(true)
    }
    function showCameraError(error: unknown): void {
      if (over) return
      stopCamera()
      over = true
      setError(error === null ? 'setup.verify.noCamera' : getErrorText(error))
    }
    stop.current = () => {
      over = true
      stopCamera()
    }
    const stopFollowing = onVisibilityChange((isForeground) => (isForeground ? void startCamera() : stopCamera()))
    void startCamera()
    return () => {
      stopFollowing()
      stop.current()
    }
  }, [preview])

  /** The camera's current frame as a picture. */
  function takePicture(): string {
    const video = preview.current!
    const canvas = document.createElement('canvas')
    Object.assign(canvas, fitWithin(video.videoWidth, video.videoHeight, SELFIE_MAX_PX))
    canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height)
    return canvas.toDataURL('image/jpeg', QUALITY)
  }

  return { ready, error, takePicture, stop: () => stop.current() }
}
