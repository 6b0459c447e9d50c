import { useShallow } from 'zustand/react/shallow'
import { haptic } from '#/core/device/haptics'
import type { PhotoSource } from '#/core/media/shellPhoto'
import { changeUncheckedPhotos, useDrafts, useUncheckedPhotos } from '#/messages/draftsStore'
import type { ChatPhoto } from '#/messages/records'
import { screenPhoto, warmScreening } from '#/safety/screening/screenMedia'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import { chatNotice } from './chatNotice'
import { pickPhoto } from './pickPhoto'
import { useThreadTools, useThreadView } from './threadTools'
import type { TakenText } from './threadView'

/** Sends photos once they have been checked, with the text that was in the field when they were chosen. */
export function usePhotoSending(onSent: () => void) {
  const { id } = useThreadTools()
  const sendAttachment = useThreadView((view) => view.sendAttachment)
  const takeText = useThreadView((view) => view.takeText)
  /** The texts of photos that are being checked. */
  const checking = useDrafts(useShallow(({ lent }) => lent.filter((one) => one.id === id)))
  /** Photos that couldn't be checked, and wait for another try. */
  const unchecked = useUncheckedPhotos(id)

  /** Scrolls to the end now. When the photo is sent, the user may be reading older messages. */
  function takeTextAlong(): TakenText {
    onSent()
    return takeText()
  }

  async function checkAndSend(photo: ChatPhoto, taken = takeTextAlong()): Promise<void> {
    // Also removes the photo if the user has chosen it again instead of retrying it.
    const withoutPhoto = (photos: readonly ChatPhoto[]) => photos.filter(({ src }) => src !== photo.src)
    const keepUnchecked = () => changeUncheckedPhotos(id, (before) => [...withoutPhoto(before), photo])
    warmScreening()
    changeUncheckedPhotos(id, withoutPhoto)
    let { level } = await screenPhoto(photo.src)
    if (level === 'unknown') level = (await screenPhoto(photo.src)).level
    await taken.turn
    if (level === 'explicit' || level === 'unknown') {
      taken.settleText(false)
      const unable = level === 'unknown' && isScreeningImpossible()
      haptic('warning')
      chatNotice(level === 'explicit' ? 'chat.photo.blocked' : unable ? 'chat.photo.unable' : 'chat.photo.unchecked')
      if (level === 'unknown' && !unable) keepUnchecked()
      return
    }
    haptic('medium')
    const isSent = sendAttachment({ photo }, taken)
    taken.settleText(isSent)
    if (!isSent) keepUnchecked()
  }

  async function pickAndSend(source: PhotoSource): Promise<void> {
    let taken: TakenText | undefined
    const picked = await pickPhoto(source, () => {
      taken = takeTextAlong()
    })
    if (picked.photo) return checkAndSend(picked.photo, taken)
    taken?.settleText(false)
    const denied = source === 'camera' ? 'chat.photo.denied' : 'chat.photo.denied.gallery'
    if (picked.why !== 'cancelled') chatNotice(picked.why === 'denied' ? denied : 'chat.photo.failed')
  }

  return {
    checking,
    unchecked,
    pickAndSend,
    retryUnchecked: () => {
      for (const photo of unchecked) void checkAndSend(photo)
    },
    dropUnchecked: () => changeUncheckedPhotos(id, () => []),
  }
}
