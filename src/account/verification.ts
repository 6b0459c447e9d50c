import { getLocale } from '#/core/i18n/locale'
import { imageBlob } from '#/core/media/imageBlob'
import { apiRequest } from '#/core/net/request/apiClient'
import { InvalidResponseError } from '#/core/net/request/apiErrors'
import { noteChange } from '#/core/net/request/topics'
import { fnv1a } from '#/lib/fnv1a'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { isMainPhotoSent, syncProfilePhotos } from './profilePhotos'
import { useProfileStore, type VerifyState } from './profileStore'

/** State of the photo verification. */
export interface VerificationRecord {
  state: VerifyState
  /** The reason for a refusal, in the user's language. */
  reason: string | null
  hasPhoto: boolean
  /** Number of required selfies. */
  shots: number
}

const STATES: readonly string[] = ['none', 'pending', 'verified', 'retry', 'rejected'] satisfies VerifyState[]

/** Null if the response doesn't name the state. */
function readVerification(value: unknown): VerificationRecord | null {
  const { state, reason_text, has_photo, shots } = fieldsOf(value)
  if (!textOf(state)) return null
  return {
    state: STATES.includes(String(state)) ? (state as VerifyState) : 'none',
    reason: textOf(fieldsOf(reason_text)[getLocale()]),
    hasPhoto: !!has_photo,
    shots: numberOf(Number(shots)) || 3,
  }
}

/** Throws if the response doesn't name the state. */
function storeReply(reply: unknown): VerificationRecord {
  const record = readVerification(fieldsOf(reply).data)
  if (!record) throw new InvalidResponseError('api: no state of the verification in the reply')
  useProfileStore.getState().setVerify(record.state, record.reason)
  return record
}

export function applyServerVerification(value: unknown): void {
  const record = readVerification(value)
  const { verify, setVerify } = useProfileStore.getState()
  if (record && (record.state !== verify.state || record.reason !== verify.reason)) setVerify(record.state, record.reason)
}

/** Requests the state. Without a response, the known state stays. */
export async function fetchVerification(): Promise<VerificationRecord | null> {
  try {
    return storeReply(await apiRequest('/me/verification', { reads: ['account'] }))
  } catch (error) {
    rethrowBug(error)
    return null
  }
}

/** Sends the selfies in the order of the poses. Throws if they didn't arrive. */
export async function submitVerification(shots: readonly string[], signal?: AbortSignal): Promise<VerificationRecord> {
  // The profile photo for the comparison may still have to be uploaded. Otherwise the selfies would be compared with an earlier one.
  const { photos } = useProfileStore.getState()
  await syncProfilePhotos()
  if (photos.length && !isMainPhotoSent()) throw new Error('the profile photo is still being sent')
  const form = new FormData()
  for (const [n, shot] of shots.entries()) form.append('shots[]', imageBlob(shot), `shot-${n}.jpg`)
  const reply = await apiRequest('/me/verification', {
    method: 'POST',
    // Reading the account doesn't wait for the pictures.
    changes: [],
    body: form,
    signal,
    // The key depends on the pictures, so sending them again after a lost response counts as the same request.
    idempotencyKey: `selfies-${fnv1a(shots.join())}`,
  })
  noteChange('account')
  return storeReply(reply)
}
