import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { imageBlob } from '#/core/media/imageBlob'
import { ApiError, acceptAnyResponse, apiRequest, InvalidResponseError, isRefusal, newOperation } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { failureOf } from '#/core/net/failure'
import { retryWithBackoff } from '#/core/net/retry'
import { syncedValues } from '#/core/net/syncedValues'
import { refreshMe } from '#/core/session/resync'
import { isSessionEnded } from '#/core/session/sessionChange'
import { persisted, perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { array, fields, number, object, record, string } from '#/lib/schema'
import { MINUTE } from '#/lib/time'
import { isUnsentPhoto, pictureKey, slotsFor, useProfileStore } from '#/people/profileStore'
import { useWalletStore } from '#/rewards/walletStore'
import { screenPhoto } from '#/safety/screening/screenMedia'
import { isScreeningImpossible } from '#/safety/screening/skipReason'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import type { TextKey } from '#/ui/i18n/translate'
import { showAlertText } from '#/ui/kit/showAlertText'
import { PRIVACY } from './privacyStore'
import { applyUserBalances, type ServerBalances } from './quickStartStore'
import { ensureSettingSent } from './settingsSync'

interface ServerPhoto {
  id: number
  url: string
  isAvatar: boolean
  /** When this phone sent it, if in this run. */
  sentAt?: number
}

interface OnServer {
  photos: ServerPhoto[]
  /** Deleted in this run. Responses to earlier requests may still contain them. */
  gone: string[]
}

const useOnServer = create<OnServer>(() => ({ photos: [], gone: [] }))
resetPerUser(useOnServer)
const onServer = () => useOnServer.getState().photos
const findOnServer = (url: string | undefined) => onServer().find((photo) => photo.url === url)

function readPhoto(value: unknown): ServerPhoto | null {
  const { id, url, is_avatar } = fieldsOf(value)
  const number = numberOf(id)
  return number !== null && textOf(url) ? { id: number, url: url as string, isAvatar: is_avatar === true } : null
}

const readPhotos = (list: unknown): ServerPhoto[] => optionalList(list, 'object').flatMap((item) => readPhoto(item) ?? [])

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
    sayUnchanged(error)
    return false
  },
})

/** Takes over the server's list of photos, except for changes made here since `requestedAt`. */
export function applyServerPhotos(list: unknown, requestedAt: number): void {
  const { gone } = useOnServer.getState()
  const listed = readPhotos(list).filter(({ url }) => !gone.includes(url))
  const sentSince = onServer().filter(({ url, sentAt = 0 }) => sentAt >= requestedAt && !listed.some((photo) => photo.url === url))
  const all = [...listed, ...sentSince]
  useOnServer.setState({ photos: all })

  const { photos: own, synced } = useProfileStore.getState()
  const removed = synced.removed.filter((url) => all.some((photo) => photo.url === url))
  if (removed.length < synced.removed.length) useProfileStore.setState({ synced: { ...synced, removed } })
  const theirs = all.map(({ url }) => url).filter((url) => !removed.includes(url))
  const added = awaitsAnswer() ? [] : theirs.filter((url) => !own.includes(url))
  showPhotos([...own.filter((photo) => isUnsentPhoto(photo) || theirs.includes(photo)), ...added])
  photoOrder.applyServerValues({ ids: all.map(({ id }) => id) }, requestedAt)
  void syncProfilePhotos()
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

/** The server may still store a photo for this time after the connection has broken. */
const LATE_MS = MINUTE

/** Photos that are being checked or uploaded. */
const underWay = new Map<string, Promise<void>>()

interface Unwanted {
  picture: string
  /** Other photos on the server at that time. */
  known: string[]
  at: number
}

/** Uploads without a response. They survive a restart, because the response may have been lost. */
const useUnanswered = create(
  persisted(
    () => ({
      /** Idempotency keys by photo. */
      keys: {} as Record<string, string>,
      /** Photos that the user has removed since. The server may have them. */
      unwanted: [] as Unwanted[],
    }),
    {
      name: 'kv.photo.keys',
      scope: 'account',
      read: fields({ keys: record(string), unwanted: array(object({ picture: string, known: array(string), at: number })) }),
    },
  ),
)
function keyOf(picture: string): string {
  const { keys } = useUnanswered.getState()
  const key = keys[pictureKey(picture)] ?? newId()
  useUnanswered.setState({ keys: { ...keys, [pictureKey(picture)]: key } })
  return key
}
/** `url`: the photo's address on the server. */
function noteAnswer(picture: string, url?: string): void {
  const { keys, unwanted } = useUnanswered.getState()
  const { [pictureKey(picture)]: _, ...others } = keys
  const left = unwanted.filter((one) => one.picture !== picture)
  useUnanswered.setState({ keys: others, unwanted: url ? left.map((one) => ({ ...one, known: [...one.known, url] })) : left })
}
const findUnwanted = (picture: string) => useUnanswered.getState().unwanted.find((one) => one.picture === picture)

/** While a response is pending, new photos on the server may come from this phone. Showing them could duplicate or restore a photo. */
function awaitsAnswer(): boolean {
  const { keys, unwanted } = useUnanswered.getState()
  return unwanted.length > 0 || useProfileStore.getState().photos.some((photo) => isUnsentPhoto(photo) && pictureKey(photo) in keys)
}

/** The photo is being replaced by its own address, so the user hasn't removed it. */
let arrived: string | null = null

// Runs at once, because the response may come late or never.
useProfileStore.subscribe(({ photos, synced }, { photos: before }) => {
  if (photos === before) return
  const { keys, unwanted } = useUnanswered.getState()
  const taken = before.filter((picture) => picture !== arrived && !photos.includes(picture) && pictureKey(picture) in keys)
  if (!taken.length) return
  const known = [...photos, ...synced.removed].filter((url) => !isUnsentPhoto(url))
  const at = serverNow()
  useUnanswered.setState({ unwanted: [...unwanted, ...taken.map((picture) => ({ picture, known, at }))] })
  // If storage was full, there is room once the profile is saved without this photo.
  queueMicrotask(() => useUnanswered.setState({}))
})

/** Number of photos that the server still has to receive or delete. */
export function countPendingPhotos(): number {
  const { photos, synced } = useProfileStore.getState()
  return photos.filter(isUnsentPhoto).length + synced.removed.length + useUnanswered.getState().unwanted.length
}

export function usePendingPhotoCount(): number {
  useUnanswered()
  return useProfileStore(countPendingPhotos)
}

/** Whether the server has the main photo as it is shown here. */
export function isMainPhotoSent(): boolean {
  const [main] = useProfileStore.getState().photos
  return findOnServer(main)?.isAvatar === true
}

/** False: the user has removed it. */
function replaceOwn(picture: string, by: string): boolean {
  const { photos, setPhotoAt } = useProfileStore.getState()
  if (!photos.includes(picture)) return false
  // An earlier version may have stored both. The one that the user has placed stays.
  const others = photos.filter((photo) => photo !== by)
  if (others.length < photos.length) useProfileStore.setState({ photos: others })
  setPhotoAt(others.indexOf(picture), by, true)
  return true
}

/** Removes a photo that can't be published, and shows the one that it was to replace, which others still see. */
function takeBack(picture: string, why: TextKey | null): void {
  const { photos, synced } = useProfileStore.getState()
  if (!photos.includes(picture)) return
  const old = synced.removed.find((url) => synced.replaced[url] === pictureKey(picture))
  const removed = synced.removed.filter((url) => url !== old)
  useProfileStore.setState({ photos: photos.flatMap((photo) => (photo === picture ? (old ?? []) : photo)), synced: { ...synced, removed } })
  if (why) showAlertText({ id: 'photo', tone: 'warning', title: why })
}

/** A deletion or an order was refused. */
function sayUnchanged(error: ApiError): void {
  // The restriction's sheet explains it.
  if (failureOf(error) !== 'restricted') showAlertText({ id: 'photo', tone: 'warning', title: 'me.photos.unchanged' })
}

function reasonOf(error: ApiError): TextKey | null {
  // The restriction's sheet explains it.
  if (failureOf(error) === 'restricted') return null
  return error.status === 409 ? 'me.photo.full' : 'me.photo.refused'
}

/** Uploads the photos that exist only on this phone. Photos that can't be checked or sent now wait for the next attempt. */
export async function uploadProfilePhotos(pictures: readonly string[]): Promise<void> {
  // A photo that the user has removed doesn't stay public while another one waits.
  void syncProfilePhotos()
  const unwanted = useUnanswered.getState().unwanted.map(({ picture }) => picture)
  for (const picture of [...unwanted, ...pictures]) {
    if (!isUnsentPhoto(picture)) continue
    if (!underWay.has(picture)) underWay.set(picture, tryToUpload(picture))
    await underWay.get(picture)
  }
  await syncProfilePhotos()
}

const memory = perUserMemory(() => ({
  /** Whether a request has failed since the last attempt. */
  isLost: false,
}))
function noteLoss(error: unknown): void {
  if (!isRefusal(error) && !isSessionEnded(error)) tryAgain()
}
function tryAgain(): void {
  memory().isLost = true
  void sendLater()
}

/** Retries, so that one broken connection doesn't delay a photo until the next change. */
const sendLater = dedupe(() =>
  retryWithBackoff(async () => {
    memory().isLost = false
    await uploadProfilePhotos(useProfileStore.getState().photos)
    return !memory().isLost
  }),
)

/** Shows photos that another phone has uploaded while a response was pending. */
function showOthers(): void {
  const { photos, synced } = useProfileStore.getState()
  const known = [...photos, ...synced.removed]
  const others = onServer().flatMap(({ url }) => (known.includes(url) ? [] : url))
  if (others.length && !awaitsAnswer()) useProfileStore.setState({ photos: [...photos, ...others] })
}

async function tryToUpload(picture: string): Promise<void> {
  const before = onServer().length
  try {
    await upload(picture).catch(async (error) => {
      if (!(error instanceof ApiError) || error.status !== 409 || !(await makeRoom(before))) throw error
      await upload(picture)
    })
  } catch (error) {
    const isFull = error instanceof ApiError && error.status === 409
    // Photos that the user has removed since may take up the room until they are deleted.
    if (isFull && useUnanswered.getState().unwanted.length) return tryAgain()
    if (isRefusal(error)) takeBack(picture, reasonOf(error))
    noteLoss(error)
  } finally {
    underWay.delete(picture)
    showOthers()
  }
}

/** Deletes removed photos that may occupy the slot. Returns whether the server has fewer than before. */
async function makeRoom(before: number): Promise<boolean> {
  await deleteRemoved()
  // The replaced photo goes first only if that is enough. After the end of Gold, the others may already be too many.
  if (onServer().length === before && before <= slotsFor(useWalletStore.getState().gold)) await deleteRemoved(true)
  return onServer().length < before
}

/** Whether the server has a new photo that may be a removed one. */
async function mayHave(picture: string): Promise<boolean> {
  const { photos } = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  const known = findUnwanted(picture)?.known ?? []
  return readPhotos(photos).some(({ url }) => !known.includes(url))
}

async function upload(picture: string): Promise<void> {
  const unwanted = findUnwanted(picture)
  // Repeating the upload reveals the photo's id on the server. A photo that never arrived must not be published for that.
  if (unwanted && !(await mayHave(picture))) {
    if (elapsedSince(unwanted.at) < LATE_MS) throw new Error('the server may still be at work on it')
    return noteAnswer(picture)
  }
  const level = await checkPhoto(picture)
  if (level === 'unknown') {
    if (isScreeningImpossible()) return
    throw new Error('the check gave no result')
  }
  if (level === 'explicit') {
    noteAnswer(picture)
    return takeBack(picture, 'moderate.block.photo')
  }
  // The photo was removed during the check, or belongs to another user by now.
  if (!findUnwanted(picture) && !useProfileStore.getState().photos.includes(picture)) return
  await ensureSettingSent(PRIVACY.paused)
  const form = new FormData()
  form.append('file', picture.startsWith('data:') ? imageBlob(picture) : await (await fetch(picture)).blob(), 'photo.jpg')
  if (level === 'clean') form.append('nsfw', 'ok')
  const requestedAt = performance.now()
  const reply = fieldsOf(
    await apiRequest('/me/photos', { method: 'POST', body: form, idempotencyKey: keyOf(picture) }).catch((error) => {
      // The server may repeat a refusal for the same key, even after a slot became free.
      if (isRefusal(error)) noteAnswer(picture)
      throw error
    }),
  )
  const photo = readPhoto(reply.photo)
  if (!photo) throw new InvalidResponseError('api: no photo in the reply')
  verdicts.delete(picture)
  applyUserBalances(reply.user as ServerBalances | undefined, requestedAt)
  useOnServer.setState({ photos: [...onServer().filter(({ id }) => id !== photo.id), { ...photo, sentAt: performance.now() }] })
  arrived = picture
  if (!replaceOwn(picture, photo.url))
    useProfileStore.setState(({ synced }) => ({ synced: { ...synced, removed: [...synced.removed, photo.url] } }))
  arrived = null
  // Last, because an app that ends earlier must repeat the request with the same key.
  noteAnswer(picture, photo.url)
}

let running: Promise<void> | null = null
let again = false

/** Updates the server's photos to match the user's: deletions, order, and the main photo. */
export function syncProfilePhotos(): Promise<void> {
  again = true
  running ??= alignUntilDone().finally(() => {
    running = null
  })
  return running
}

async function alignUntilDone(): Promise<void> {
  while (again) {
    again = false
    await align().catch(noteLoss)
  }
}

async function align(): Promise<void> {
  if (!onServer().length) return
  await deleteRemoved()
  await photoOrder.send()
  if (arePhotosWaiting() || photoOrder.pending().ids) return
  const { photos, synced } = useProfileStore.getState()
  if (synced.arranged) useProfileStore.setState({ synced: { ...synced, arranged: false } })
  const first = findOnServer(photos[0])
  if (!first || first.isAvatar) return
  await apiRequest(`/me/photos/${first.id}/avatar`, { method: 'POST', once: newOperation(), isValidResponse: acceptAnyResponse })
  useOnServer.setState({ photos: onServer().map((photo) => ({ ...photo, isAvatar: photo.id === first.id })) })
  // Without a new order, the main photo is still the same, and the server just doesn't say which one it is.
  if (synced.arranged) noteNewMain()
}

/** The selfies of a verified user were compared with the previous main photo, so the server may take the red tick back. */
function noteNewMain(): void {
  if (useProfileStore.getState().verify.state === 'verified') void refreshMe()
}

/** A replaced photo stays until the new one has arrived, unless `all` are deleted. */
async function deleteRemoved(all = false): Promise<void> {
  const { photos, synced } = useProfileStore.getState()
  const waiting = all ? [] : photos.filter(isUnsentPhoto).map(pictureKey)
  const stays = (url: string) => waiting.includes(synced.replaced[url] ?? '')
  for (const photo of onServer()) if (synced.removed.includes(photo.url) && !stays(photo.url)) await remove(photo)
}

/** Others still see a photo whose deletion was refused, so the user does, too. */
function returnCard(url: string, error: ApiError): void {
  useProfileStore.setState(({ photos, synced }) => ({
    photos: [...photos, url],
    synced: { ...synced, removed: synced.removed.filter((other) => other !== url) },
  }))
  photoOrder.applyServerValues({ ids: [], ...photoOrder.known() })
  sayUnchanged(error)
}

async function remove({ id, url, isAvatar }: ServerPhoto): Promise<void> {
  try {
    await apiRequest(`/me/photos/${id}`, { method: 'DELETE', once: newOperation(), isValidResponse: acceptAnyResponse })
  } catch (error) {
    if (isRefusal(error) && error.status !== 404) returnCard(url, error)
    if (!(error instanceof ApiError) || error.status !== 404) throw error
  }
  useOnServer.setState(({ photos, gone }) => ({ photos: photos.filter((photo) => photo.id !== id), gone: [...gone, url] }))
  useProfileStore.setState(({ synced }) => ({ synced: { ...synced, removed: synced.removed.filter((other) => other !== url) } }))
  if (isAvatar) noteNewMain()
}
