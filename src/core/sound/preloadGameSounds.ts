import { whenIdle } from '#/lib/whenIdle'
import { preloadSoundGroups } from './samples'

/** Loads the sounds of the games in an idle moment. */
export function preloadGameSounds(): void {
  whenIdle(() => preloadSoundGroups(['game', 'sheet']))
}
