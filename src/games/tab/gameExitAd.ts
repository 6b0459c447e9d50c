import { adsAvailable, playAd, preloadAd } from '#/core/device/adNetworks'
import { GAME_HOMES } from '#/games/platform/games'
import { isPathWithin } from '#/lib/isPathWithin'
import { numberOf } from '#/lib/readFields'
import { recordAdEvent } from '#/rewards/ads/adEvents'
import { adGapOpen, useAdGapStore } from '#/rewards/ads/adGapStore'
import { offerAdRest } from '#/rewards/ads/adRest'
import type { AdsConfig } from '#/rewards/ads/adsConfig'
import { INTERSTITIAL_UNITS } from '#/rewards/ads/adUnits'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { canInterrupt } from '#/ui/navigation/interruptions/whenFree'

const SLOT = 'game.exit.interstitial'

/** Moving between these paths doesn't count as leaving, so nobody sees an ad when they enter a game. */
const GAME_AREA_PATHS = ['/game', '/games', ...GAME_HOMES, '/wheel', '/tournaments', '/cup', '/challenges']

export const isGameArea = (path: string): boolean => GAME_AREA_PATHS.some((place) => isPathWithin(path, place))

/** Shows an ad to a user who has left the games, if the server's limits allow one. `dwellMs`: how long they were there. */
export async function showGameExitInterstitial(config: AdsConfig, dwellMs = Number.POSITIVE_INFINITY): Promise<void> {
  const limits = config.params[SLOT]
  if (config.gold || !config.enabled[SLOT] || !limits || !adsAvailable()) return
  if (dwellMs < (numberOf(limits.minDwellSec) ?? 0) * 1000) return
  if (!adGapOpen(useAdGapStore.getState(), numberOf(limits.dailyCap), numberOf(limits.cooldownSec))) return
  const unit = INTERSTITIAL_UNITS[0]
  if (!unit) return

  // Loading takes seconds. If the user is busy by then, the ad is for the next time.
  const isStillHere = guardNavigation()
  const isReady = await preloadAd(unit.id, false, unit.network)
  if (!isReady) return recordAdEvent(SLOT, 'no_fill', unit.network, unit.id)
  if (!isStillHere() || !canInterrupt()) return
  const from = performance.now()
  const { completed } = await playAd(unit.id, false, unit.network)
  recordAdEvent(SLOT, completed ? 'impression' : 'no_fill', unit.network, unit.id)
  if (!completed) return
  useAdGapStore.getState().mark()
  void preloadAd(unit.id, false, unit.network)
  offerAdRest(numberOf(limits.restEvery) ?? 0, useAdGapStore.getState().seen, performance.now() - from)
}
