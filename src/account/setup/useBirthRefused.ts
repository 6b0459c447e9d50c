import { profileValues } from '#/account/profileValues'
import { ageFrom } from '#/core/text/jalali'
import { useProfileStore } from '../profileStore'

/** Whether the server has refused this date of birth, or certainly would. */
export function useBirthRefused(): boolean {
  const rejected = profileValues.useRefused().includes('birth_date')
  const tooYoung = useProfileStore(({ birth }) => birth !== null && ageFrom(birth) < 18)
  return rejected || tooYoung
}
