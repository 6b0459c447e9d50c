import { useShallow } from 'zustand/react/shallow'
import { haptic } from '#/core/device/haptics'
import type { PhotoSource } from '#/core/media/shellPhoto'
import { waitForState } from '#/core/session/leaving'
import { changeUncheckedPhotos, type UncheckedPhoto, useDrafts, useUncheckedPhotos } from '#/messages/draftsStore'
import type { ChatPhoto } from '#/messages/records'
import { screenPhoto, warmScreening } from '#/safety/screening/screenMedia'
import { screeningTrouble } from '#/safety/screening/skipReason'
import { chatNotice } from './chatNotice'
import { pickPhoto } from './pickPhoto'
import { useThreadTools, useThreadView } from './threadTools'
import type { TakenText } from './threadView'

const ERRORS = {
  blocked: 'chat.photo.blocked',
  unable: 'chat.photo.unable',
  unloaded: 'moderate.unloaded.retry',
  unchecked: 'chat.photo.unchecked',
} as const

/** Returns the verdict when all photos chosen earlier have been sent or rejected. */
async function checkInTurn({ src }: ChatPhoto, { turn }: TakenText) {
  let { level } = await screenPhoto(src)
  if (level === 'unknown') level = (await screenPhoto(src)).level
  await turn
  return level
}

/** Sends photos once they have been checked, with the text that was in the field when they were chosen. */
export function usePhotoSending(onSent: () => void) {
  const { id } = useThreadTools()
  const sendAttachment = useThreadView((view) => view.sendAttachment)
  const takeText = useThreadView((view) => view.takeText)
  /** The texts of photos that are being checked. */
  const checking = useDrafts(useShallow(({ lent }) => lent.filter((words) => words.id === id)))
  const photos = useUncheckedPhotos(id)
  /** Photos that wait for another try. */
  const unchecked = photos.filter(({ isChecking }) => !isChecking)

  /** Scrolls to the end now. When the photo is sent, the user may be reading older messages. */
  function takeTextAlong(): TakenText {
    onSent()
    return takeText()
  }

  async function checkAndSend(photo: ChatPhoto, taken = takeTextAlong()): Promise<void> {
    const entry: UncheckedPhoto = { ...photo, isChecking: true }
    // The user may have chosen a photo again instead of retrying it.
    const withoutWaiting = (photos: readonly UncheckedPhoto[]) => photos.filter(({ src, isChecking }) => isChecking || src !== photo.src)
    const removePhoto = () => changeUncheckedPhotos(id, (photos) => photos.filter((other) => other !== entry))
    const keepUnchecked = () =>
      changeUncheckedPhotos(id, (photos) => withoutWaiting(photos).map((other) => (other === entry ? photo : other)))
    warmScreening()
    // It stays a draft until it is sent, because the phone may end the app meanwhile.
    changeUncheckedPhotos(id, (photos) => [...withoutWaiting(photos), entry])
    const isStopped = waitForState(useDrafts, ({ unchecked }) => !unchecked[id]?.includes(entry)).then(() => null)
    const level = await Promise.race([isStopped, checkInTurn(photo, taken)])
    // The user has stopped it or deleted the conversation.
    if (!level) return taken.settleText(false)
    if (level === 'explicit' || level === 'unknown') {
      taken.settleText(false)
      const why = level === 'explicit' ? 'blocked' : screeningTrouble()
      haptic('warning')
      chatNotice(ERRORS[why])
      if (why === 'unloaded' || why === 'unchecked') keepUnchecked()
      else removePhoto()
      return
    }
    haptic('medium')
    const isSent = sendAttachment({ photo }, taken)
    taken.settleText(isSent)
    if (isSent) removePhoto()
    else keepUnchecked()
  }

  async function pickAndSend(source: PhotoSource): Promise<void> {
    let taken: TakenText | undefined
    const picked = await pickPhoto(source, id, () => {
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
    dropUnchecked: () => changeUncheckedPhotos(id, (all) => all.filter(({ isChecking }) => isChecking)),
    /** Takes back the photos that are being checked. Undefined if there are none. */
    stopChecking:
      photos.length > unchecked.length ? () => changeUncheckedPhotos(id, (all) => all.filter(({ isChecking }) => !isChecking)) : undefined,
  }
}
