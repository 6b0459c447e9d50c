import { adsAvailable, playAd, preloadAd } from '#/core/device/adNetworks'
import { GAME_HOMES } from '#/games/platform/games'
import { isInBackground } from '#/lib/foreground'
import { isPathWithin } from '#/lib/isPathWithin'
import { numberOf } from '#/lib/readFields'
import { recordAdEvent } from '#/rewards/ads/adEvents'
import { adGapOpen, useAdGapStore } from '#/rewards/ads/adGapStore'
import { offerAdRest } from '#/rewards/ads/adRest'
import type { AdsConfig } from '#/rewards/ads/adsConfig'
import { INTERSTITIAL_UNITS } from '#/rewards/ads/adUnits'
import { canInterrupt } from '#/ui/navigation/interruptions/whenFree'

const SLOT = 'game.exit.interstitial'

/** Moving between these paths doesn't count as leaving, so nobody sees an ad when they enter a game. */
const GAME_AREA_PATHS = ['/game', '/games', ...GAME_HOMES, '/shop', '/wheel', '/tournaments', '/cup', '/challenges', '/ranking']

export const isGameArea = (path: string): boolean => GAME_AREA_PATHS.some((place) => isPathWithin(path, place))

/** An ad has loaded, and waits until the user leaves the games. */
let isReady = false

/** The server's limits. Null if the user gets no ads here, or no more today. */
function limitsOf({ params, enabled, gold }: AdsConfig) {
  const limits = params[SLOT]
  if (gold || !enabled[SLOT] || !limits || !adsAvailable()) return null
  return adGapOpen(useAdGapStore.getState(), numberOf(limits.dailyCap), 0) ? limits : null
}

/** Call it while the user is in the games. An ad that loaded only afterwards would cover what they do next. */
export async function loadGameExitAd(config: AdsConfig): Promise<void> {
  const unit = INTERSTITIAL_UNITS[0]
  if (!unit || isReady || !limitsOf(config)) return
  isReady = await preloadAd(unit.id, false, unit.network)
  if (!isReady) recordAdEvent(SLOT, 'no_fill', unit.network, unit.id)
}

/** Shows an ad to a user who has left the games, if the server's limits allow one. `dwellMs`: how long they were there. */
export async function showGameExitInterstitial(config: AdsConfig, dwellMs = Number.POSITIVE_INFINITY): Promise<void> {
  const limits = limitsOf(config)
  const unit = INTERSTITIAL_UNITS[0]
  if (!limits || !unit || !isReady || dwellMs < (numberOf(limits.minDwellSec) ?? 0) * 1000) return
  if (!adGapOpen(useAdGapStore.getState(), null, numberOf(limits.cooldownSec))) return
  if (isInBackground() || !canInterrupt()) return
  isReady = false
  const from = performance.now()
  // biome-ignore lint/plugin: nothing has been awaited yet
  const { completed, reason } = await playAd(unit.id, false, unit.network)
  // An ad that was closed early has been shown, too.
  const isShown = completed || !reason
  recordAdEvent(SLOT, isShown ? 'impression' : 'no_fill', unit.network, unit.id)
  if (!isShown) return
  useAdGapStore.getState().mark()
  offerAdRest(numberOf(limits.restEvery) ?? 0, useAdGapStore.getState().seen, performance.now() - from)
}
