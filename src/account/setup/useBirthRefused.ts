import { useProfileSyncStatus } from '#/account/profileSync'
import { useProfileStore } from '#/people/profileStore'
import { ageFrom } from '#/ui/text/jalali'

/** Whether the server doesn't take this date of birth, or surely won't. */
export function useBirthRefused(): boolean {
  const rejected = useProfileSyncStatus((sync) => sync.rejected.birth !== undefined)
  const tooYoung = useProfileStore(({ birth }) => birth !== null && ageFrom(birth) < 18)
  return rejected || tooYoung
}
