import { listOf } from '#/lib/readFields'
import { applyServerPhotos } from './profilePhotos'
import { applyServerVerification } from './verification'

interface Answer {
  requestedAt: number
  user: { photos?: unknown; verification?: unknown }
}

/** Reads the user's photos and verification from the account's response. A missing list means no photos, but `null` is a fault. */
export function applyOwnPhotos({ requestedAt, user: { photos, verification } }: Answer): void {
  const list = photos === undefined ? [] : listOf(photos, 'object')
  if (list) applyServerPhotos(list, requestedAt)
  applyServerVerification(verification)
}
