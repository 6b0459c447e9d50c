import { buildSettings } from '#/core/build/buildSettings'
import { haptic } from '#/core/device/haptics'
import { shareLink } from '#/core/device/share'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { OPEN_ERROR, openThreadWith } from '#/messages/store/openThreadWith'
import { logActivity } from '#/people/activityLog'
import { asEntry } from '#/people/followPerson'
import { useLikesStore } from '#/people/likesStore'
import type { Person } from '#/people/person'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { pushAlert } from '#/ui/kit/notices/alertStore'

/** Does nothing if the person is already liked. */
export function likePerson(person: Person): void {
  if (!useLikesStore.getState().like(person.id, 'profile')) return
  haptic('success')
  useBadgeStore.getState().bump('like.sent')
  logActivity({ kind: 'profile.like', ...asEntry(person) })
}

/** Returns the conversation's id. Null: it couldn't be opened, and the user has been told why. */
export async function openChatWith({ id }: Person): Promise<number | null> {
  const thread = await openThreadWith(id)
  if (thread.id === null) {
    haptic('warning')
    pushAlert({ id: 'msg-closed', title: translate(getLocale(), OPEN_ERROR[thread.reason]), tone: 'info', ms: 2600 })
  }
  return thread.id
}

export async function shareProfile({ id, name }: Person): Promise<void> {
  const url = `https://${buildSettings.publicWebHost}/u/${id}`
  const outcome = await shareLink({ title: name, url })
  if (outcome === 'copied') pushAlert({ id: 'share', title: translate(getLocale(), 'profile.share.copied'), ms: 1800 })
}
