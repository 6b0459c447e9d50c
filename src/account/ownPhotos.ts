import { apiRequest } from '#/core/net/apiClient'
import { type Fields, fieldsOf } from '#/lib/readFields'
import { applyServerPhotos } from './profilePhotos'
import { applyServerVerification } from './verification'

interface Answer {
  askedAt: number
  user: { id: number; photos?: unknown; verification?: unknown }
}

/** The user whose photos were read in this run. */
let readFor = 0

/** Reads the user's photos and verification from the account's response. If they are missing, it requests them once. */
export async function takeOwnPhotos({ askedAt, user }: Answer): Promise<void> {
  if (user.photos !== undefined) return take(user, askedAt)
  if (readFor === user.id) return
  const now = performance.now()
  const own = fieldsOf(fieldsOf(await apiRequest('/me')).user)
  readFor = user.id
  take(own, now)
}

function take({ photos, verification }: Fields, askedAt: number): void {
  if (photos) applyServerPhotos(photos, askedAt)
  applyServerVerification(verification)
}
