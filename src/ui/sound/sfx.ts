import { getAudioContext, isSoundOn } from './engine'
import { RECIPES, type SfxName, type SfxOptions } from './recipes'

export type { SfxName }

/** When each effect last sounded, on the audio clock. */
const lastPlayed = new Map<SfxName, number>()

/** Plays a named sound, or nothing: while its kind is switched off, the page is hidden, or it has only just sounded. */
export function playSfx(name: SfxName, options: SfxOptions = {}): void {
  const recipe = RECIPES[name]
  if (!recipe || !isSoundOn(recipe.category ?? 'game') || document.hidden) return
  const now = getAudioContext()?.currentTime
  if (now === undefined) return
  if (recipe.spacing && now - (lastPlayed.get(name) ?? -Infinity) < recipe.spacing / 1000) return
  lastPlayed.set(name, now)
  recipe.play?.(now + 0.01, options)
}
