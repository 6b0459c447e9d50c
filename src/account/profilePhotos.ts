import { create } from 'zustand'
import { imageBlob } from '#/core/media/imageBlob'
import { ApiError, anyReply, apiRequest, isRefusal, newDeed, UnusableReply } from '#/core/net/apiClient'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { isVisitOver } from '#/core/net/visit'
import { askAgain } from '#/core/net/whenBack'
import { fnv1a } from '#/lib/fnv1a'
import { forgetWithOwner, kept, ownMemory } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { listed, mapped, number, record, shaped, text } from '#/lib/shapes'
import { MINUTE } from '#/lib/time'
import { isUnsentPhoto, useProfileStore } from '#/people/profileStore'
import { screenPhoto } from '#/safety/screening/screenMedia'
import type { ScreeningVerdict } from '#/safety/screening/verdict'
import { applyUserBalances, type ServerBalances } from './quickStartStore'

interface ServerPhoto {
  id: number
  url: string
  isAvatar: boolean
  /** When it was sent from here, in this run. */
  sentAt?: number
}

interface OnServer {
  /** In the server's order. */
  photos: ServerPhoto[]
  /** Deleted in this run. An answer that was asked for before may still name them. */
  gone: string[]
  /** When it was last told their order. */
  orderedAt: number
}

const useOnServer = create<OnServer>(() => ({ photos: [], gone: [], orderedAt: 0 }))
forgetWithOwner(useOnServer)
const onServer = () => useOnServer.getState().photos

function readPhoto(value: unknown): ServerPhoto | null {
  const { id, url, is_avatar } = fieldsOf(value)
  const number = numberOf(id)
  return number !== null && textOf(url) ? { id: number, url: url as string, isAvatar: is_avatar === true } : null
}

const readPhotos = (list: unknown): ServerPhoto[] => optionalList(list, 'object').flatMap((item) => readPhoto(item) ?? [])

/** Takes over the person's pictures as the server lists them, but for what was changed here since `askedAt`. */
export function applyServerPhotos(list: unknown, askedAt = performance.now() + 1): void {
  const { gone, orderedAt } = useOnServer.getState()
  const listed = readPhotos(list).filter(({ url }) => !gone.includes(url))
  const sentSince = onServer().filter(({ url, sentAt = 0 }) => sentAt >= askedAt && !listed.some((photo) => photo.url === url))
  const all = [...listed, ...sentSince]
  useOnServer.setState({ photos: all })

  const { photos: own, synced } = useProfileStore.getState()
  const removed = synced.removed.filter((url) => all.some((photo) => photo.url === url))
  const isUnclear = awaitsAnswer()
  const theirs = all.map(({ url }) => url).filter((url) => !removed.includes(url) && (!isUnclear || own.includes(url)))
  const ownOrder = synced.arranged || orderedAt >= askedAt
  const stays = own.filter((photo) => isUnsentPhoto(photo) || (ownOrder && theirs.includes(photo)))
  const photos = ownOrder ? [...stays, ...theirs.filter((url) => !stays.includes(url))] : [...theirs, ...stays]
  if (String(photos) !== String(own) || removed.length !== synced.removed.length)
    useProfileStore.setState({ photos, synced: { ...synced, removed } })
  void syncProfilePhotos()
}

/** Verdicts on pictures that wait here: looking again would take a slow phone seconds. One that didn't come is sought anew. */
const verdicts = new Map<string, ScreeningVerdict['level']>()
const MOST_VERDICTS = 6

export async function lookAtPhoto(picture: string): Promise<ScreeningVerdict['level']> {
  const level = verdicts.get(picture) ?? (await screenPhoto(picture)).level
  if (verdicts.size > MOST_VERDICTS) verdicts.clear()
  if (level !== 'unknown') verdicts.set(picture, level)
  return level
}

/** On a connection that died on the way, no later picture would ever be sent, and no deletion. */
export const LONGEST_UPLOAD_MS = MINUTE

/** What is being looked at or sent. */
const underWay = new Map<string, Promise<void>>()

interface Unwanted {
  picture: string
  /** What the server has besides. */
  known: string[]
  at: number
}

/** What was sent and has no answer yet. It outlives a restart: the answer may have been lost. */
const useUnanswered = create(
  kept(
    () => ({
      /** By which the server knows a repetition, by picture. */
      keys: {} as Record<string, string>,
      /** Those that the person has taken away since. The server may have them. */
      unwanted: [] as Unwanted[],
    }),
    {
      name: 'kv.photo.keys',
      read: shaped({ keys: mapped(text), unwanted: listed(record({ picture: text, known: listed(text), at: number })) }),
    },
  ),
)
const nameOf = (picture: string) => String(fnv1a(picture))
function keyOf(picture: string): string {
  const { keys } = useUnanswered.getState()
  const key = keys[nameOf(picture)] ?? newId()
  useUnanswered.setState({ keys: { ...keys, [nameOf(picture)]: key } })
  return key
}
/** `url`: where it is now. */
function noteAnswer(picture: string, url?: string): void {
  const { keys, unwanted } = useUnanswered.getState()
  const { [nameOf(picture)]: _, ...others } = keys
  const left = unwanted.filter((one) => one.picture !== picture)
  useUnanswered.setState({ keys: others, unwanted: url ? left.map((one) => ({ ...one, known: [...one.known, url] })) : left })
}
const findUnwanted = (picture: string) => useUnanswered.getState().unwanted.find((one) => one.picture === picture)

/** Then what is new on the server may be a picture from here: shown beside it, it would stand there twice, or come back. */
function awaitsAnswer(): boolean {
  const { keys, unwanted } = useUnanswered.getState()
  return unwanted.length > 0 || useProfileStore.getState().photos.some((photo) => isUnsentPhoto(photo) && nameOf(photo) in keys)
}

/** Its own address is taking its place just now: nobody has taken it away. */
let arrived: string | null = null

// At once: the answer may come late, or never.
useProfileStore.subscribe(({ photos, synced }, { photos: before }) => {
  if (photos === before) return
  const { keys, unwanted } = useUnanswered.getState()
  const taken = before.filter((picture) => picture !== arrived && !photos.includes(picture) && nameOf(picture) in keys)
  if (!taken.length) return
  const known = [...photos, ...synced.removed].filter((url) => !isUnsentPhoto(url))
  const at = serverNow()
  useUnanswered.setState({ unwanted: [...unwanted, ...taken.map((picture) => ({ picture, known, at }))] })
  // Where storage is full, there is room as soon as the profile is kept without it.
  queueMicrotask(() => useUnanswered.setState({}))
})

/** How many pictures the server is still to get, or to let go of. */
export function photosToTell(): number {
  const { photos, synced } = useProfileStore.getState()
  return photos.filter(isUnsentPhoto).length + synced.removed.length + useUnanswered.getState().unwanted.length
}

/** False: the person has taken it away. */
function replaceOwn(picture: string, by: string | null): boolean {
  const { photos, setPhotoAt } = useProfileStore.getState()
  if (!photos.includes(picture)) return false
  // An earlier version may have kept both. It stands where the person has put it.
  const others = photos.filter((photo) => photo !== by)
  if (others.length < photos.length) useProfileStore.setState({ photos: others })
  setPhotoAt(others.indexOf(picture), by, true)
  return true
}

/** Sends the pictures that are on this phone only. What can't be checked or sent now waits for the next occasion. */
export async function uploadProfilePhotos(pictures: readonly string[]): Promise<void> {
  const unwanted = useUnanswered.getState().unwanted.map(({ picture }) => picture)
  for (const picture of [...unwanted, ...pictures]) {
    if (!isUnsentPhoto(picture)) continue
    if (!underWay.has(picture)) underWay.set(picture, tryToUpload(picture))
    await underWay.get(picture)
  }
  await syncProfilePhotos()
}

const mine = ownMemory(() => ({
  /** Something has found no answer since it was last tried. */
  isLost: false,
}))
function noteLoss(error: unknown): void {
  if (isRefusal(error) || isVisitOver(error)) return
  mine().isLost = true
  void sendLater()
}

/** A connection that broke once doesn't keep a picture here until the next change. */
const sendLater = sharedRead(() =>
  askAgain(async () => {
    mine().isLost = false
    await uploadProfilePhotos(useProfileStore.getState().photos)
    return !mine().isLost
  }),
)

/** Shows what another phone has sent while an answer was awaited here. */
function showOthers(): void {
  const { photos, synced } = useProfileStore.getState()
  const known = [...photos, ...synced.removed]
  const others = onServer().flatMap(({ url }) => (known.includes(url) ? [] : url))
  if (others.length && !awaitsAnswer()) useProfileStore.setState({ photos: [...photos, ...others] })
}

async function tryToUpload(picture: string): Promise<void> {
  try {
    await upload(picture).catch(async (error) => {
      if (!(error instanceof ApiError) || error.status !== 409) throw error
      // What was taken away may still hold the place. Otherwise the server doesn't want this one.
      if (await deleteRemoved()) await upload(picture)
      else replaceOwn(picture, null)
    })
  } catch (error) {
    noteLoss(error)
  } finally {
    underWay.delete(picture)
    showOthers()
  }
}

/** Whether something has come to the server that can be a picture that was taken away. */
async function mayHave(picture: string): Promise<boolean> {
  const { photos } = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  const known = findUnwanted(picture)?.known ?? []
  return readPhotos(photos).some(({ url }) => !known.includes(url))
}

async function upload(picture: string): Promise<void> {
  const unwanted = findUnwanted(picture)
  // Sent again it tells which one it is there. One that never arrived isn't to be published for that.
  if (unwanted && !(await mayHave(picture))) {
    if (elapsedSince(unwanted.at) < LONGEST_UPLOAD_MS) throw new Error('the server may still be at work on it')
    return noteAnswer(picture)
  }
  const level = await lookAtPhoto(picture)
  if (level === 'unknown') return
  if (level === 'explicit') {
    noteAnswer(picture)
    return void replaceOwn(picture, null)
  }
  // Taken away while it was looked at, or another person's by now.
  if (!findUnwanted(picture) && !useProfileStore.getState().photos.includes(picture)) return
  const form = new FormData()
  form.append('file', picture.startsWith('data:') ? imageBlob(picture) : await (await fetch(picture)).blob(), 'photo.jpg')
  if (level === 'clean') form.append('nsfw', 'ok')
  const asked = apiRequest('/me/photos', { method: 'POST', body: form, idempotencyKey: keyOf(picture), wait: LONGEST_UPLOAD_MS })
  const reply = fieldsOf(
    await asked.catch((error) => {
      // A server may answer the same key with the same refusal, whatever has made room since.
      if (isRefusal(error)) noteAnswer(picture)
      throw error
    }),
  )
  const photo = readPhoto(reply.photo)
  if (!photo) throw new UnusableReply('api: no photo in the reply')
  verdicts.delete(picture)
  applyUserBalances(reply.user as ServerBalances | undefined)
  useOnServer.setState({ photos: [...onServer().filter(({ id }) => id !== photo.id), { ...photo, sentAt: performance.now() }] })
  arrived = picture
  if (!replaceOwn(picture, photo.url))
    useProfileStore.setState(({ synced }) => ({ synced: { ...synced, removed: [...synced.removed, photo.url] } }))
  arrived = null
  // Last: an app that ends before it asks with the same key again.
  noteAnswer(picture, photo.url)
}

let running: Promise<void> | null = null
let again = false

/** Brings the server's pictures in line with the person's: what is gone, their order, and which one is the face. */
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
  if (!onServer().length || useProfileStore.getState().photos.some(isUnsentPhoto)) return
  await deleteRemoved()
  const { photos, synced } = useProfileStore.getState()
  const ordered = photos.flatMap((url) => onServer().find((photo) => photo.url === url) ?? [])
  const [first] = ordered
  if (!first) return
  const ids = ordered.map(({ id }) => id)
  // Also where it seems to be theirs: two that were sent at once may stand there in another order than that of the answers.
  if (ids.length > 1 && synced.arranged) {
    await apiRequest('/me/photos/order', { method: 'PUT', json: { ids }, once: newDeed(), isAnswer: anyReply })
    // One may have been sent meanwhile.
    useOnServer.setState({ photos: [...ordered, ...onServer().filter(({ id }) => !ids.includes(id))], orderedAt: performance.now() })
  }
  // Another order was wished for meanwhile, perhaps with another face.
  if (useProfileStore.getState().photos !== photos) {
    again = true
    return
  }
  if (!first.isAvatar) {
    await apiRequest(`/me/photos/${first.id}/avatar`, { method: 'POST', once: newDeed(), isAnswer: anyReply })
    useOnServer.setState({ photos: onServer().map((photo) => ({ ...photo, isAvatar: photo.id === first.id })) })
  }
  useProfileStore.setState((profile) => (profile.photos === photos ? { synced: { ...profile.synced, arranged: false } } : {}))
}

/** Whether there was anything that the person has taken away. */
async function deleteRemoved(): Promise<boolean> {
  const { removed } = useProfileStore.getState().synced
  for (const photo of onServer()) if (removed.includes(photo.url)) await remove(photo)
  return removed.length > 0
}

async function remove({ id, url }: ServerPhoto): Promise<void> {
  try {
    await apiRequest(`/me/photos/${id}`, { method: 'DELETE', once: newDeed(), isAnswer: anyReply })
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== 404) throw error
  }
  useOnServer.setState(({ photos, gone }) => ({ photos: photos.filter((photo) => photo.id !== id), gone: [...gone, url] }))
  useProfileStore.setState(({ synced }) => ({ synced: { ...synced, removed: synced.removed.filter((other) => other !== url) } }))
}
