import { openFromOutside } from '#/core/net/openFromOutside'
import { closeDialogs } from '#/ui/kit/trapFocus'

type Navigate = (path: string, options?: { replace?: boolean }) => unknown

/**
 * Follows links, pushes and notices. Open dialogs are closed first, because they would stay active while hidden. The user is asked before
 * anything that does more than show a screen.
 */
export function goTo(navigate: Navigate, path: string, options?: { replace?: boolean }): void {
  closeDialogs()
  openFromOutside(path, (place) => navigate(place, options))
}

let navigate: Navigate | null = null
export const setNavigator = (given: Navigate | null): void => {
  navigate = given
}

/** Navigates from outside the screens. `isAgreed`: the app itself has told the user what the tap does, so no question is needed. */
export function navigateTo(path: string, isAgreed = false): void {
  if (navigate && isAgreed) {
    closeDialogs()
    navigate(path)
  } else if (navigate) goTo(navigate, path)
  else location.assign(`/?dl=${encodeURIComponent(path)}`)
}
