import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import type { TextKey } from '#/core/i18n/translate'
import { imageBlob } from '#/core/media/imageBlob'
import { apiRequest } from '#/core/net/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/apiErrors'
import { dedupe } from '#/core/net/dedupe'
import { failureOf } from '#/core/net/failure'
import { oldestOpenRead } from '#/core/net/openReads'
import { retryWithBackoff } from '#/core/net/retry'
import { syncedValues } from '#/core/net/syncedValues'
import { refreshMe } from '#/core/session/resync'
import { isSessionEnded } from '#/core/session/sessionChange'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { isRemoved, newSlot, type PhotoSlot, slotsOf } from '#/people/photoSlots'
import { slotsFor, useProfileStore, withSlots } from '#/people/profileStore'
import { useWalletStore } from '#/rewards/walletStore'
import { screenPhoto } from '#/safety/screening/screenMedia'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import { showAlertText } from '#/ui/kit/showAlertText'
import { PRIVACY } from './privacyStore'
import { applyUserBalances, type ServerBalances } from './quickStartStore'
import { ensureSettingSent } from './settingsSync'

/*
 * The profile store has a slot for each photo, whose state says what the server still has to receive or delete. `syncProfilePhotos` does it,
 * and then sends the order and the main photo.
 */

interface ServerPhoto {
  id: number
  url: string
  isAvatar: boolean
}

const useOnServer = create<{ photos: ServerPhoto[] }>(() => ({ photos: [] }))
resetPerUser(useOnServer)
const onServer = () => useOnServer.getState().photos
const findOnServer = (url: string | undefined) => onServer().find((photo) => photo.url === url)

/** Photos that this phone has uploaded or deleted, by their address. Null: deleted. */
const changes = perUserMemory(() => new Map<string, { at: number; photo: ServerPhoto | null }>())
function recordServerChange(url: string, photo: ServerPhoto | null): void {
  changes().set(url, { at: performance.now(), photo })
  useOnServer.setState({ photos: [...onServer().filter((one) => one.url !== url), ...(photo ? [photo] : [])] })
}

function readPhoto(value: unknown): ServerPhoto | null {
  const { id, url, is_avatar } = fieldsOf(value)
  const number = numberOf(id)
  return number !== null && textOf(url) ? { id: number, url: url as string, isAvatar: is_avatar === true } : null
}
const readPhotos = (list: unknown): ServerPhoto[] => optionalList(list, 'object').flatMap((item) => readPhoto(item) ?? [])

const allSlots = () => useProfileStore.getState().slots
const findSlot = (key: string) => allSlots().find((slot) => slot.key === key)
const setSlots = (slots: PhotoSlot[]) => void useProfileStore.setState(withSlots(slots))
const changeSlot = (key: string, ...by: PhotoSlot[]): void => setSlots(allSlots().flatMap((slot) => (slot.key === key ? by : slot)))

/** Number of photos that the server still has to receive or delete. */
export const countPendingPhotos = ({ slots } = useProfileStore.getState()): number => slots.filter(({ state }) => state !== 'sent').length

/** Whether the server has the main photo as it is shown here. */
export function isMainPhotoSent(): boolean {
  const [main] = useProfileStore.getState().photos
  return findOnServer(main)?.isAvatar === true
}

/** The order that the user has chosen. */
const photoOrder = syncedValues<{ ids: number[] }>('photos', {
  stores: [useProfileStore, useOnServer],
  read: () => {
    const { photos, arranged } = useProfileStore.getState()
    if (!arranged) return {}
    // Uploads and deletions come first.
    if (countPendingPhotos()) return { ids: undefined }
    const ids = photos.flatMap((url) => findOnServer(url)?.id ?? [])
    return ids.length > 1 ? { ids } : {}
  },
  show: ({ ids = [] }) => {
    // The server adds new photos at the end.
    const order = [...new Set([...ids, ...onServer().map(({ id }) => id)])]
    const placeOf = ({ picture }: PhotoSlot) => order.indexOf(findOnServer(picture)?.id ?? -1) + 1 || order.length + 1
    setSlots([...allSlots()].sort((a, b) => placeOf(a) - placeOf(b)))
  },
  call: (json) => ({ method: 'PUT', path: '/me/photos/order', json }),
  refetch: refreshMe,
  // Then the main photo is sent.
  onSuccess: () => void syncProfilePhotos(),
  onRefused: (_, error) => {
    showUnchanged(error)
    return false
  },
})

/** Takes over the server's list of photos, except for what the user has changed. */
export function applyServerPhotos(list: unknown): void {
  const recent = [...changes()].filter(([, { at }]) => at > oldestOpenRead())
  const listed = readPhotos(list).filter(({ url }) => !recent.some(([changed]) => changed === url))
  useOnServer.setState({ photos: [...listed, ...recent.flatMap(([, { photo }]) => photo ?? [])] })
  dropPhotos((url) => !findOnServer(url))
  showOthers()
  photoOrder.applyServerValues({ ids: onServer().map(({ id }) => id) })
  void syncProfilePhotos()
}

/** For photos that the server no longer has. */
function dropPhotos(isGone: (url: string) => boolean): void {
  setSlots(
    allSlots().flatMap((slot) => {
      const { picture, old, key } = slot
      if (!key) return isGone(picture) ? [] : slot
      return old && isGone(old) ? { ...slot, state: 'uploading', old: undefined } : slot
    }),
  )
}

/** Shows photos that another phone has added. */
function showOthers(): void {
  const slots = allSlots()
  // After an upload without a response, a new photo may come from this phone. Showing it could duplicate or restore a photo.
  if (slots.some(({ sentAt }) => sentAt !== undefined)) return
  const known = slots.flatMap(({ picture, old }) => [picture, old])
  const others = onServer().flatMap(({ url }) => (known.includes(url) ? [] : url))
  if (others.length) setSlots([...slots, ...slotsOf(others)])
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

/** A deletion or an order was refused. */
function showUnchanged(error: ApiError): void {
  // The restriction's sheet explains it.
  if (failureOf(error) !== 'restricted') showAlertText({ id: 'photo', tone: 'warning', title: 'me.photos.unchanged' })
}

function refusalText(error: ApiError): TextKey | null {
  // The restriction's sheet explains it.
  if (failureOf(error) === 'restricted') return null
  return error.status === FULL ? 'me.photo.full' : 'me.photo.refused'
}

/** Removes a photo that can't be published, and shows the one that it was to replace, which others still see. */
function rejectPhoto(key: string, why: TextKey | null): void {
  const slot = findSlot(key)
  if (!slot) return
  changeSlot(key, ...slotsOf(slot.old ? [slot.old] : []))
  if (why) showAlertText({ id: 'photo', tone: 'warning', title: why })
}

/** The status if the server has no room for another photo. */
const FULL = 409
const isFull = (error: unknown) => error instanceof ApiError && error.status === FULL

/** Throws if it has to be repeated. */
async function uploadPhoto(key: string): Promise<void> {
  const slot = findSlot(key)
  if (!slot) return
  if (slot.state === 'removing' && !(await mayHaveArrived(slot))) return changeSlot(key)
  try {
    await sendPhoto(key, slot)
  } catch (error) {
    if (!isRefusal(error)) throw error
    const { picture, old, state } = findSlot(key) ?? {}
    if (!picture || state === 'removing') return changeSlot(key)
    // The server may repeat a refusal for the same key, even after a slot became free.
    const next = newSlot(picture, old)
    changeSlot(key, next)
    const replaced = findOnServer(old)
    // After the end of Gold, there may be too many photos even without the replaced one.
    if (isFull(error) && replaced && onServer().length <= slotsFor(useWalletStore.getState().gold)) {
      await deletePhoto(replaced)
      return uploadPhoto(next.key)
    }
    if (isFull(error) && allSlots().some(isRemoved)) throw new Error('there is no room until the removed photos are deleted')
    rejectPhoto(next.key, refusalText(error))
  }
}

/** The server may still store a photo for this time after the connection has broken. */
const LATE_MS = MINUTE

/**
 * Whether the server may have a photo that was removed during its upload. Then the upload is repeated, because the response names the photo
 * that has to be deleted. A photo that never arrived must not be published for that.
 */
async function mayHaveArrived({ sentAt = 0 }: PhotoSlot): Promise<boolean> {
  const { photos } = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  const known = allSlots().flatMap(({ picture, old }) => [picture, old])
  if (readPhotos(photos).some(({ url }) => !known.includes(url))) return true
  if (elapsedSince(sentAt) < LATE_MS) throw new Error('the server may still be at work on it')
  return false
}

async function sendPhoto(key: string, slot: PhotoSlot): Promise<void> {
  const { picture } = slot
  const level = await checkPhoto(picture)
  if (level === 'explicit') return rejectPhoto(key, 'moderate.block.photo')
  if (level === 'unknown') {
    if (isScreeningImpossible()) return
    throw new Error('the check gave no result')
  }
  await ensureSettingSent(PRIVACY.paused)
  const form = new FormData()
  form.append('file', picture.startsWith('data:') ? imageBlob(picture) : await (await fetch(picture)).blob(), 'photo.jpg')
  if (level === 'clean') form.append('nsfw', 'ok')
  const current = findSlot(key)
  // The photo was removed meanwhile, or belongs to another user by now.
  if (!current) return
  changeSlot(key, { ...current, sentAt: serverNow() })
  const reply = fieldsOf(await apiRequest('/me/photos', { method: 'POST', body: form, idempotencyKey: key }))
  const photo = readPhoto(reply.photo)
  if (!photo) throw new InvalidResponseError('api: no photo in the reply')
  verdicts.delete(picture)
  applyUserBalances(reply.user as ServerBalances | undefined)
  recordServerChange(photo.url, photo)
  const { state, old } = findSlot(key) ?? slot
  const replaced: PhotoSlot[] = old ? [{ picture: old, state: 'removing' }] : []
  changeSlot(key, { picture: photo.url, state: state === 'removing' ? state : 'sent' }, ...replaced)
  await deleteRemoved.runAgain()
}

async function deletePhoto({ id, url, isAvatar }: ServerPhoto): Promise<void> {
  let refusal: ApiError | null = null
  try {
    await apiRequest(`/me/photos/${id}`, { method: 'DELETE' })
  } catch (error) {
    if (!isRefusal(error)) throw error
    if (error.status !== 404) refusal = error
  }
  dropPhotos((one) => one === url)
  if (refusal) {
    // Others still see it, so the user does, too.
    showOthers()
    photoOrder.applyServerValues({ ids: [], ...photoOrder.known() })
    return showUnchanged(refusal)
  }
  recordServerChange(url, null)
  if (isAvatar) refreshVerification()
}

const deleteRemoved = dedupe(async () => {
  for (const photo of allSlots()
    .filter(isRemoved)
    .flatMap(({ picture }) => findOnServer(picture) ?? []))
    await deletePhoto(photo)
})

const uploadProfilePhotos = dedupe(async () => {
  let lost: unknown
  for (const key of allSlots().flatMap((slot) => slot.key ?? []))
    await uploadPhoto(key).catch((error) => {
      lost = error
    })
  await deleteRemoved.runAgain()
  if (lost) throw lost
  await sendOrder()
})

async function sendOrder(): Promise<void> {
  // Until the server's photos are known, the order must not count as sent.
  if (!onServer().length) return
  await photoOrder.send()
  if (countPendingPhotos() || photoOrder.pending().ids) return
  const { photos, arranged } = useProfileStore.getState()
  if (arranged) useProfileStore.setState({ arranged: false })
  const first = findOnServer(photos[0])
  if (!first || first.isAvatar) return
  await apiRequest(`/me/photos/${first.id}/avatar`, { method: 'POST' })
  useOnServer.setState({ photos: onServer().map((photo) => ({ ...photo, isAvatar: photo.id === first.id })) })
  // Without a new order, the main photo is still the same, and the server just doesn't say which one it is.
  if (arranged) refreshVerification()
}

/** The selfies of a verified user were compared with the previous main photo, so the server may take the red tick back. */
function refreshVerification(): void {
  if (useProfileStore.getState().verify.state === 'verified') void refreshMe()
}

/** Returns false if something got no response. */
async function sendChanges(): Promise<boolean> {
  try {
    // A photo that the user has removed doesn't stay public while another one is being uploaded. If this fails, it is repeated at the end.
    await deleteRemoved.runAgain().catch(() => {})
    await uploadProfilePhotos.runAgain()
    return true
  } catch (error) {
    return isRefusal(error) || isSessionEnded(error)
  } finally {
    showOthers()
  }
}
const sendLater = dedupe(() => retryWithBackoff(sendChanges))

/** Updates the server's photos to match the user's. Never fails. What got no response is sent again later. */
export async function syncProfilePhotos(): Promise<void> {
  if (!(await sendChanges())) void sendLater()
}
