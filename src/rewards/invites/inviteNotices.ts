import { loadTexts } from '#/core/i18n/dictionaries'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { isolateName } from '#/core/text/isolate'
import { type Fields, textOf } from '#/lib/readFields'
import { followPerson } from '#/people/followPerson'
import { useFollowStore } from '#/people/followStore'
import { parsePerson } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { openCodeEntry } from './inviteSheetStore'
import type { ReferralOutcome, ReferralSource } from './referralStore'

const NOTICE_MS = 10_000

/** Tells a new user who has invited them, so that they can follow this friend. Older servers send only the name. */
export async function showInviter(referrer: Fields): Promise<void> {
  const person = parsePerson(referrer)
  const name = person?.name || textOf(referrer.name)?.trim()
  if (!name) return
  await loadTexts()
  whenFree('result', () => {
    const locale = getLocale()
    const follows = person && useFollowStore.getState().following.includes(person.id)
    pushAlert({
      id: 'inviter',
      title: translate(locale, 'invite.by', { name: isolateName(name) }),
      avatar: person?.photos[0] || undefined,
      name,
      tone: 'love',
      ms: NOTICE_MS,
      ...(person && { onPress: () => openPersonSheet(person) }),
      ...(person && !follows && { action: { label: translate(locale, 'profile.follow.do'), onPress: () => void followPerson(person) } }),
    })
  })
}

interface RefusedCode {
  code: string
  source: ReferralSource | null
  outcome: ReferralOutcome
  /** False once the user has seen the outcome or entered another code. */
  isUnseen: () => boolean
}

/** Tells the user that the invite code from the sign-in doesn't exist, or that this phone has used one before. */
export async function showRefusedCode({ code, source, outcome, isUnseen }: RefusedCode): Promise<void> {
  const isPhoneUsed = outcome === 'device'
  // Users can correct only a code that they have typed, and don't know the store's code at all.
  const concernsUser = isPhoneUsed ? source !== 'referrer' : outcome === 'unknown' && source === 'manual'
  if (!concernsUser) return
  await loadTexts()
  whenFree('result', () => {
    if (!isUnseen()) return
    const locale = getLocale()
    pushAlert({
      id: 'invite',
      title: translate(locale, isPhoneUsed ? 'invite.device' : 'invite.unknown', { code }),
      tone: 'warning',
      ms: NOTICE_MS,
      ...(isPhoneUsed
        ? { body: translate(locale, 'invite.rules.fine.device') }
        : { action: { label: translate(locale, 'invite.mine.open'), onPress: openCodeEntry } }),
    })
  })
}
