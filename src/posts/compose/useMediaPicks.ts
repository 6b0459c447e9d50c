import { useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { nativePlugin } from '#/core/device/nativeShell'
import { useNum, useT } from '#/core/i18n/hooks'
import { readShellPhotos, type ShellPhoto, whileChoosing } from '#/core/media/shellPhoto'
import { fileToMediaItem, MAX_POST_MEDIA, MAX_VIDEO_SECONDS, type MediaItem, VideoTooLongError, videoUrlToMediaItem } from './mediaItem'
import { type RollItem, rollItemToFile, rollItemUrl } from './mediaRoll'

interface GalleryPlugin {
  pickImages: (options: { quality: number; correctOrientation: boolean; limit: number }) => Promise<{ photos: ShellPhoto[] }>
}

/** Lets the user pick photos with the system's own picker. */
async function pickFromGallery(gallery: GalleryPlugin, limit: number): Promise<Blob[]> {
  const { photos } = await whileChoosing('/post/new', () => gallery.pickImages({ quality: 88, correctOrientation: true, limit }))
  return readShellPhotos(photos)
}

class RollPhotoError extends Error {}

/** The web view can't open all formats of cameras, such as HEIC. The system's own picker converts them. */
async function readRollPhoto(item: RollItem): Promise<MediaItem> {
  try {
    return await fileToMediaItem(await rollItemToFile(item), item.id)
  } catch {
    throw new RollPhotoError()
  }
}

/** Whether the system's own picker offers only photos. A browser's also offers videos. */
export const picksOnlyPhotos = (): boolean => !!nativePlugin<GalleryPlugin>('Camera')

/**
 * Converts the files that the user picks into items, one after another, so that they keep their order. `itemCount`: how many items the post
 * has.
 */
export function useMediaPicks(itemCount: number, onItem: (item: MediaItem) => void, most = MAX_POST_MEDIA) {
  const t = useT()
  const num = useNum()
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const input = useRef<HTMLInputElement>(null)
  const room = Math.max(0, most - itemCount)
  const showFullError = () => setError(t('compose.full', { n: num(most) }))

  /** Returns how many were added. A file that can't be read doesn't affect the others. */
  async function addItems(makers: readonly (() => Promise<MediaItem>)[]): Promise<number> {
    setError(null)
    if (makers.length > room) showFullError()
    setBusy(true)
    let taken = 0
    for (const make of makers.slice(0, room)) {
      try {
        onItem(await make())
        taken++
      } catch (trouble) {
        if (trouble instanceof VideoTooLongError) setError(t('compose.tooLong', { n: num(MAX_VIDEO_SECONDS), d: num(trouble.seconds) }))
        else if (trouble instanceof RollPhotoError) setError(t('compose.failed.roll', { place: t('compose.roll.system') }))
        else setError(t('compose.failed'))
      }
    }
    setBusy(false)
    haptic(taken ? 'success' : 'warning')
    return taken
  }

  const addFiles = (files: readonly Blob[]) =>
    files.length ? addItems(files.map((file) => () => fileToMediaItem(file))) : Promise.resolve(0)

  const addFromRoll = (items: readonly RollItem[]) =>
    addItems(items.map((item) => () => (item.kind === 'video' ? videoUrlToMediaItem(rollItemUrl(item), item.id) : readRollPhoto(item))))

  async function openGallery(): Promise<number> {
    if (!room) {
      showFullError()
      return 0
    }
    const gallery = nativePlugin<GalleryPlugin>('Camera')
    if (!gallery) {
      input.current?.click()
      return 0
    }
    setBusy(true)
    const taken = await pickFromGallery(gallery, room)
      .then(addFiles)
      .catch((trouble: { message?: unknown } | null) => {
        const cancelled = String(trouble?.message).toLowerCase().includes('cancel')
        if (!cancelled) setError(t('compose.failed'))
        return 0
      })
    setBusy(false)
    return taken
  }

  return { busy, error, setError, room, input, addFiles, addFromRoll, openGallery }
}
