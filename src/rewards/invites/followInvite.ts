import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { waitForState } from '#/core/session/leaving'
import { pause, SECOND } from '#/lib/time'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { openInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'
import { useReferralStore } from './referralStore'

/** Long enough for a friend's table to open, also on a slow phone or line. The question then waits until it is closed. */
export const OPENING = { ms: 10 * SECOND }

/**
 * Handles an invite link opened by a signed-in user. The code links the account to the inviter for good, so the user must confirm. If they
 * can't use a code any more, or it is their own, the invitation sheet opens instead. Until the server has said so, they are asked, and the
 * code is kept. `opensPage`: the link also opens a page, such as a friend's table, so the question comes later, and only if it makes sense.
 */
export async function followInvite(invite: string, opensPage = false): Promise<void> {
  // Another call would end the one for the page that is opening.
  const isStillHere = opensPage ? () => true : guardNavigation()
  if (useInviteStore.getState().hydratedAt === null) await hydrateInvite()
  const { canRedeem, code, hydratedAt } = useInviteStore.getState()
  const isUsable = (canRedeem || hydratedAt === null) && invite !== code
  const askToRedeem = () => {
    useReferralStore.setState({ unasked: null })
    useLinkQuestion.setState({ invite })
    // Until then, what the user has opened, such as a friend's table, may still appear.
    return waitForState(useLinkQuestion, (question) => question.invite === null)
  }
  if (opensPage) {
    useReferralStore.setState({ unasked: isUsable ? invite : null })
    if (!isUsable) return
    await pause(OPENING.ms)
    // At the start, `resumeInvite` finds the same code, and its question may have been shown meanwhile.
    if (useReferralStore.getState().unasked === invite) whenFree('invite', askToRedeem)
  } else if (!isStillHere()) return
  else if (isUsable) void askToRedeem()
  else openInviteSheet()
}

/** Asks about a code whose question still waited when the app ended, for example during the match. */
export function resumeInvite(): void {
  const { unasked } = useReferralStore.getState()
  if (unasked) void followInvite(unasked, true)
}
