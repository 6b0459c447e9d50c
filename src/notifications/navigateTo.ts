import { openUntrustedLink, useLinkQuestion } from '#/core/links/openUntrustedLink'
import { HUB } from '#/games/platform/game'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { usePlayedMatch } from '#/games/platform/match/playedMatch'
import { closeDialogs } from '#/ui/kit/sheets/trapFocus'

type Navigate = (path: string, options?: { replace?: boolean }) => unknown

const isPlayedMatchLink = ({ search }: URL | Location) => new URLSearchParams(search).get('match') === String(usePlayedMatch.getState().id)

/** Whether the path leads to the match that the user is playing, as a notification about their turn does. */
function isOwnMatch(path: string): boolean {
  const place = new URL(path, location.href)
  return place.pathname === HUB && isPlayedMatchLink(place)
}
const isOpenMatch = (path: string) => isOwnMatch(path) && isPlayedMatchLink(location)

/** Whether the path leads out of a running match, which the user may lose then. */
function isLeavingMatch(path: string): boolean {
  const { id, slow } = usePlayedMatch.getState()
  const isPlaying = (id !== null && !slow) || useQuizShown.getState().runs
  return isPlaying && !isOwnMatch(path) && new URL(path, location.href).pathname !== location.pathname
}

/**
 * Follows links, pushes and notices. Open dialogs are closed first, because they would stay active while hidden. The user is asked before
 * anything that does more than show a screen, and before they leave a running match.
 */
export function goTo(navigate: Navigate, path: string, options?: { replace?: boolean }): void {
  closeDialogs()
  if (isOpenMatch(path)) return
  openUntrustedLink(path, (place) => navigate(place, options), isLeavingMatch(path))
}

let navigate: Navigate | null = null
export const setNavigator = (given: Navigate | null): void => {
  navigate = given
}

/** Navigates from outside the screens. `isAgreed`: the app itself has told the user what the tap does, so no question is needed. */
export function navigateTo(path: string, isAgreed = false): void {
  if (navigate && isAgreed) {
    closeDialogs()
    if (isOpenMatch(path)) return
    if (isLeavingMatch(path)) useLinkQuestion.setState({ route: path, invite: null, leaves: true })
    else navigate(path)
  } else if (navigate) goTo(navigate, path)
  else location.assign(`/?dl=${encodeURIComponent(path)}`)
}
