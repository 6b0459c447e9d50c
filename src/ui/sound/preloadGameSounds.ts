import { preloadSoundGroups } from './samples'

/** Gets the sounds of the games ready while nobody waits for them. */
export function preloadGameSounds(): void {
  const load = () => preloadSoundGroups(['game', 'sheet'])
  if ('requestIdleCallback' in window) requestIdleCallback(load, { timeout: 2000 })
  else setTimeout(load, 400)
}
