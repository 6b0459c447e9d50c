import { create } from 'zustand'
import { imageBlob } from '#/core/media/imageBlob'
import { ApiError, anyReply, apiRequest, isRefusal, newDeed } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { isVisitOver } from '#/core/net/visit'
import { askAgain } from '#/core/net/whenBack'
import { fnv1a } from '#/lib/fnv1a'
import { forgetWithOwner, kept, ownMemory } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { listed, mapped, record, shaped, text } from '#/lib/shapes'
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
  const theirs = all.map(({ url }) => url).filter((url) => !removed.includes(url))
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
  /** What the server had by then. */
  known: string[]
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
    { name: 'kv.photo.keys', read: shaped({ keys: mapped(text), unwanted: listed(record({ picture: text, known: listed(text) })) }) },
  ),
)
const nameOf = (picture: string) => String(fnv1a(picture))
function keyOf(picture: string): string {
  const { keys } = useUnanswered.getState()
  const key = keys[nameOf(picture)] ?? newId()
  useUnanswered.setState({ keys: { ...keys, [nameOf(picture)]: key } })
  return key
}
function noteAnswer(picture: string): void {
  const { keys, unwanted } = useUnanswered.getState()
  const { [nameOf(picture)]: _, ...others } = keys
  useUnanswered.setState({ keys: others, unwanted: unwanted.filter((one) => one.picture !== picture) })
}

// At once: the answer may come late, or never.
useProfileStore.subscribe(({ photos, synced }, { photos: before }) => {
  if (photos === before) return
  const { keys, unwanted } = useUnanswered.getState()
  const taken = before.filter((picture) => !photos.includes(picture) && nameOf(picture) in keys)
  if (!taken.length) return
  const known = [...new Set([...onServer().map(({ url }) => url), ...photos, ...synced.removed])].filter((url) => !isUnsentPhoto(url))
  useUnanswered.setState({ unwanted: [...unwanted, ...taken.map((picture) => ({ picture, known }))] })
})

/** False: the person has taken it away. */
function replaceOwn(picture: string, by: string | null): boolean {
  const { photos, setPhotoAt } = useProfileStore.getState()
  if (!photos.includes(picture)) return false
  // After a lost answer, the account's list may have brought it already. It stands where the person has put it.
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
  }
}

/** Whether something has come to the server since a picture was taken away. */
async function hasMoreThan({ known }: Unwanted): Promise<boolean> {
  const { photos } = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  return readPhotos(photos).some(({ url }) => !known.includes(url))
}

async function upload(picture: string): Promise<void> {
  const unwanted = useUnanswered.getState().unwanted.find((one) => one.picture === picture)
  // Sent again it tells which one it is there. One that never arrived isn't to be published for that.
  if (unwanted && !(await hasMoreThan(unwanted))) return noteAnswer(picture)
  const level = await lookAtPhoto(picture)
  if (level === 'unknown') return
  if (level === 'explicit') {
    noteAnswer(picture)
    return void replaceOwn(picture, null)
  }
  // Taken away while it was looked at.
  if (!unwanted && !useProfileStore.getState().photos.includes(picture)) return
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
  noteAnswer(picture)
  verdicts.delete(picture)
  applyUserBalances(reply.user as ServerBalances | undefined)
  const photo = readPhoto(reply.photo)
  if (!photo) return
  useOnServer.setState({ photos: [...onServer().filter(({ id }) => id !== photo.id), { ...photo, sentAt: performance.now() }] })
  if (replaceOwn(picture, photo.url)) return
  useProfileStore.setState(({ photos, synced }) => ({
    photos: photos.filter((url) => url !== photo.url),
    synced: { ...synced, removed: [...synced.removed, photo.url] },
  }))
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
  const { photos } = useProfileStore.getState()
  const ordered = photos.flatMap((url) => onServer().find((photo) => photo.url === url) ?? [])
  const [first] = ordered
  if (!first) return
  const ids = ordered.map(({ id }) => id)
  if (String(ids) !== String(onServer().map(({ id }) => id))) {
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
