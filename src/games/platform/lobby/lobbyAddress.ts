import { asksTo } from '#/core/net/onlyShows'

/** What the address of a lobby asks for. */
export interface LobbyAddress {
  /** A table at which the person sits, or is called to sit. */
  room: number | null
  cup: string | null
  /** An opponent is looked for at once. */
  seek: boolean
  /** A table for a friend is opened at once. */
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

/** Whether the history's entry asks for the first time: who comes back to it from a game asks for nothing. */
export function isFirstAsk(entry: string): boolean {
  // The first entry of every run has the same name.
  const key = `lobby:${entry === 'default' ? performance.timeOrigin : entry}`
  try {
    if (sessionStorage.getItem(key)) return false
    sessionStorage.setItem(key, '1')
  } catch {
    // without that storage it is asked for each time
  }
  return true
}
