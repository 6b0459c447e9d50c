import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { waitForState } from '#/core/session/leaving'
import { pause, SECOND } from '#/lib/time'
import { lookupUser } from '#/people/lookupUser'
import { openPersonSheet } from '#/people/personSheetStore'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { openInviteSheet } from './inviteSheetStore'
import { hydrateInvite, useInviteStore } from './inviteStore'
import { useReferralStore } from './referralStore'

/** Long enough for a friend's table to open, also on a slow phone or line. The question then waits until it is closed. */
export const OPENING = { ms: 10 * SECOND }

interface InviteOptions {
  /** The username in the link. */
  inviter?: string
  /** The link also opens a page, such as a friend's table, so the question comes later, and only if it makes sense. */
  opensPage?: boolean
}

/**
 * Handles an invite link opened by a signed-in user. The code links the account to the inviter for good, so the user must confirm. If they
 * can't use a code any more, the inviter's profile opens instead, or the invitation sheet if the code is their own or the link names nobody.
 * Until the server has said so, they are asked, and the code is kept.
 */
export async function followInvite(invite: string, { inviter, opensPage = false }: InviteOptions = {}): Promise<void> {
  // Another call would end the one for the page that is opening.
  const isStillHere = opensPage ? () => true : guardNavigation()
  if (useInviteStore.getState().hydratedAt === null) await hydrateInvite()
  const { canRedeem, code, hydratedAt } = useInviteStore.getState()
  // The code from the sign-in is used without a question, perhaps at this moment.
  const isUsed = invite === useReferralStore.getState().code
  const isUsable = (canRedeem || hydratedAt === null) && invite !== code && !isUsed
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
  else {
    const person = inviter && invite !== code ? await lookupUser(inviter) : null
    if (!isStillHere()) return
    if (!person || typeof person === 'string') openInviteSheet()
    else openPersonSheet(person)
  }
}

/** Asks about a code whose question still waited when the app ended, for example during the match. */
export function resumeInvite(): void {
  const { unasked } = useReferralStore.getState()
  if (unasked) void followInvite(unasked, { opensPage: true })
}
