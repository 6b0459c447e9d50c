export const LOBBY_TABS = ['lobby', 'shop', 'ranking', 'cups'] as const
export type LobbyTab = (typeof LOBBY_TABS)[number]

/** What the lobby's address asks for. */
export interface LobbyAddress {
  /** Opens on the shop. */
  shop: boolean
  /** A table at which the person sits. */
  room: number | null
  cup: string | null
  /** Looks for an opponent at once. */
  again: boolean
  /** The last opponent was asked to play once more. */
  rematch: boolean
  /** Opens a table for a friend at once. */
  friend: boolean
}

export function readLobbyAddress(search: string): LobbyAddress {
  const asked = new URLSearchParams(search)
  const room = Number(asked.get('room'))
  return {
    shop: asked.get('tab') === 'shop',
    room: Number.isSafeInteger(room) && room > 0 ? room : null,
    cup: asked.get('cup') || null,
    again: asked.get('again') === '1',
    rematch: asked.get('rematch') === '1',
    friend: asked.get('friend') === '1',
  }
}

/** Whether this is the first time that the history's entry asks for something: who comes back to it asks for nothing. */
export function isFirstAsk(what: 'again' | 'friend', entry: string): boolean {
  const key = `fb:${what}:${entry}`
  try {
    if (sessionStorage.getItem(key)) return false
    sessionStorage.setItem(key, '1')
  } catch {
    // without that storage it is asked for each time
  }
  return true
}
