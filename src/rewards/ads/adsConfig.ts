// biome-ignore lint/style/noRestrictedImports: a draw that the compiler may not repeat
import { useMemo } from 'react'
import { serverNow } from '#/core/net/serverClock'
import { type Fields, fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { useWalletStore } from '../walletStore'
import { useAdsConfigStore } from './adsConfigStore'

/** What the server's document means right now, by the places for ads. */
export interface AdsConfig {
  enabled: Record<string, boolean>
  rewards: Record<string, { dailyCap: number | null; reward: number }>
  /** What only one place knows, as it came. */
  params: Record<string, Fields>
  gold: boolean
}

/** `random`: a draw from [0, 1) for places that only a share of people see. */
export function evaluateAdsConfig(doc: object | null, hour: number, random = Math.random): Omit<AdsConfig, 'gold'> {
  const config: Omit<AdsConfig, 'gold'> = { enabled: {}, rewards: {}, params: {} }
  for (const [slot, value] of Object.entries(fieldsOf(fieldsOf(doc).slots))) {
    const { enabled, chain, hours, share, reward, params } = fieldsOf(value)
    const percent = numberOf(share) ?? 100
    config.enabled[slot] =
      enabled === true &&
      !!listOf(chain, 'string')?.length &&
      fieldsOf(hours)[hour] !== false &&
      (percent >= 100 || random() * 100 < percent)
    if (reward) {
      const { dailyCap, amount } = fieldsOf(reward)
      config.rewards[slot] = { dailyCap: numberOf(dailyCap), reward: numberOf(amount) ?? 0 }
    }
    if (params && typeof params === 'object') config.params[slot] = fieldsOf(params)
  }
  return config
}

/** The draws of a screen hold while it is open: it asks anew only when the document or the membership changes. */
export function useAdsConfig(): AdsConfig {
  const doc = useAdsConfigStore((ads) => ads.doc)
  const gold = useWalletStore((wallet) => wallet.gold)
  return useMemo(() => ({ ...evaluateAdsConfig(doc, new Date(serverNow()).getHours()), gold }), [doc, gold])
}
