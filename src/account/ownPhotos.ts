import { applyServerPhotos } from './profilePhotos'
import { applyServerVerification } from './verification'

interface Answer {
  askedAt: number
  user: { photos?: unknown; verification?: unknown }
}

/** Reads the user's photos and verification from the account's response. Without a list, the user has no photos. */
export function takeOwnPhotos({ askedAt, user: { photos, verification } }: Answer): void {
  applyServerPhotos(photos, askedAt)
  applyServerVerification(verification)
}
