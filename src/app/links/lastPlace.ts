import { serverNow } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'
import { readText, removeText } from '#/core/storage/storedText'

/** While the app is in the background: until when it reopens a page, and the page's path. */
export const PLACE_KEY = 'kv.place'

/**
 * After Android has ended the app, the user continues where they were. A link or notification that starts the app opens its page instead. The
 * entry is removed first, in case its page ends the app.
 */
export function reopenLastPlace(): void {
  const [until, place] = readText(PLACE_KEY)?.split(' ') ?? []
  removeText(PLACE_KEY)
  if (hasSession() && serverNow() < Number(until)) history.replaceState(null, '', place)
}
