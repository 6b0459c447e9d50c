import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'react-router'
import { usePlayedMatch } from '#/games/platform/match/playedMatch'
import { whileForeground } from '#/lib/whileForeground'
import { useAdsConfig } from '#/rewards/ads/adsConfig'
import { isGameArea, loadGameExitAd, showGameExitInterstitial } from './gameExitAd'

/** Notices when the user leaves the games, where the app may show an ad. */
export function GameExitWatch() {
  const inside = isGameArea(useLocation().pathname)
  const config = useAdsConfig()
  const spentMs = useRef(0)
  /** Still true when the effect below runs, although the match has just left the screen. */
  const leavesMatch = usePlayedMatch(({ id, slow }) => id !== null && !slow)
  const showExitAd = useEffectEvent((dwell: number) => {
    // The clock of the match runs on, for example while the user looks at the opponent's profile.
    if (!leavesMatch) void showGameExitInterstitial(config, dwell)
  })
  useEffect(() => {
    if (inside) void loadGameExitAd(config)
  }, [inside, config])
  useEffect(() => {
    if (inside)
      return whileForeground(() => {
        const from = performance.now()
        return () => {
          spentMs.current += performance.now() - from
        }
      })
    if (spentMs.current) showExitAd(spentMs.current)
    spentMs.current = 0
  }, [inside])
  return null
}
