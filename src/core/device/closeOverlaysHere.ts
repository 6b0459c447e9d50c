import { overlaysHere } from './backStack'

/** Closes everything that lies open on the current screen, for a match that begins there. What is busy may stay open. */
export function closeOverlaysHere(): void {
  for (const { close } of overlaysHere().toReversed()) close()
}
