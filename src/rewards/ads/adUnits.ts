import { type AdNetwork, adsAvailable, preloadAd } from '#/core/device/adNetworks'
import { readText } from '#/lib/storedText'
import { adSettings } from './adSettings'

interface AdUnit {
  network: AdNetwork
  id: string
}

const { adivery, tapsell, tapsellTest } = adSettings
const second = tapsell.rewarded && readText('kv.ads.test') === '1' ? tapsellTest : tapsell

/** The networks in the order in which they are asked. One without an id isn't. */
const unitsOf = (kind: 'rewarded' | 'interstitial'): AdUnit[] =>
  [
    { network: 'adivery' as const, id: adivery[kind] },
    { network: 'tapsell' as const, id: second[kind] },
  ].filter(({ id }) => id)

export const REWARDED_UNITS = unitsOf('rewarded')
export const INTERSTITIAL_UNITS = unitsOf('interstitial')

/** The units that this phone can play. None: the app runs without ad networks, and a reward needs no video. */
export const playableUnits = (): AdUnit[] => REWARDED_UNITS.filter(({ network }) => adsAvailable(network))

/** How the configuration and the reports call a placement. */
export const slotKeyOf = (placement: string): string => placement.replaceAll('_', '.')

/** Gets videos ready. True when one is, and where none is needed. */
export async function preloadRewarded(): Promise<boolean> {
  const units = playableUnits()
  const ready = await Promise.all(units.map(({ id, network }) => preloadAd(id, true, network)))
  return !units.length || ready.includes(true)
}

/** Begins early, for a screen on which somebody may soon ask for a video. */
export const warmRewarded = (): void => void preloadRewarded()
