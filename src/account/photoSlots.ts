import { readJson, removeText } from '#/core/storage/storedText'
import { fnv1a } from '#/lib/fnv1a'
import { newId } from '#/lib/newId'
import { fieldsOf, optionalList, textOf } from '#/lib/readFields'
import { array, number, object, oneOf, optional, string } from '#/lib/schema'

const STATES = ['sent', 'uploading', 'replaced', 'removing'] as const

/** A photo of the user, and what the server still has to learn about it. `account/profilePhotos` sends that. */
export interface PhotoSlot {
  /** The server's URL, or the `data:` URL of a picture that the server doesn't have. */
  picture: string
  /**
   * - `sent`: the server has the photo.
   * - `uploading`: the server has to receive it.
   * - `replaced`: the user has chosen another photo instead, which is `uploading`. Others still see this one. It returns if the server refuses
   *   the new one.
   * - `removing`: the user has removed it. The server has to delete it, or may still receive it from an upload without a response.
   */
  state: (typeof STATES)[number]
  /** The idempotency key of the upload, as long as the server's URL isn't known. */
  key?: string
  /** When the upload was last sent, if there was no response. */
  sentAt?: number
}

const readStored = array(
  object({
    picture: string,
    state: oneOf([...STATES, 'replacing']),
    old: optional(string),
    key: optional(string),
    sentAt: optional(number),
  }),
)
/** Earlier versions kept a replaced photo in the slot of the new one, which was `replacing` it. */
export const readSlots = (stored: unknown): PhotoSlot[] =>
  readStored(stored).flatMap(({ old, state, ...slot }) => [
    ...(old ? [{ picture: old, state: 'replaced' } as const] : []),
    { ...slot, state: state === 'replacing' ? 'uploading' : state },
  ])

export const isUnsent = (picture: string): boolean => picture.startsWith('data:')
export const newSlot = (picture: string): PhotoSlot => ({ picture, state: 'uploading', key: newId() })
export const slotsOf = (photos: readonly string[]): PhotoSlot[] =>
  photos.map((picture) => (isUnsent(picture) ? newSlot(picture) : { picture, state: 'sent' }))

export const isVisible = ({ state }: PhotoSlot): boolean => state === 'sent' || state === 'uploading'

/** Removes a photo. What the server has or may receive stays in the list until it is deleted there. */
export function removeSlot(slot: PhotoSlot): PhotoSlot[] {
  const mayBeOnServer = slot.key ? slot.sentAt !== undefined : !isUnsent(slot.picture)
  return mayBeOnServer ? [{ ...slot, state: 'removing' }] : []
}

/** Another photo takes its place. Others still see this one until the server has the new one. */
export function replaceSlot(slot: PhotoSlot): PhotoSlot[] {
  if (slot.state === 'sent') return [{ ...slot, state: 'replaced' }]
  return slot.state === 'uploading' ? removeSlot(slot) : [slot]
}

/** Versions before that had a list for each state, and another entry for uploads without a response. */
export function convertSlots(photos: readonly string[], synced: unknown): PhotoSlot[] {
  const { removed, replaced, brought } = fieldsOf(synced)
  const { keys, unwanted } = fieldsOf(fieldsOf(readJson('kv.photo.keys')).state)
  removeText('kv.photo.keys')
  const hashOf = (picture: string) => String(fnv1a(picture))
  const addUpload = (slot: PhotoSlot): PhotoSlot => {
    const key = textOf(fieldsOf(keys)[hashOf(slot.picture)])
    return key ? { ...slot, key, sentAt: 0 } : slot
  }
  return [
    ...optionalList(unwanted, ({ picture }) => addUpload({ picture: String(picture), state: 'removing' })),
    ...optionalList<string>(removed, 'string').map((picture): PhotoSlot => {
      const isReplaced = photos.some((photo) => fieldsOf(replaced)[picture] === hashOf(photo))
      return { picture, state: isReplaced ? 'replaced' : 'removing' }
    }),
    ...slotsOf(photos).map((slot) =>
      slot.key || optionalList(brought, 'string').includes(slot.picture) ? addUpload(newSlot(slot.picture)) : slot,
    ),
  ]
}
