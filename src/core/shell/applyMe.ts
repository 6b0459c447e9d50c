import { holdUnsentEdits } from '#/account/unsentEdits'
import { serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { genderOf } from '#/people/profileFields'
import { type Profile, type Synced, TERMS_VERSION, useProfileStore } from '#/people/profileStore'
import { applyHoldings } from '#/rewards/walletStore'
import { sealOf } from '#/ui/rules/seal'
import type { Me } from './meReply'

/** Applies the server's profile and identity, except for the user's changes since the request. */
export function applyProfile(me: Me): void {
  const { user } = me
  applyIdentity(user)
  const id = String(user.id)
  const { getState, getInitialState, setState } = useProfileStore
  const { forUser, consent } = getState()
  const isOthers = forUser !== null && forUser !== id
  // The user accepted the terms a moment ago, while signing in.
  const profile = isOthers ? { ...getInitialState(), consent } : getState()
  const synced = holdUnsentEdits(profile, me)
  setState({
    ...profile,
    forUser: id,
    synced,
    name: user.name || profile.name,
    bio: user.bio,
    gender: user.gender ? genderOf(user.gender) : profile.gender,
    interests: user.interests ?? profile.interests,
    birth: user.birth ?? profile.birth,
    place: user.place ? synced.place : profile.place,
    seal: user.flags ? sealOf(user.flags, { withPhoto: false }) : profile.seal,
    ...setupState(user, profile, synced),
  })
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

/** The setup is finished once the profile is complete and the current terms are accepted. New terms open it again. */
function setupState({ flags, terms }: Me['user'], { done, consent }: Profile, synced: Synced): Partial<Profile> {
  const accepted = terms === TERMS_VERSION
  if (done && !accepted) return { done: false, step: 'intro' }
  if (done || !accepted || flags?.profile_completed !== true) return {}
  const at = serverNow()
  // This comes from the server, so it needn't be sent.
  const known = consent ? {} : { consent: { version: TERMS_VERSION, at }, synced: { ...synced, consentAt: at } }
  return { done: true, step: 'review', ...known }
}

/** Balances, Gold, boost and experience. */
export const applyWallet = ({ user, askedAt }: Me): void => applyHoldings(user, askedAt)
