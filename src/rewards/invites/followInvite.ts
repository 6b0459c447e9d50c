import { useLinkQuestion } from '#/core/net/openFromOutside'
import { trackNavigation } from '#/ui/kit/trackNavigation'
import { openInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'

/**
 * Handles an invite link opened by a signed-in user. The code links the account to the inviter for good, so the user must confirm. If they
 * can't use a code any more, or it is their own, the invitation sheet opens instead. Until the server has said so, they are asked, and the
 * code is kept.
 */
export async function followInvite(invite: string): Promise<void> {
  const isHere = trackNavigation()
  if (useInviteStore.getState().hydratedAt === null) await hydrateInvite()
  if (!isHere()) return
  const { canRedeem, code, hydratedAt } = useInviteStore.getState()
  if ((canRedeem || hydratedAt === null) && invite !== code) useLinkQuestion.setState({ invite })
  else openInviteSheet()
}
