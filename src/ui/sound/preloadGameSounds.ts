import { preloadSoundGroups } from './samples'

/** Loads the sounds of the games in an idle moment. */
export function preloadGameSounds(): void {
  const load = () => preloadSoundGroups(['game', 'sheet'])
  if ('requestIdleCallback' in window) requestIdleCallback(load, { timeout: 2000 })
  else setTimeout(load, 400)
}
