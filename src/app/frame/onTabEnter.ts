/** Loads what a tab needs just before it opens. */
export function onTabEnter(path: string): void {
  if (path !== '/game') return
  void import('#/core/sound/preloadGameSounds').then(({ preloadGameSounds }) => preloadGameSounds()).catch(() => {})
  void import('#/games/platform/hub/refreshHub').then(({ refreshGamesHub }) => refreshGamesHub()).catch(() => {})
}
