import { serverNow } from '#/core/clock/serverClock'
import { createFileUrl, fileOfUrl } from '#/core/media/videoFiles'
import { newId } from '#/lib/newId'
import { useDraftsStore } from './draftsStore'
import type { MediaItem } from './mediaItem'
import type { PostFrameInput, PostInput } from './postInput'

async function toItem({ cover, video, duration, trim, silent, crop, shape }: PostFrameInput): Promise<MediaItem> {
  if (!video) return { id: newId(), kind: 'photo', cover }
  // A video that can't be read any more is lost. The upload releases its own address.
  const url = await Promise.resolve(fileOfUrl(video)).then(createFileUrl, () => undefined)
  return { id: newId(), kind: 'video', cover, url, duration, trim, silent, crop, ratio: shape }
}

/**
 * Turns an upload back into a draft. Returns false if there is no room for it on this phone. `id`: that of the upload, because storing a video
 * may take so long that the user asks for it twice.
 */
export async function keepAsDraft({ frames, caption, ask, place, cityId, tags, sound }: PostInput, id: string): Promise<boolean> {
  const items = await Promise.all(frames.map(toItem))
  const draft = { id: `d${id}`, at: serverNow(), items, caption, ask, place, cityId, tags, sound: sound?.id }
  return useDraftsStore.getState().save(draft)
}
