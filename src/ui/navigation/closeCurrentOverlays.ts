import { currentOverlays } from './backStack'

/** Closes everything that is open on the current screen, because a match begins there. Overlays that are busy may stay open. */
export function closeCurrentOverlays(): void {
  for (const { close } of currentOverlays().toReversed()) close()
}
