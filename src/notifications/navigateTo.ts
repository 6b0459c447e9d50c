import { openFromOutside } from '#/core/net/openFromOutside'
import { closeDialogs } from '#/ui/kit/trapFocus'

type Navigate = (path: string, options?: { replace?: boolean }) => unknown

/**
 * The door for links, pushes and notices: what lies open on the page closes first, or it would stay in charge unseen. What does more than
 * show something is asked about before.
 */
export function goTo(navigate: Navigate, path: string, options?: { replace?: boolean }): void {
  closeDialogs()
  openFromOutside(path, (place) => navigate(place, options))
}

let navigate: Navigate | null = null
export const setNavigator = (given: Navigate | null): void => {
  navigate = given
}

/**
 * Goes to a place of the app from outside its screens. `isAgreed`: the app itself has said what a tap does there, so that it needs no further
 * question.
 */
export function navigateTo(path: string, isAgreed = false): void {
  if (navigate && isAgreed) {
    closeDialogs()
    navigate(path)
  } else if (navigate) goTo(navigate, path)
  else location.assign(`/?dl=${encodeURIComponent(path)}`)
}
