import { onceDrawn } from '#/lib/onceDrawn'
import { canPlayNow, getAudioContext, isSoundOn } from './engine'
import { RECIPES, type SfxName, type SfxOptions } from './recipes'

export type { SfxName }

/** When each effect last sounded, on the audio clock. */
const lastPlayed = new Map<SfxName, number>()

/** Where no frame comes, a sound isn't held back for longer: it would be heard late. */
const LONGEST_MS = 80

/** To make a sound takes a weak phone longer than a frame: what a tap has changed is seen before that. */
const painted = () =>
  new Promise<void>((resolve) => {
    onceDrawn(resolve)
    setTimeout(resolve, LONGEST_MS)
  })

/** Plays a named sound, or nothing: while its kind is switched off, the page is hidden, or it has only just sounded. */
export function playSfx(name: SfxName, options: SfxOptions = {}): void {
  const recipe = RECIPES[name]
  if (!recipe || !isSoundOn(recipe.category ?? 'game') || document.hidden) return
  const ctx = getAudioContext()
  if (!ctx || !canPlayNow(ctx)) return
  const now = ctx.currentTime
  if (recipe.spacing && now - (lastPlayed.get(name) ?? -Infinity) < recipe.spacing / 1000) return
  lastPlayed.set(name, now)
  void painted().then(() => {
    // Made for a page that was hidden meanwhile, it would be heard on the return.
    if (!document.hidden) recipe.play?.(ctx.currentTime + 0.01, options)
  })
}
