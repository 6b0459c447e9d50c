import { useBootstrapStore } from '#/core/net/bootstrapStore'
import { serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { type Gender, TERMS_VERSION, useProfileStore } from '#/people/profileStore'
import { applyHoldings } from '#/rewards/walletStore'
import { sealOf } from '#/ui/rules/seal'
import type { Me } from './meReply'

const genderOf = (wire: string): Gender => (wire === 'w' ? 'woman' : wire === 'm' ? 'man' : 'other')

/** The person's profile and identity as the server has them. */
export function applyProfile({ user }: Me): void {
  const id = String(user.id)
  const { forUser, consent, reset } = useProfileStore.getState()
  if (forUser !== id) {
    reset()
    // The terms were accepted a moment ago, on the way in.
    useProfileStore.setState({ forUser: id, consent })
  }
  applyIdentity(user)

  const profile = useProfileStore.getState()
  const city = useBootstrapStore.getState().data?.cities?.find((one) => one.id === user.place?.city_id)
  useProfileStore.setState({
    name: user.name || profile.name,
    bio: user.bio,
    gender: user.gender ? genderOf(user.gender) : profile.gender,
    interests: user.interests ?? profile.interests,
    birth: user.birth ?? profile.birth,
    place: user.place ? { mode: user.place.mode, cityId: city?.slug ?? null } : profile.place,
    seal: sealOf(user.flags, { withPhoto: false }),
    ...setupState(user, profile.done),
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
function setupState({ flags, terms }: Me['user'], done: boolean) {
  const accepted = terms === TERMS_VERSION
  if (done && !accepted) return { done: false, step: 'intro' }
  if (done || !accepted || flags.profile_completed !== true) return {}
  const consent = useProfileStore.getState().consent ?? { version: TERMS_VERSION, at: serverNow() }
  return { done: true, step: 'review', consent }
}

/** Balances, gold, boost and experience. */
export const applyWallet = ({ user, askedAt }: Me): void => applyHoldings(user, askedAt)
