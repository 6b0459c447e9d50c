import { holdUnsentEdits } from '#/account/unsentEdits'
import { serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { type Gender, type Profile, type Synced, TERMS_VERSION, useProfileStore } from '#/people/profileStore'
import { applyHoldings } from '#/rewards/walletStore'
import { sealOf } from '#/ui/rules/seal'
import type { Me } from './meReply'

const genderOf = (wire: string): Gender => (wire === 'w' ? 'woman' : wire === 'm' ? 'man' : 'other')

/** The person's profile and identity as the server has them, but for what they have changed here since. */
export function applyProfile(me: Me): void {
  const { user } = me
  applyIdentity(user)
  const id = String(user.id)
  const { getState, getInitialState, setState } = useProfileStore
  const { forUser, consent } = getState()
  const isOthers = forUser !== null && forUser !== id
  // The terms were accepted a moment ago, on the way in.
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
  const value = user.email ?? user.phone
  const channel = user.email ? 'email' : 'phone'
  if (value && (session.identity?.value !== value || session.identity.channel !== channel)) session.setIdentity({ channel, value })
  if (!session.username && user.username) useSessionStore.setState({ username: user.username })
  if (user.telegram !== undefined) session.setTelegram(user.telegram?.username ?? null, user.telegram?.linked_at)
}

/** Setup is over once the profile is complete and these terms are accepted; new terms open it again. */
function setupState({ flags, terms }: Me['user'], { done, consent }: Profile, synced: Synced): Partial<Profile> {
  const accepted = terms === TERMS_VERSION
  if (done && !accepted) return { done: false, step: 'intro' }
  if (done || !accepted || flags?.profile_completed !== true) return {}
  const at = serverNow()
  // The server has told of it, and needn't be told.
  const known = consent ? {} : { consent: { version: TERMS_VERSION, at }, synced: { ...synced, consentAt: at } }
  return { done: true, step: 'review', ...known }
}

/** Balances, gold, boost and experience. */
export const applyWallet = ({ user, askedAt }: Me): void => applyHoldings(user, askedAt)
