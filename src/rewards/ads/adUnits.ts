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

/** The ids of units whose video is ready. */
const ready = new Set<string>()

/** The ad units that work on this phone, those with a video first. If there are none, rewards are given without a video. */
export const playableUnits = (): AdUnit[] =>
  REWARDED_UNITS.filter(({ network }) => adsAvailable(network)).sort((a, b) => Number(ready.has(b.id)) - Number(ready.has(a.id)))

/** The name of a placement in the configuration and in reports. */
export const slotKeyOf = (placement: string): string => placement.replaceAll('_', '.')

async function preloadUnit({ id, network }: AdUnit): Promise<true> {
  ready.delete(id)
  if (!(await preloadAd(id, true, network))) throw new Error(`no video from ${network}`)
  ready.add(id)
  return true
}

/** Preloads videos. Returns true as soon as one is ready, or if none is needed. */
export async function preloadRewarded(): Promise<boolean> {
  const units = playableUnits()
  return !units.length || Promise.any(units.map(preloadUnit)).catch(() => false)
}

/** Preloads videos for a screen on which the user is likely to start one. */
export const warmRewarded = (): void => void preloadRewarded()
