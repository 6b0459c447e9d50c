import { addRestoredPhoto } from '#/account/photos/usePhotoPick'
import { readShellPhotos, type ShellPhoto, useWantedPhotos } from '#/core/media/shellPhoto'
import { changeUncheckedPhotos } from '#/messages/draftsStore'
import { toChatPhoto } from '#/messages/thread/pickPhoto'
import { stashLevelShareImage } from '#/rewards/level/levelShareImage'
import { showAlertText } from '#/ui/kit/notices/showAlertText'

/** The result of a plugin's call that had begun before Android ended the app. */
export interface RestoredResult {
  pluginId: string
  /** Missing if the call has failed, for example because the user has chosen nothing. */
  data?: ShellPhoto & { photos?: ShellPhoto[] }
}

/** In a conversation, the photos wait for a tap, like those that couldn't be checked. */
async function placePhotos(place: string, files: readonly Blob[]): Promise<void> {
  const threadId = Number(/^\/messages\/(\d+)$/.exec(place)?.[1])
  if (threadId) {
    const photos = await Promise.all(files.map(toChatPhoto))
    changeUncheckedPhotos(threadId, (others) => [...others, ...photos])
  } else if (place === '/post/new') stashLevelShareImage({ files, caption: '' })
  else await Promise.all(files.map(addRestoredPhoto))
}

/** Puts photos where the user wanted them, and opens that page. */
export async function receiveRestoredPhotos({ pluginId, data }: RestoredResult, open: (path: string) => void): Promise<void> {
  const { place } = useWantedPhotos.getState()
  useWantedPhotos.setState({ place: '' })
  if (pluginId !== 'Camera' || !place || !data) return
  try {
    await placePhotos(place, await readShellPhotos(data.photos ?? [data]))
    open(place)
  } catch {
    showAlertText({ id: 'photo', tone: 'warning', title: 'chat.photo.failed' })
  }
}
