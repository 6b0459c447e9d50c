import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import type { TextKey } from '#/core/i18n/translate'
import { imageAddress, imageBlob } from '#/core/media/imageBlob'
import { retryLater } from '#/core/net/connection/retry'
import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { failureOf } from '#/core/net/request/failure'
import { mayLack, noteChange } from '#/core/net/request/topics'
import { refreshAccount } from '#/core/session/resync'
import { isSessionEnded } from '#/core/session/sessionChange'
import { perUserMemory } from '#/core/storage/persistedStore'
import { isSameFile } from '#/lib/fileAddress'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { screenPhoto } from '#/safety/screening/screenMedia'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { isUnsent, newSlot, type PhotoSlot, removeSlot, slotsOf } from './photoSlots'
import { PRIVACY } from './privacyStore'
import { type Profile, useProfileStore, withSlots } from './profileStore'
import { applyUserBalances } from './quickStartStore'
import { ensureSettingSent } from './settingsSync'

/*
 * The profile store has a slot for each photo, whose state says what the server still has to receive or delete. `syncProfilePhotos` sends
 * that, one step after the other: deletions, so that there is room; uploads, in the order of the photos; an order that the user has chosen;
 * and the main photo.
 */

interface ServerPhoto {
  id: number
  url: string
  isAvatar: boolean
}

const server = perUserMemory(() => ({
  /** The server's photos, in its order. */
  photos: [] as ServerPhoto[],
  /** Whether they were read. Before that, the list has only what this phone has uploaded since the start. */
  areRead: false,
}))
const findOnServer = (url: string | undefined) => server().photos.find((photo) => photo.url === url)
/**
 * Only this counts as a change, and not a request on its way: an upload takes minutes, and meanwhile the account's photos follow those of the
 * user's other phones.
 */
function recordServerPhotos(photos: ServerPhoto[]): void {
  Object.assign(server(), { photos })
  noteChange('photos')
}

function readPhoto(value: unknown): ServerPhoto | null {
  const { id, url, is_avatar } = fieldsOf(value)
  const number = numberOf(id)
  return number !== null && textOf(url) ? { id: number, url: url as string, isAvatar: is_avatar === true } : null
}
const readPhotos = (list: unknown): ServerPhoto[] => optionalList(list, 'object').flatMap((item) => readPhoto(item) ?? [])

const allSlots = () => useProfileStore.getState().slots
const setSlots = (slots: PhotoSlot[]) => void useProfileStore.setState(withSlots(slots))
/** Changes all slots at once, because the app may be closed at any moment. */
const mapSlots = (change: (slot: PhotoSlot) => PhotoSlot | PhotoSlot[]) => setSlots(allSlots().flatMap(change))
const isSame = (a: PhotoSlot, b: PhotoSlot) => a.key === b.key && isSameFile(a.picture, b.picture)
/** The user may have changed the slot since. */
const findSlot = (slot: PhotoSlot) => allSlots().find((current) => isSame(current, slot))
/** Replaces a slot with these, or removes it. */
const changeSlot = (slot: PhotoSlot, ...next: PhotoSlot[]) => mapSlots((current) => (isSame(current, slot) ? next : current))

const isRemoved = ({ state }: PhotoSlot) => state === 'removing'
const isPending = (slot: PhotoSlot) => slot.state === 'uploading' || isRemoved(slot)
/** Number of changes that the server still has to receive. */
export const countPendingPhotos = ({ slots, arranged }: Profile = useProfileStore.getState()): number =>
  slots.filter(isPending).length + Number(arranged)

/** Whether the server has the main photo as it is shown here. */
export function isMainPhotoSent(): boolean {
  const [main] = useProfileStore.getState().photos
  return findOnServer(main)?.isAvatar === true
}

/** Takes over the server's list of photos, except for what the user has changed. */
export function applyServerPhotos(list: unknown, requestedAt: number): void {
  const { photos, areRead } = server()
  // A response that may lack this phone's last change is requested again, because the next one could come much later.
  if (areRead && mayLack(['photos'], requestedAt)) void refreshAccount()
  else {
    const listed = readPhotos(list)
    // From here on, the addresses can be compared as they are.
    mapSlots((slot) => {
      const renewed = listed.find(({ url }) => url !== slot.picture && isSameFile(url, slot.picture))
      return renewed ? { ...slot, picture: renewed.url } : slot
    })
    const uploaded = areRead ? [] : photos.filter(({ id }) => !listed.some((photo) => photo.id === id))
    Object.assign(server(), { photos: [...listed, ...uploaded], areRead: true })
    const slots = allSlots().filter(({ picture, key }) => key || isUnsent(picture) || findOnServer(picture))
    // After an upload without a response, a photo that isn't known here may be the same one.
    const isUploadOpen = slots.some(({ sentAt }) => sentAt !== undefined)
    const unknown = server().photos.filter(({ url }) => !isUploadOpen && !slots.some(({ picture }) => picture === url))
    setSlots([...slots, ...slotsOf(unknown.map(({ url }) => url))])
    if (!useProfileStore.getState().arranged) showServerOrder()
  }
  void syncProfilePhotos()
}

function showServerOrder(): void {
  const urls = server().photos.map(({ url }) => url)
  // The server adds new photos at the end.
  const placeOf = ({ picture }: PhotoSlot) => (urls.includes(picture) ? urls.indexOf(picture) : urls.length)
  setSlots([...allSlots()].sort((a, b) => placeOf(a) - placeOf(b)))
}

/** Results for photos that wait for their upload, because checking again takes seconds on a slow phone. Failed checks are repeated. */
const verdicts = new Map<string, ScreeningVerdict['level']>()
const MAX_VERDICTS = 6

export async function checkPhoto(picture: string): Promise<ScreeningVerdict['level']> {
  const level = verdicts.get(picture) ?? (await screenPhoto(picture)).level
  if (verdicts.size > MAX_VERDICTS) verdicts.clear()
  if (level !== 'unknown') verdicts.set(picture, level)
  return level
}

let openEditors = 0

/** While the user edits their photos, a refusal shows at once, because the photo changes before their eyes. Returns a function that ends this. */
export function startPhotoEditing(): () => void {
  openEditors++
  return () => {
    openEditors--
  }
}

function showRefusal(title: TextKey): void {
  const show = () => showAlertText({ id: 'photo', tone: 'warning', title })
  if (openEditors) show()
  else whenFree('result', show)
}

/** A deletion or an order was refused. */
function showUnchanged(error: ApiError): void {
  // The restriction's sheet explains it.
  if (failureOf(error) !== 'restricted') showRefusal('me.photos.unchanged')
}

/** The status if the server has no room for another photo. */
const FULL = 409

function refusalText(error: ApiError): TextKey | null {
  // The restriction's sheet explains it.
  if (failureOf(error) === 'restricted') return null
  return error.status === FULL ? 'me.photo.full' : 'me.photo.refused'
}

/** Removes a photo that can't be published. The one that it was to replace returns. */
function rejectPhoto(slot: PhotoSlot, why: TextKey | null): void {
  if (!findSlot(slot)) return
  mapSlots((other) => {
    if (isSame(other, slot)) return []
    return other.state === 'replaced' ? slotsOf([other.picture]) : other
  })
  if (why) showRefusal(why)
}

/** The server may still store a photo for this time after the connection has broken. */
const LATE_MS = MINUTE

/**
 * Whether the server may have a photo that was removed during its upload. Then the upload is repeated, because the response names the photo
 * that has to be deleted. A photo that never arrived must not be published for that.
 */
async function mayHaveArrived({ sentAt = 0 }: PhotoSlot): Promise<boolean> {
  const { photos } = fieldsOf(fieldsOf(await apiRequest('/me', { reads: [] })).user)
  if (readPhotos(photos).some(({ url }) => !allSlots().some(({ picture }) => isSameFile(picture, url)))) return true
  if (elapsedSince(sentAt) < LATE_MS) throw new Error('the server may still be at work on it')
  return false
}

/** Null: it no longer exists, such as the photo of a guest whose account was deleted. */
async function readPicture(picture: string): Promise<Blob | null> {
  if (isUnsent(picture)) return imageBlob(picture)
  const response = await fetch(picture, { signal: AbortSignal.timeout(MINUTE) })
  if (response.ok) return response.blob()
  const error = new ApiError(response.status, null)
  if (isRefusal(error)) return null
  throw error
}

/** Throws if it has to be repeated. */
async function uploadPhoto(waiting: PhotoSlot): Promise<void> {
  const slot = findSlot(waiting)
  if (!slot) return
  if (isRemoved(slot) && !(await mayHaveArrived(slot))) return changeSlot(slot)
  const file = await readPicture(slot.picture)
  if (!file) return rejectPhoto(slot, 'me.photo.refused')
  const level = await checkPhoto(slot.picture)
  if (level === 'explicit') return rejectPhoto(slot, 'moderate.block.photo')
  if (level === 'unknown') {
    if (isScreeningImpossible()) return
    throw new Error('the check gave no result')
  }
  await ensureSettingSent(PRIVACY.paused)
  // The photo was removed meanwhile, or belongs to another user by now.
  if (findSlot(slot) !== slot) return
  changeSlot(slot, { ...slot, sentAt: serverNow() })
  const form = new FormData()
  form.append('file', file, 'photo.jpg')
  if (level === 'clean') form.append('nsfw', 'ok')
  const stop = new AbortController()
  const stopWatching = useProfileStore.subscribe(() => {
    // A photo that was removed before the upload is sent only to learn its id, so that doesn't end.
    if (findSlot(slot)?.state !== slot.state) stop.abort()
  })
  try {
    const call = { method: 'POST', changes: [], body: form, idempotencyKey: slot.key, signal: stop.signal } as const
    const reply = fieldsOf(await apiRequest('/me/photos', call))
    const photo = readPhoto(reply.photo)
    if (!photo) throw new InvalidResponseError('api: no photo in the reply')
    applyUserBalances(reply)
    finishUpload(slot, photo)
  } catch (error) {
    if (!isRefusal(error)) throw error
    await handleRefusal(slot, error)
  } finally {
    stopWatching()
  }
}

function finishUpload(slot: PhotoSlot, photo: ServerPhoto): void {
  verdicts.delete(slot.picture)
  recordServerPhotos([...server().photos.filter(({ id }) => id !== photo.id), photo])
  // The server lists photos as they arrive. So the order has to be sent if an earlier one is missing there, or if a later one may have arrived.
  const place = allSlots().findIndex((other) => isSame(other, slot))
  const isOvertaken = allSlots().some(({ state, sentAt }, index) =>
    index < place ? state === 'uploading' : index > place && sentAt !== undefined,
  )
  if (isOvertaken) useProfileStore.setState({ arranged: true })
  const state = findSlot(slot)?.state === 'removing' ? 'removing' : 'sent'
  // No screen lets the user replace two photos at once, so a replaced one belongs to this upload.
  mapSlots((other) => {
    if (isSame(other, slot)) return { picture: photo.url, state }
    return other.state === 'replaced' && state === 'sent' ? removeSlot(other) : other
  })
}

/**
 * The photo as a new one, which exists only on this phone. None if its host doesn't let the app read files. Throws if only the connection has
 * failed, because the photo must not be deleted without a copy then.
 */
async function copySlot(slot: PhotoSlot): Promise<PhotoSlot[]> {
  const file = await readPicture(slot.picture).catch(async (error: unknown) => {
    if (!(error instanceof TypeError)) throw error
    // Browsers report both in the same way, but this request needs no permission.
    await fetch(slot.picture, { method: 'HEAD', mode: 'no-cors', cache: 'no-store', signal: AbortSignal.timeout(MINUTE) })
    return null
  })
  return file ? [{ ...slot, picture: await imageAddress(file) }] : []
}

/** If only room is missing, the photo waits. Otherwise it can't be published. */
async function handleRefusal(slot: PhotoSlot, error: ApiError): Promise<void> {
  const isFull = error.status === FULL
  const replaced = isFull && allSlots().find(({ state, picture }) => state === 'replaced' && findOnServer(picture))
  const copy = replaced ? await copySlot(replaced) : []
  if (findSlot(slot)?.state !== 'uploading') return changeSlot(slot)
  // The old photo makes way for the new one. A copy stays here, in case the new one is refused.
  if (replaced) changeSlot(replaced, { ...replaced, state: 'removing' }, ...copy)
  if (!isFull || !allSlots().some(isRemoved)) return rejectPhoto(slot, refusalText(error))
  // The server may repeat its refusal for the same key.
  const next = newSlot(slot.picture)
  changeSlot(slot, next)
  await deleteRemoved.runAgain()
  if (allSlots().some(isRemoved)) throw new Error('there is no room until the removed photos are deleted')
  // Now, so that others don't miss the old photo for longer than necessary.
  await uploadPhoto(next)
}

const deleteRemoved = dedupe(async () => {
  for (const slot of allSlots()) {
    const photo = isRemoved(slot) && findOnServer(slot.picture)
    if (photo) await deletePhoto(slot, photo)
  }
})

async function deletePhoto(slot: PhotoSlot, photo: ServerPhoto): Promise<void> {
  try {
    await apiRequest(`/me/photos/${photo.id}`, { method: 'DELETE', changes: [] })
  } catch (error) {
    if (!isRefusal(error)) throw error
    if (error.status !== 404) {
      // Others still see it, so the user does, too.
      changeSlot(slot, { ...slot, state: 'sent' })
      return showUnchanged(error)
    }
  }
  changeSlot(slot)
  recordServerPhotos(server().photos.filter(({ id }) => id !== photo.id))
  if (photo.isAvatar) refreshVerification()
}

/** Sends the order if the user has changed it, and the main photo. */
async function sendOrder(): Promise<void> {
  const { photos, slots, arranged } = useProfileStore.getState()
  const ordered = photos.flatMap((url) => findOnServer(url) ?? [])
  // Until the server has all photos and they are known here, the order must not count as sent.
  if (slots.some(isPending) || ordered.length < photos.length) return
  if (arranged) {
    try {
      if (ordered.length > 1)
        await apiRequest('/me/photos/order', { method: 'PUT', changes: [], json: { ids: ordered.map(({ id }) => id) } })
    } catch (error) {
      if (!isRefusal(error)) throw error
      useProfileStore.setState({ arranged: false })
      showServerOrder()
      return showUnchanged(error)
    }
    recordServerPhotos(ordered)
    // The user has already changed them again. That is sent next.
    if (String(useProfileStore.getState().photos) !== String(photos)) return
    useProfileStore.setState({ arranged: false })
  }
  const [main] = ordered
  if (!main || main.isAvatar) return
  await apiRequest(`/me/photos/${main.id}/avatar`, { method: 'POST', changes: [] })
  recordServerPhotos(server().photos.map((photo) => ({ ...photo, isAvatar: photo.id === main.id })))
  // Without a new order, the main photo is still the same, and the server just doesn't say which one it is.
  if (arranged) refreshVerification()
}

/** The selfies of a verified user were compared with the previous main photo, so the server may take the red tick back. */
function refreshVerification(): void {
  if (useProfileStore.getState().verify.state === 'verified') void refreshAccount()
}

const sendPhotos = dedupe(async () => {
  const uploads = allSlots().filter(({ key }) => key)
  let failure: unknown
  const noteFailure = (error: unknown) => {
    failure = error
  }
  // Those that were removed during their upload come first, because they take up room.
  for (const slots of [uploads.filter(isRemoved), uploads.filter((slot) => !isRemoved(slot))]) {
    for (const slot of slots) await uploadPhoto(slot).catch(noteFailure)
    await deleteRemoved.runAgain().catch(noteFailure)
  }
  if (failure) throw failure
  await sendOrder()
})

/** Returns false if something got no response. */
async function sendChanges(): Promise<boolean> {
  try {
    // A photo that the user has removed doesn't stay public while another one is being uploaded. If this fails, it is repeated below.
    await deleteRemoved.runAgain().catch(() => {})
    await sendPhotos.runAgain()
    return true
  } catch (error) {
    rethrowBug(error)
    return isRefusal(error) || isSessionEnded(error)
  }
}
const sendLater = dedupe(() => retryLater(sendChanges))

/** Updates the server's photos to match the user's. Never fails. What got no response is sent again later. */
export async function syncProfilePhotos(): Promise<void> {
  if (!(await sendChanges())) void sendLater()
}
