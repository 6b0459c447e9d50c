import { preloadGameSounds } from '#/ui/sound/preloadGameSounds'

/** A tab is about to open. */
export function onTabEnter(path: string): void {
  if (path !== '/game') return
  preloadGameSounds()
  void import('#/games/platform/hub/refreshHub').then(({ refreshGamesHub }) => refreshGamesHub()).catch(() => {})
}
