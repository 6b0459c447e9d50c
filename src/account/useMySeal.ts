import type { Seal } from '#/core/rules/seal'
import { useProfileStore } from '#/people/profileStore'

/** The signed-in user's verification badge. */
export const useMySeal = (): Seal | null => useProfileStore(({ seal, verify }) => seal ?? (verify.state === 'verified' ? 'photo' : null))
