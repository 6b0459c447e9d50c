import { useProfileStore } from '#/people/profileStore'
import type { Seal } from '#/ui/rules/seal'

/** Who vouches for the signed-in person. */
export const useMySeal = (): Seal | null => useProfileStore(({ seal, verify }) => seal ?? (verify.state === 'verified' ? 'photo' : null))
