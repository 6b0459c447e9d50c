import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { distributionChannel } from '#/core/device/distribution'
import { apiRequest } from '#/core/net/request/apiClient'
import { persisted } from '#/core/storage/persistedStore'
import { isMap } from '#/lib/readFields'
import { fields, nullable, number, record, unknown } from '#/lib/schema'

interface AdsConfigState {
  /** The server's configuration of all ad slots, unchanged. If null, all slots are empty. */
  doc: Record<string, unknown> | null
  fetchedAt: number | null
  set: (doc: Record<string, unknown>) => void
}

/** Persisted, so that the first screen of the next start has it. */
export const useAdsConfigStore = create<AdsConfigState>()(
  persisted(
    (set): AdsConfigState => ({
      doc: null,
      fetchedAt: null,
      set: (doc) => set({ doc, fetchedAt: serverNow() }),
    }),
    {
      name: 'kv.ads',
      scope: 'user',
      version: 1,
      isCache: true,
      read: fields({ doc: nullable(record(unknown)), fetchedAt: nullable(number) }),
    },
  ),
)

/** Returns false if there was no response. The last configuration then stays. */
export async function loadAdsConfig(): Promise<boolean> {
  const response = await apiRequest(`/ads/config?channel=${distributionChannel()}`, { reads: [] }).catch(() => null)
  if (!isMap(response)) return false
  useAdsConfigStore.getState().set(response)
  return true
}
