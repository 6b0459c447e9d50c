import { useLinkQuestion } from '#/core/net/openFromOutside'
import { trackNavigation } from '#/ui/kit/trackNavigation'
import { openInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'

/**
 * Handles an invite link opened by a signed-in user. The code links the account to the inviter for good, so the user must confirm. If they
 * can't use a code any more, or it is their own, the invitation sheet opens instead.
 */
export async function followInvite(invite: string): Promise<void> {
  const isHere = trackNavigation()
  if (useInviteStore.getState().hydratedAt === null) await hydrateInvite()
  if (!isHere()) return
  const { canRedeem, code } = useInviteStore.getState()
  if (canRedeem && invite !== code) useLinkQuestion.setState({ invite })
  else openInviteSheet()
}
