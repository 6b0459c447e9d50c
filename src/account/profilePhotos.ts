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
import { persisted, perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { array, fields, number, object, string } from '#/lib/schema'
import { MINUTE } from '#/lib/time'
import { isUnsentPhoto, pictureKey, slotsFor, useProfileStore } from '#/people/profileStore'
import { useWalletStore } from '#/rewards/walletStore'
import { screenPhoto } from '#/safety/screening/screenMedia'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import { showAlertText } from '#/ui/kit/showAlertText'
import { PRIVACY } from './privacyStore'
import { applyUserBalances, type ServerBalances } from './quickStartStore'
import { ensureSettingSent } from './settingsSync'

/*
 * The profile store has the photos as the user wants them. `syncProfilePhotos` compares them with the server's, and sends the differences:
 * deletions, new photos, their order, and the main photo.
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

/** Uploads without a response. They survive a restart, because the server may have the photo. */
const useUploads = create(
  persisted(() => ({ open: [] as { picture: string; key: string; sentAt: number }[] }), {
    name: 'kv.photo.keys',
    scope: 'account',
    version: 1,
    // Older versions stored the keys by `pictureKey`, and photos that were removed during their upload.
    migrate: ({ keys, unwanted }) => {
      const removed = optionalList(unwanted, 'object').map((one) => String(fieldsOf(one).picture))
      const keyOf = (picture: string) => textOf(fieldsOf(keys)[pictureKey(picture)])
      const pictures = [...useProfileStore.getState().photos, ...removed].filter(keyOf)
      return { open: pictures.map((picture) => ({ picture, key: keyOf(picture)!, sentAt: 0 })) }
    },
    read: fields({ open: array(object({ picture: string, key: string, sentAt: number })) }),
  }),
)
const findUpload = (picture: string) => useUploads.getState().open.find((upload) => upload.picture === picture)
const otherUploads = (picture: string) => useUploads.getState().open.filter((upload) => upload.picture !== picture)
/** Returns the idempotency key, which is the same for each attempt. */
function beginUpload(picture: string): string {
  const key = findUpload(picture)?.key ?? newId()
  useUploads.setState({ open: [...otherUploads(picture), { picture, key, sentAt: serverNow() }] })
  return key
}
function endUpload(picture: string): void {
  if (findUpload(picture)) useUploads.setState({ open: otherUploads(picture) })
}

const isWanted = (picture: string) => useProfileStore.getState().photos.includes(picture)
/** Photos that the user has removed during their upload. The server may have them. */
const removedUploads = () => useUploads.getState().open.flatMap(({ picture }) => (isWanted(picture) ? [] : picture))

/** Number of photos that the server still has to receive or delete. */
export function countPendingPhotos(): number {
  const { photos, synced } = useProfileStore.getState()
  return photos.filter(isUnsentPhoto).length + synced.removed.length + removedUploads().length
}

export function usePendingPhotoCount(): number {
  useUploads()
  return useProfileStore(countPendingPhotos)
}

/** Whether the server has the main photo as it is shown here. */
export function isMainPhotoSent(): boolean {
  const [main] = useProfileStore.getState().photos
  return findOnServer(main)?.isAvatar === true
}

function showPhotos(photos: string[]): void {
  if (String(photos) !== String(useProfileStore.getState().photos)) useProfileStore.setState({ photos })
}

/** Whether a photo still has to be uploaded or deleted, which comes before the order. */
function arePhotosWaiting(): boolean {
  const { photos, synced } = useProfileStore.getState()
  return synced.removed.length > 0 || photos.some(isUnsentPhoto)
}

/** The order that the user has chosen. */
const photoOrder = syncedValues<{ ids: number[] }>('photos', {
  stores: [useProfileStore, useOnServer],
  read: () => {
    const { photos, synced } = useProfileStore.getState()
    if (!synced.arranged) return {}
    if (arePhotosWaiting()) return { ids: undefined }
    const ids = photos.flatMap((url) => findOnServer(url)?.id ?? [])
    return ids.length > 1 ? { ids } : {}
  },
  show: ({ ids = [] }) => {
    const { photos } = useProfileStore.getState()
    // The server adds new photos at the end.
    const all = [...ids.flatMap((id) => onServer().find((photo) => photo.id === id) ?? []), ...onServer()].map(({ url }) => url)
    showPhotos([...new Set([...all.filter((url) => photos.includes(url)), ...photos])])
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
  const { synced } = useProfileStore.getState()
  const removed = synced.removed.filter(findOnServer)
  if (removed.length < synced.removed.length) useProfileStore.setState({ synced: { ...synced, removed } })
  showPhotos(useProfileStore.getState().photos.filter((photo) => isUnsentPhoto(photo) || findOnServer(photo)))
  showOthers()
  photoOrder.applyServerValues({ ids: onServer().map(({ id }) => id) })
  void syncProfilePhotos()
}

/** Shows photos that another phone has added. */
function showOthers(): void {
  // During an upload, a new photo may come from this phone. Showing it could duplicate or restore a photo.
  if (useUploads.getState().open.length) return
  const { photos, synced } = useProfileStore.getState()
  const known = [...photos, ...synced.removed]
  showPhotos([...photos, ...onServer().flatMap(({ url }) => (known.includes(url) ? [] : url))])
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
function rejectPhoto(picture: string, why: TextKey | null): void {
  endUpload(picture)
  if (!isWanted(picture)) return
  const { photos, synced } = useProfileStore.getState()
  const old = findReplaced(picture)?.url
  const removed = synced.removed.filter((url) => url !== old)
  useProfileStore.setState({ photos: photos.flatMap((photo) => (photo === picture ? (old ?? []) : photo)), synced: { ...synced, removed } })
  if (why) showAlertText({ id: 'photo', tone: 'warning', title: why })
}

/** The status if the server has no room for another photo. */
const FULL = 409
const isFull = (error: unknown) => error instanceof ApiError && error.status === FULL

/** The photo that a new one replaces. It stays on the server until the new one has arrived. */
function findReplaced(picture: string): ServerPhoto | undefined {
  const { removed, replaced } = useProfileStore.getState().synced
  return onServer().find(({ url }) => removed.includes(url) && replaced[url] === pictureKey(picture))
}

/** Throws if there was no response. */
async function uploadPhoto(picture: string): Promise<void> {
  if (!isWanted(picture) && !(await mayHaveArrived(picture))) return endUpload(picture)
  try {
    await send(picture).catch(async (error) => {
      const replaced = findReplaced(picture)
      // After the end of Gold, there may be too many photos even without the replaced one.
      if (!isFull(error) || !replaced || onServer().length > slotsFor(useWalletStore.getState().gold)) throw error
      await deletePhoto(replaced)
      await send(picture)
    })
  } catch (error) {
    // There will be room once the removed photos are deleted.
    if (!isRefusal(error) || (isFull(error) && (removedUploads().length || findRemoved().length))) throw error
    rejectPhoto(picture, refusalText(error))
  }
}

/** The server may still store a photo for this time after the connection has broken. */
const LATE_MS = MINUTE

/**
 * Whether the server may have a photo that was removed during its upload. Then the upload is repeated, because the response names the photo
 * that has to be deleted. A photo that never arrived must not be published for that.
 */
async function mayHaveArrived(picture: string): Promise<boolean> {
  const { photos } = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  const profile = useProfileStore.getState()
  if (readPhotos(photos).some(({ url }) => !profile.photos.includes(url) && !profile.synced.removed.includes(url))) return true
  if (elapsedSince(findUpload(picture)?.sentAt ?? 0) < LATE_MS) throw new Error('the server may still be at work on it')
  return false
}

async function send(picture: string): Promise<void> {
  const level = await checkPhoto(picture)
  if (level === 'explicit') return rejectPhoto(picture, 'moderate.block.photo')
  if (level === 'unknown') {
    if (isScreeningImpossible()) return
    throw new Error('the check gave no result')
  }
  // The photo was removed during the check, or belongs to another user by now.
  if (!isWanted(picture) && !findUpload(picture)) return
  await ensureSettingSent(PRIVACY.paused)
  const form = new FormData()
  form.append('file', picture.startsWith('data:') ? imageBlob(picture) : await (await fetch(picture)).blob(), 'photo.jpg')
  if (level === 'clean') form.append('nsfw', 'ok')
  const reply = fieldsOf(
    await apiRequest('/me/photos', { method: 'POST', body: form, idempotencyKey: beginUpload(picture) }).catch((error) => {
      // The server may repeat a refusal for the same key, even after a slot became free.
      if (isRefusal(error)) endUpload(picture)
      throw error
    }),
  )
  const photo = readPhoto(reply.photo)
  if (!photo) throw new InvalidResponseError('api: no photo in the reply')
  verdicts.delete(picture)
  applyUserBalances(reply.user as ServerBalances | undefined)
  recordServerChange(photo.url, photo)
  const { photos, synced, setPhotoAt } = useProfileStore.getState()
  if (isWanted(picture)) setPhotoAt(photos.indexOf(picture), photo.url, true)
  else if (!isWanted(photo.url)) useProfileStore.setState({ synced: { ...synced, removed: [...synced.removed, photo.url] } })
  // Only now, because an app that ends earlier must repeat the request with the same key.
  endUpload(picture)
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
  useProfileStore.setState(({ synced }) => ({ synced: { ...synced, removed: synced.removed.filter((other) => other !== url) } }))
  if (refusal) {
    // Others still see it, so the user does, too.
    showOthers()
    photoOrder.applyServerValues({ ids: [], ...photoOrder.known() })
    return showUnchanged(refusal)
  }
  recordServerChange(url, null)
  if (isAvatar) refreshVerification()
}

/** The photos that still have to be deleted. One that is being replaced stays until the new one has arrived. */
function findRemoved(): ServerPhoto[] {
  const { photos, synced } = useProfileStore.getState()
  const waiting = photos.filter(isUnsentPhoto).map(pictureKey)
  return onServer().filter(({ url }) => synced.removed.includes(url) && !waiting.includes(synced.replaced[url] ?? ''))
}
const deleteRemoved = dedupe(async () => {
  for (const photo of findRemoved()) await deletePhoto(photo)
})

const sendPhotos = dedupe(async () => {
  let lost: unknown
  for (const picture of new Set([...removedUploads(), ...useProfileStore.getState().photos.filter(isUnsentPhoto)]))
    await uploadPhoto(picture).catch((error) => {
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
  if (arePhotosWaiting() || photoOrder.pending().ids) return
  const { photos, synced } = useProfileStore.getState()
  if (synced.arranged) useProfileStore.setState({ synced: { ...synced, arranged: false } })
  const first = findOnServer(photos[0])
  if (!first || first.isAvatar) return
  await apiRequest(`/me/photos/${first.id}/avatar`, { method: 'POST' })
  useOnServer.setState({ photos: onServer().map((photo) => ({ ...photo, isAvatar: photo.id === first.id })) })
  // Without a new order, the main photo is still the same, and the server just doesn't say which one it is.
  if (synced.arranged) refreshVerification()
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
    await sendPhotos.runAgain()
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
