import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { logActivity } from './activityLog'
import { useFollowStore } from './followStore'
import type { Person } from './person'

type Named = Pick<Person, 'id' | 'name' | 'photos'>

/** How the user's activity log stores a person. */
export const asEntry = ({ id, name, photos }: Named) => ({
  subject: name,
  photo: photos[0] || undefined,
  who: id,
  route: `/u/${id}`,
})

export async function followPerson(person: Named): Promise<void> {
  haptic('success')
  const outcome = await useFollowStore.getState().follow(person.id)
  if (outcome.ok) {
    // The user may have taken it back before the response.
    if (useFollowStore.getState().following.includes(person.id)) logActivity({ kind: 'follow', ...asEntry(person) })
    return
  }
  haptic('warning')
  const key = outcome.why === 'blocked' ? 'profile.gone' : FAILURE_TEXTS[outcome.why]
  pushAlert({ id: 'follow', title: translate(getLocale(), key), tone: 'info', ms: 2600 })
}
