import { ApiError, apiRequest } from '#/core/net/apiClient'

export type CosmeticReply = { owned: string[]; coins: number; gems?: number } | { error: string; status: number }

/** Buys one item of a kind. `offline` means that no reply came. */
export async function postCosmetic(kind: string, ref: string): Promise<CosmeticReply> {
  try {
    return (await apiRequest('/games/cosmetics', { method: 'POST', json: { kind, ref }, once: true })) as CosmeticReply
  } catch (error) {
    return error instanceof ApiError ? { error: error.code ?? 'other', status: error.status } : { error: 'offline', status: 0 }
  }
}
