import { haptic } from '#/core/device/haptics'
import { shareLink } from '#/core/device/share'
import { referralLink } from '#/rewards/invites/inviteLinks'
import { hydrateInvite, useInviteStore } from '#/rewards/invites/inviteStore'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'

/** Sends the person's own link to a friend. */
export async function shareInvite(): Promise<void> {
  haptic('select')
  if (!useInviteStore.getState().code) await hydrateInvite()
  const { code } = useInviteStore.getState()
  const say = (key: 'around.dealing.offline' | 'profile.share.copied') =>
    pushAlert({ id: 'share', title: translate(getLocale(), key), ms: 1800 })
  if (!code) return void say('around.dealing.offline')
  const title = translate(getLocale(), 'invite.title')
  const outcome = await shareLink({ title, text: translate(getLocale(), 'invite.text'), url: referralLink(code) })
  if (outcome === 'copied') say('profile.share.copied')
}
