import { serverNow } from '#/core/clock/serverClock'
import { createFileUrl, fileOfUrl } from '#/core/media/videoFiles'
import { newId } from '#/lib/newId'
import { newDraftId, useDraftsStore } from './draftsStore'
import type { MediaItem } from './mediaItem'
import type { PostFrameInput, PostInput } from './postInput'

async function toItem({ cover, video, duration, trim, crop, shape }: PostFrameInput): Promise<MediaItem> {
  if (!video) return { id: newId(), kind: 'photo', cover }
  // A video that can't be read any more is lost. The upload releases its own address.
  const url = await Promise.resolve(fileOfUrl(video)).then(createFileUrl, () => undefined)
  return { id: newId(), kind: 'video', cover, url, duration, trim, crop, ratio: shape }
}

/** Turns a post that can't be published back into a draft. Returns false if there is no room for it on this phone. */
export async function keepAsDraft({ frames, caption, ask, place, cityId, tags, sound }: PostInput): Promise<boolean> {
  const items = await Promise.all(frames.map(toItem))
  const draft = { id: newDraftId(), at: serverNow(), items, caption, ask, place, cityId, tags, sound: sound?.id }
  return useDraftsStore.getState().save(draft)
}
