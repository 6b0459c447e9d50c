import { useActiveSanction } from '#/core/access/accountStore'
import { useSanctionText } from '#/safety/standing/useSanctionText'

/** Why the user may not change this text now, and until when. */
export function useRestriction(field: 'name' | 'bio'): string | undefined {
  const describe = useSanctionText()
  const ofField = useActiveSanction(field)
  const ofProfile = useActiveSanction('profile_edit')
  const sanction = ofField ?? ofProfile
  if (!sanction) return undefined
  const { title, reason } = describe(field, sanction)
  return `${title}. ${reason}`
}
