import { currentSessionId } from '#/core/session/tokens'
import { useFootballStore } from '#/games/football/footballStore'
import type { FootballKind } from '#/games/football/kitCatalogue'
import { type Fields, fieldsOf, mapOf, numberOf } from '#/lib/readFields'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { ownedIn } from '#/rewards/purchases'
import { useWalletStore } from '#/rewards/walletStore'
import { useReactionsStore } from '../reactions/gameReactions'

const FOOTBALL: FootballKind[] = ['club', 'stadium', 'ball', 'disc', 'crowd']
const LASTLIGHT = ['llgun', 'llpart', 'lloutfit', 'llcamo', 'llbag', 'llhat']

/** Updates all stores from the user's player record: owned items of the games, and counts for badges. */
export function applyOwnedItems(me: Fields): void {
  const owned = fieldsOf(me.owned)
  // The server leaves out kinds of which the player owns nothing. An empty list also removes an item whose purchase has failed.
  const ownedOfKind = (kind: string) => ownedIn(me.owned && !(kind in owned) ? [] : owned[kind], kind)
  useWalletStore.getState().hydrateLudo({ dice: ownedOfKind('dice'), pawn: ownedOfKind('pawn'), board: ownedOfKind('board') })
  const avatars = ownedOfKind('avatar')
  if (avatars) useWalletStore.setState({ avatars })
  const reactions = ownedOfKind('reaction')
  if (reactions) useReactionsStore.getState().hydrate(reactions)
  const ownedOfKinds = (kinds: string[]) =>
    Object.fromEntries(
      kinds.flatMap((kind) => {
        const ids = ownedOfKind(kind)
        return ids ? [[kind, ids] as const] : []
      }),
    )
  if (LASTLIGHT.some((kind) => owned[kind])) void applyLastlightItems(ownedOfKinds(LASTLIGHT))
  if (FOOTBALL.some((kind) => owned[kind])) useFootballStore.getState().setOwned(ownedOfKinds(FOOTBALL))

  // Progress made here that the server doesn't know yet is not lost.
  for (const [metric, count] of Object.entries(mapOf(me.metrics, numberOf))) useBadgeStore.getState().raise(metric, count)
}

/** This game has no screens yet, so its code is loaded only for users who own something there. */
async function applyLastlightItems(owned: Record<string, string[]>): Promise<void> {
  const sessionId = currentSessionId()
  const { useLastlightLobby } = await import('#/games/lastlight/lastlightLobby')
  if (sessionId === currentSessionId()) useLastlightLobby.getState().hydrate(owned)
}
