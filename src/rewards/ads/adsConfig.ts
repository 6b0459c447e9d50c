// biome-ignore lint/style/noRestrictedImports: the random decisions must not be repeated in each render
import { useMemo } from 'react'
import { useNow } from '#/core/clock/useNow'
import { type Fields, fieldsOf, isMap, listOf, mapOf, numberOf } from '#/lib/readFields'
import { HOUR } from '#/lib/time'
import { useWalletStore } from '../walletStore'
import { useAdsConfigStore } from './adsConfigStore'

/** The server's ad configuration, evaluated for the current hour. Keys are slots. */
export interface AdsConfig {
  enabled: Record<string, boolean>
  rewards: Record<string, { dailyCap: number | null; reward: number }>
  /** Parameters of single slots, unchanged. */
  params: Record<string, Fields>
  gold: boolean
}

/** `random` returns a number in [0, 1). It decides about slots that only some of the users see. */
export function evaluateAdsConfig(doc: object | null, hour: number, random = Math.random): Omit<AdsConfig, 'gold'> {
  const config: Omit<AdsConfig, 'gold'> = { enabled: {}, rewards: {}, params: {} }
  for (const [slot, fields] of Object.entries(mapOf(fieldsOf(doc).slots, fieldsOf))) {
    const { enabled, chain, hours, share, reward, params } = fields
    const percent = numberOf(share) ?? 100
    config.enabled[slot] =
      enabled === true &&
      !!listOf(chain, 'string')?.length &&
      mapOf(hours, (isOn) => isOn)[hour] !== false &&
      (percent >= 100 || random() * 100 < percent)
    if (reward) {
      const { dailyCap, amount } = fieldsOf(reward)
      config.rewards[slot] = { dailyCap: numberOf(dailyCap), reward: numberOf(amount) ?? 0 }
    }
    if (isMap(params)) config.params[slot] = fieldsOf(params)
  }
  return config
}

/** The random decisions are repeated only when the document, the gold membership or the hour changes. */
export function useAdsConfig(): AdsConfig {
  const doc = useAdsConfigStore((ads) => ads.doc)
  const gold = useWalletStore((wallet) => wallet.gold)
  // In some time zones, the hour changes on a half or a quarter.
  const hour = new Date(useNow(HOUR / 4)).getHours()
  return useMemo(() => ({ ...evaluateAdsConfig(doc, hour), gold }), [doc, gold, hour])
}
