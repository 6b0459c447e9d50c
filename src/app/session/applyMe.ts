import { isoDay } from '#/account/profileFields'
import { isCurrentTerms, type Profile, TERMS_VERSION, useProfileStore } from '#/account/profileStore'
import { profileSealOf } from '#/core/rules/seal'
import { useSessionStore } from '#/core/session/sessionStore'
import { applyWalletSnapshot } from '#/rewards/walletStore'
import type { Me } from './parseMe'

/** Applies the server's profile and identity, except for what the user has changed. */
export async function applyProfile({ user, requestedAt }: Me): Promise<void> {
  applyIdentity(user)
  const profile = useProfileStore.getState()
  const seal = user.flags ? profileSealOf(user.flags) : profile.seal
  useProfileStore.setState({ forUser: String(user.id), seal, ...setupState(user, profile) })
  const { consentValues, placeValue, profileValues, readPlace } = await import('#/account/profileValues')
  const { name, bio, interests, gender, birth, place, terms } = user
  const fields = { name, bio: bio || null, ...(interests && { interests }), ...(gender && { gender }) }
  profileValues.applyServerValues({ ...fields, ...(birth && { birth_date: isoDay(birth) }) }, requestedAt)
  if (place) placeValue.applyServerValues(readPlace(place), requestedAt)
  const version = isCurrentTerms(terms) ? TERMS_VERSION : undefined
  consentValues.applyServerValues({ terms: version, privacy: version }, requestedAt)
}

function applyIdentity(user: Me['user']): void {
  const session = useSessionStore.getState()
  const { email, phone } = user
  // After adding a recovery email, the user still signs in with their number.
  const isByPhone = phone !== null && (!email || (session.identity?.channel === 'phone' && session.identity.value === phone))
  const value = isByPhone ? phone : email
  const channel = isByPhone ? 'phone' : 'email'
  if (value && (session.identity?.value !== value || !session.known)) session.setIdentity({ channel, value })
  if (isByPhone && email && session.recovery?.value !== email)
    useSessionStore.setState({ recovery: { channel: 'email', value: email }, recoveryAt: null })
  if (user.username) useSessionStore.setState({ username: user.username })
  if (user.telegram !== undefined) session.setTelegram(user.telegram?.username ?? null, user.telegram?.linked_at)
}

/**
 * The setup is finished once the profile is complete and the current terms are accepted, perhaps only on this phone so far. New terms open
 * it again.
 */
function setupState({ flags, terms }: Me['user'], { done, consent }: Profile): Partial<Profile> {
  const accepted = isCurrentTerms(terms) || isCurrentTerms(consent?.version)
  if (done && !accepted) return { done: false, step: 'intro' }
  if (done || !accepted || flags?.profile_completed !== true) return {}
  return { done: true, step: 'review' }
}

/** Balances, Gold, boost and experience. */
export const applyWallet = ({ user, requestedAt }: Me): void => applyWalletSnapshot(user, requestedAt, true)
