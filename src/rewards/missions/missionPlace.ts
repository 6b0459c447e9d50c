import { GAMES } from '#/games/platform/games'
import { openInviteSheet } from '../invites/inviteSheetStore'
import type { Mission } from './missions'

/**
 * Leads to where a mission can be done. A game's own page may be a table against the house, which no server hears of: an account is led to
 * its opponents.
 */
export function goToMission({ id, go }: Mission, navigate: (path: string) => unknown, hasAccount: boolean): void {
  const [about] = id.split('.')
  const game = hasAccount && GAMES.find(({ calls }) => calls === about)
  if (about === 'invite') openInviteSheet()
  else if (game) navigate(game.quick)
  else if (go) navigate(go)
}
