import { GAMES } from '#/games/platform/games'
import { gamesState } from '#/games/platform/hub/hubStore'
import { openInviteSheet } from '../invites/inviteSheetStore'
import type { Mission } from './missions'

/**
 * Leads to where a mission can be done. A game's own page may be a table against the house, which no server hears of: an account is led to
 * its opponents.
 */
export function goToMission({ id, go }: Mission, navigate: (path: string) => unknown, hasAccount: boolean): void {
  const [about] = id.split('.')
  const games = hasAccount ? GAMES.filter(({ calls }) => calls === about) : []
  // Ludo is played by two as well as by four: one that runs already is gone on with.
  const game = games.find(({ id }) => gamesState().active?.some((match) => match.game === id)) ?? games[0]
  if (about === 'invite') openInviteSheet()
  else if (game) navigate(game.quick)
  else if (go) navigate(go)
}
