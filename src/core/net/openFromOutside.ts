import { create } from 'zustand'
import { resetPerUser } from '#/lib/persistedStore'
import { onlyShows, withoutSeat } from './onlyShows'
import { useSessionStore } from './sessionStore'

/** A path inside the app from an untrusted source. Its type keeps it from being passed to the router directly. */
export interface StrangersPath {
  readonly __from: 'a stranger'
}

interface LinkQuestion {
  /** The route to open. */
  route: string | null
  /** The invite code in the link. */
  invite: string | null
}

/** What a link would do, until the user has confirmed or refused it. */
export const useLinkQuestion = create<LinkQuestion>()(() => ({ route: null, invite: null }))
resetPerUser(useLinkQuestion)

/**
 * Opens a link from an untrusted source: a text, a notification, a code or another app. Routes that only show something open at once; for
 * all others the user is asked first. `go` is the router's navigate function.
 */
export function openFromOutside(route: string | StrangersPath, go: (route: string) => unknown): void {
  const place = withoutSeat(route as string)
  const { userId, guestAt } = useSessionStore.getState()
  // For a signed-out user, the link waits until they have signed in, and then comes here again.
  const mayGo = onlyShows(place) || (!userId && !guestAt)
  // Replaces the question about an earlier link.
  useLinkQuestion.setState({ route: mayGo ? null : place, invite: null })
  if (mayGo) go(place)
}
