import { type AdNetwork, adsAvailable, preloadAd } from '#/core/device/adNetworks'
import { readText } from '#/core/storage/storedText'
import { adSettings } from './adSettings'

interface AdUnit {
  network: AdNetwork
  id: string
}

const { adivery, tapsell, tapsellTest } = adSettings
const second = tapsell.rewarded && readText('kv.ads.test') === '1' ? tapsellTest : tapsell

/** The ad networks, in the order in which they are tried. Those without an id are skipped. */
const unitsOf = (kind: 'rewarded' | 'interstitial'): AdUnit[] =>
  [
    { network: 'adivery' as const, id: adivery[kind] },
    { network: 'tapsell' as const, id: second[kind] },
  ].filter(({ id }) => id)

export const REWARDED_UNITS = unitsOf('rewarded')
export const INTERSTITIAL_UNITS = unitsOf('interstitial')

/** The ad units that work on this phone. If there are none, rewards are given without a video. */
export const playableUnits = (): AdUnit[] => REWARDED_UNITS.filter(({ network }) => adsAvailable(network))

/** The name of a placement in the configuration and in reports. */
export const slotKeyOf = (placement: string): string => placement.replaceAll('_', '.')

/** Preloads videos. Returns true if one is ready, or if none is needed. */
export async function preloadRewarded(): Promise<boolean> {
  const units = playableUnits()
  const ready = await Promise.all(units.map(({ id, network }) => preloadAd(id, true, network)))
  return !units.length || ready.includes(true)
}

/** Preloads videos for a screen on which the user is likely to start one. */
export const warmRewarded = (): void => void preloadRewarded()
