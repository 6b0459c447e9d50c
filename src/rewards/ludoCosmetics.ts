/** The items that everyone owns. */
const FREE = { dice: 'ivory', pawns: 'classic', boards: 'default' } as const
/** The server's names for the lists in the wallet. */
export const LUDO_KINDS = { dice: 'dice', pawns: 'pawn', boards: 'board' } as const
export type LudoList = keyof typeof FREE

export const withLudoDefaults = (list: LudoList, owned: readonly string[]): string[] => [...new Set([FREE[list], ...owned])]
