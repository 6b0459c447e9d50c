import { preloadSoundGroups } from '#/ui/sound/samples'

/** Gets the sounds of the games ready while nobody waits for them. */
export function preloadGameSounds(): void {
  const load = () => preloadSoundGroups(['game', 'sheet'])
  if ('requestIdleCallback' in window) requestIdleCallback(load, { timeout: 2000 })
  else setTimeout(load, 400)
}

/** A tab is about to open. */
export function onTabEnter(path: string): void {
  if (path === '/game') preloadGameSounds()
}
