import { create } from 'zustand'
import { useSessionStore } from '#/core/session/sessionStore'
import { resetPerUser } from '#/core/storage/persistedStore'
import { isReadOnlyLink, withoutSeat } from './isReadOnlyLink'

/** A path inside the app from an untrusted source. Its type keeps it from being passed to the router directly. */
export interface UntrustedPath {
  readonly __from: 'a stranger'
}

interface LinkQuestion {
  /** The route to open. */
  route: string | null
  /** The invite code in the link. */
  invite: string | null
  /** The route leads out of a running match. */
  leaves: boolean
}

/** The link that waits until the user confirms or refuses it. */
export const useLinkQuestion = create<LinkQuestion>()(() => ({ route: null, invite: null, leaves: false }))
resetPerUser(useLinkQuestion)

/**
 * Opens a link from an untrusted source: a text, a notification, a code or another app. Routes that only show something open at once; for
 * all others the user is asked first. `navigate` is the router's navigate function. `leaves`: the user would leave a running match, so they
 * are asked about any route.
 */
export function openUntrustedLink(route: string | UntrustedPath, navigate: (route: string) => unknown, leaves = false): void {
  const place = withoutSeat(route as string)
  const { userId, guestAt } = useSessionStore.getState()
  // For a signed-out user, the link waits until they have signed in, and then comes here again.
  const mayGo = !leaves && (isReadOnlyLink(place) || (!userId && !guestAt))
  // Replaces the question about an earlier link.
  useLinkQuestion.setState({ route: mayGo ? null : place, invite: null, leaves })
  if (mayGo) navigate(place)
}
