import { isActionLink } from '#/core/links/isReadOnlyLink'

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

export function parseLobbyAddress(search: string): LobbyAddress {
  const query = new URLSearchParams(search)
  const room = Number(query.get('room'))
  return {
    room: Number.isSafeInteger(room) && room > 0 ? room : null,
    cup: query.get('cup') || null,
    seek: isActionLink('again', query) || isActionLink('play', query),
    friend: isActionLink('friend', query),
  }
}

/** Whether this history entry is opened for the first time. Returning to it from a game must not repeat the request. */
export function isFirstVisit(entry: string): boolean {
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
