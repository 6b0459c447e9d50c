import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import { onlyShows, withoutSeat } from './onlyShows'
import { useSessionStore } from './sessionStore'

/** A path inside the app that anybody may have written. No router takes it as it is. */
export interface StrangersPath {
  readonly __from: 'a stranger'
}

interface LinkQuestion {
  /** Where it leads. */
  route: string | null
  /** The invite code that it carries. */
  invite: string | null
}

/** What a link would do, until the person has said a word to it. */
export const useLinkQuestion = create<LinkQuestion>()(() => ({ route: null, invite: null }))
forgetWithOwner(useLinkQuestion)

/**
 * The one way along a link that somebody else may have made: in a text, a notification, a code or from another app. It opens what only
 * shows something; for anything else the person is asked first. `go` is the router's.
 */
export function openFromOutside(route: string | StrangersPath, go: (route: string) => unknown): void {
  const place = withoutSeat(route as string)
  const { userId, guestAt } = useSessionStore.getState()
  // Who has still to enter sees nothing of it yet: it waits for them, and comes here again.
  const mayGo = onlyShows(place) || (!userId && !guestAt)
  // What an earlier link has asked, perhaps still unseen, is over.
  useLinkQuestion.setState({ route: mayGo ? null : place, invite: null })
  if (mayGo) go(place)
}
