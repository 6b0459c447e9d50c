import { afterPaint } from '#/lib/afterPaint'
import { canPlayNow, getAudioContext, isSoundOn } from './engine'
import { RECIPES, type SfxName, type SfxOptions } from './recipes'

export type { SfxName }

/** The time when each effect was last played, on the audio clock. */
const lastPlayed = new Map<SfxName, number>()

/** If no frame is drawn, a sound waits no longer than this, because it would be heard too late. */
const MAX_MS = 80

/**
 * Waits for the next paint. Creating a sound takes a weak phone longer than a frame, and the result of a tap must be visible before that.
 */
const waitForPaint = () =>
  new Promise<void>((resolve) => {
    afterPaint(resolve)
    setTimeout(resolve, MAX_MS)
  })

/** Plays the effect with this name. Does nothing if its category is off, the page is hidden, or it was played only just before. */
export function playSfx(name: SfxName, options: SfxOptions = {}): void {
  const recipe = RECIPES[name]
  if (!recipe || ![recipe.category ?? 'game'].flat().every(isSoundOn) || document.hidden) return
  const ctx = getAudioContext()
  if (!ctx || !canPlayNow(ctx)) return
  const now = ctx.currentTime
  if (recipe.spacing && now - (lastPlayed.get(name) ?? -Infinity) < recipe.spacing / 1000) return
  lastPlayed.set(name, now)
  void waitForPaint().then(() => {
    // If the page was hidden meanwhile, the sound would be heard when the user returns.
    if (!document.hidden) recipe.play?.(ctx.currentTime + 0.01, options)
  })
}
