import { useProfileStore } from '#/people/profileStore'
import type { Seal } from '#/ui/rules/seal'

/** The signed-in user's verification badge. */
export const useMySeal = (): Seal | null => useProfileStore(({ seal, verify }) => seal ?? (verify.state === 'verified' ? 'photo' : null))
