import { hasSession } from '#/core/session/tokens'
import { GAMES } from '#/games/platform/games'
import { gamesState } from '#/games/platform/hub/hubStore'
import { cardsLeft } from '../cardsLeft'
import { openInviteSheet } from '../invites/inviteSheetStore'
import { useWalletStore } from '../walletStore'
import type { Mission } from './missions'

/**
 * Opens the screen where a mission can be done. A game's own page may start a match against the built-in opponent, which the server doesn't
 * count, so users with an account are led to real opponents.
 */
export function goToMission({ id, go }: Mission, navigate: (path: string) => unknown): void {
  const [about] = id.split('.')
  const games = hasSession() ? GAMES.filter(({ calls }) => calls === about) : []
  // Ludo has versions for two and for four. A running match decides which one opens.
  const game = games.find(({ id }) => gamesState().active?.some((match) => match.game === id)) ?? games[0]
  if (about === 'invite') openInviteSheet()
  else if (game) navigate(game.quick)
  // Without cards, the deck only offers to buy more. Authors of posts count, too.
  else if (id === 'profile.open' && !cardsLeft(useWalletStore.getState())) navigate('/explore')
  else if (go) navigate(go)
}
