import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'react-router'
import { useAdsConfig } from '#/rewards/ads/adsConfig'
import { isGameArea, showGameExitInterstitial } from './gameExitAd'

/** Notices when the user leaves the games, where the app may show an ad. */
export function GameExitWatch() {
  const inside = isGameArea(useLocation().pathname)
  const config = useAdsConfig()
  const enteredAt = useRef(0)
  const leave = useEffectEvent((dwell: number) => showGameExitInterstitial(config, dwell))
  useEffect(() => {
    if (inside) enteredAt.current = performance.now()
    else if (enteredAt.current) {
      void leave(performance.now() - enteredAt.current)
      enteredAt.current = 0
    }
  }, [inside])
  return null
}
