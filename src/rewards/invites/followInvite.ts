import { useLinkQuestion } from '#/core/net/openFromOutside'
import { markPlace } from '#/ui/kit/markPlace'
import { openInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'

/**
 * Somebody who is in has followed a link that invites. Its code ties an account to whoever sent it, once and for good, so it is asked about.
 * Who can't use one any more, or holds their own, sees how inviting works.
 */
export async function followInvite(invite: string): Promise<void> {
  const isHere = markPlace()
  if (useInviteStore.getState().hydratedAt === null) await hydrateInvite()
  if (!isHere()) return
  const { canRedeem, code } = useInviteStore.getState()
  if (canRedeem && invite !== code) useLinkQuestion.setState({ invite })
  else openInviteSheet()
}
