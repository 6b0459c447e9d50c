import { hasSession } from '#/core/net/tokens'
import { postCosmetic } from './cosmeticsApi'

/** What everyone owns of each kind. */
const FREE = { dice: 'ivory', pawns: 'classic', boards: 'default' } as const
const KINDS = { dice: 'dice', pawns: 'pawn', boards: 'board' } as const
export type LudoList = keyof typeof FREE

export const withLudoDefaults = (list: LudoList, owned: readonly string[]): string[] => [...new Set([FREE[list], ...owned])]

type Holdings = { coins: number } & Record<LudoList, string[]>

/** Takes the item and its price at once, and gives both back when the server refuses. False when nothing changed. */
export function buyLudoCosmetic(
  list: LudoList,
  id: string,
  price: number,
  get: () => Holdings,
  set: (change: Partial<Holdings>) => void,
  onRefused: () => unknown = () => {},
): boolean {
  const { coins, [list]: owned } = get()
  if (owned.includes(id) || coins < price) return false
  set({ [list]: [...owned, id], coins: coins - price })
  if (hasSession())
    void postCosmetic(KINDS[list], id).then((reply) => {
      if ('error' in reply) {
        set({ [list]: get()[list].filter((other) => other !== id), coins: get().coins + price })
        onRefused()
      } else set({ [list]: withLudoDefaults(list, reply.owned), coins: reply.coins })
    })
  return true
}
