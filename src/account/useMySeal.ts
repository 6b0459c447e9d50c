import type { Seal } from '#/ui/rules/seal'
import { useProfileStore } from './profileStore'

/** Who vouches for the signed-in person. */
export const useMySeal = (): Seal | null => useProfileStore(({ seal, verify }) => seal ?? (verify.state === 'verified' ? 'photo' : null))
