import { readJson, removeText } from '#/core/storage/storedText'
import { fnv1a } from '#/lib/fnv1a'
import { newId } from '#/lib/newId'
import { fieldsOf, optionalList, textOf } from '#/lib/readFields'
import { array, number, object, oneOf, optional, string } from '#/lib/schema'

const STATES = ['sent', 'uploading', 'replacing', 'removing'] as const

/** A photo of the user, and what the server still has to learn about it. `account/profilePhotos` sends that. */
export interface PhotoSlot {
  /** The server's URL, or the `data:` URL of a new photo. */
  picture: string
  /**
   * - `sent`: the server has the photo.
   * - `uploading`: the server has to receive it.
   * - `replacing`: the same, and the server keeps the photo `old` until then.
   * - `removing`: the user has removed it. The server has to delete it, or may still receive it from an upload without a response.
   */
  state: (typeof STATES)[number]
  old?: string
  /** The idempotency key of the upload, as long as the server's URL isn't known. */
  key?: string
  /** When the upload was last sent, if there was no response. */
  sentAt?: number
}

export const readSlots = array<PhotoSlot>(
  object({ picture: string, state: oneOf(STATES), old: optional(string), key: optional(string), sentAt: optional(number) }),
)

/** `old`: the server's photo that it replaces. */
export const newSlot = (picture: string, old?: string) =>
  ({ picture, state: old ? 'replacing' : 'uploading', old, key: newId() }) satisfies PhotoSlot
export const slotsOf = (photos: readonly string[]): PhotoSlot[] =>
  photos.map((picture) => (picture.startsWith('data:') ? newSlot(picture) : { picture, state: 'sent' }))

export const isRemoved = ({ state }: PhotoSlot): boolean => state === 'removing'

/** Puts another photo into a slot, or removes it. What the server has or may receive stays in the list until it is deleted there. */
export function replaceSlot(slots: readonly PhotoSlot[], slot: PhotoSlot, photo: string | null): PhotoSlot[] {
  const { picture, state, key, sentAt } = slot
  const old = state === 'sent' ? picture : slot.old
  const removed: PhotoSlot[] = sentAt === undefined ? [] : [{ picture, state: 'removing', key, sentAt }]
  if (old && photo === null) removed.push({ picture: old, state: 'removing' })
  return [...removed, ...slots.flatMap((one) => (one !== slot ? one : photo === null ? [] : newSlot(photo, old)))]
}

/** Older versions of the app had a list for each state, and another entry for uploads without a response. */
export function convertSlots(photos: readonly string[], synced: unknown): PhotoSlot[] {
  const { removed, replaced, brought } = fieldsOf(synced)
  const { keys, unwanted } = fieldsOf(fieldsOf(readJson('kv.photo.keys')).state)
  removeText('kv.photo.keys')
  const hashOf = (picture: string) => String(fnv1a(picture))
  const addUpload = (slot: PhotoSlot): PhotoSlot => {
    const key = textOf(fieldsOf(keys)[hashOf(slot.picture)])
    return key ? { ...slot, key, sentAt: 0 } : slot
  }
  const gone = optionalList<string>(removed, 'string')
  const shown = slotsOf(photos).map((slot) => {
    const { picture, state } = slot
    if (state === 'sent' && !optionalList(brought, 'string').includes(picture)) return slot
    const old = gone.find((url) => fieldsOf(replaced)[url] === hashOf(picture))
    return addUpload(newSlot(picture, old))
  })
  return [
    ...optionalList(unwanted, ({ picture }) => addUpload({ picture: String(picture), state: 'removing' })),
    ...gone.flatMap((picture): PhotoSlot[] => (shown.some(({ old }) => old === picture) ? [] : [{ picture, state: 'removing' }])),
    ...shown,
  ]
}
