import { foregroundTimeout } from '#/lib/whileForeground'
import { nativePlugin } from './nativeShell'

export type AdNetwork = 'adivery' | 'tapsell'

/** `completed`: watched to the end. Neither that nor a reason: closed early. With a reason: no video was shown. */
interface AdOutcome {
  completed: boolean
  reason?: string
}

interface AdPlugin {
  preload: (options: Record<string, string | boolean>) => Promise<{ ready?: boolean }>
  play: (options: Record<string, string | boolean>) => Promise<AdOutcome>
}

const NETWORKS: Record<AdNetwork, { plugin: string; placementKey: string }> = {
  adivery: { plugin: 'AdiveryAds', placementKey: 'placementId' },
  tapsell: { plugin: 'TapsellAds', placementKey: 'zoneId' },
}

const PRELOAD_MS = 15_000
const PLAY_MS = 100_000

const adPlugin = (network: AdNetwork) => nativePlugin<AdPlugin>(NETWORKS[network].plugin)

const placement = (network: AdNetwork, id: string, rewarded: boolean) => ({ [NETWORKS[network].placementKey]: id, rewarded })

/**
 * Returns the plugin's result, or null if it fails or takes too long. The timeout pauses while the app is in the background, for example
 * during a phone call. It doesn't stop the plugin.
 */
async function answerWithin<T>(ms: number, answer: Promise<T>): Promise<T | null> {
  let cancel = () => {}
  const late = new Promise<null>((resolve) => {
    cancel = foregroundTimeout(() => resolve(null), ms)
  })
  try {
    return await Promise.race([answer, late])
  } catch {
    return null
  } finally {
    cancel()
  }
}

export const adsAvailable = (network: AdNetwork = 'adivery'): boolean => adPlugin(network) !== null

/** Whether a video is ready to play. */
export async function preloadAd(id: string, rewarded = true, network: AdNetwork = 'adivery'): Promise<boolean> {
  const plugin = adPlugin(network)
  return !!plugin && (await answerWithin(PRELOAD_MS, plugin.preload(placement(network, id, rewarded))))?.ready === true
}

export async function playAd(id: string, rewarded = true, network: AdNetwork = 'adivery'): Promise<AdOutcome> {
  const plugin = adPlugin(network)
  if (!plugin) return { completed: false, reason: 'no-plugin' }
  return (await answerWithin(PLAY_MS, plugin.play(placement(network, id, rewarded)))) ?? { completed: false, reason: 'timeout' }
}
