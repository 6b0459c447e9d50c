import { asksTo } from '#/core/net/onlyShows'

/** The parameters of a lobby's address. */
export interface LobbyAddress {
  /** A table where the user sits or is invited to sit. */
  room: number | null
  cup: string | null
  /** Starts the search for an opponent at once. */
  seek: boolean
  /** Opens a table for a friend at once. */
  friend: boolean
}

export function readLobbyAddress(search: string): LobbyAddress {
  const asked = new URLSearchParams(search)
  const room = Number(asked.get('room'))
  return {
    room: Number.isSafeInteger(room) && room > 0 ? room : null,
    cup: asked.get('cup') || null,
    seek: asksTo('again', asked) || asksTo('play', asked),
    friend: asksTo('friend', asked),
  }
}

/** Whether this history entry is opened for the first time. Returning to it from a game must not repeat the request. */
export function isFirstAsk(entry: string): boolean {
  // The first entry of every run has the same key, so the start time replaces it.
  const key = `lobby:${entry === 'default' ? performance.timeOrigin : entry}`
  try {
    if (sessionStorage.getItem(key)) return false
    sessionStorage.setItem(key, '1')
  } catch {
    // without session storage, the request is repeated each time
  }
  return true
}
