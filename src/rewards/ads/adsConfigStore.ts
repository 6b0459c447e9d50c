import { create } from 'zustand'
import { distributionChannel } from '#/core/device/distribution'
import { apiRequest } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { persisted } from '#/lib/persistedStore'
import { isMap } from '#/lib/readFields'
import { anything, mapped, number, orNull, shaped } from '#/lib/shapes'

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
    { name: 'kv.ads', whose: 'user', version: 1, spare: true, read: shaped({ doc: orNull(mapped(anything)), fetchedAt: orNull(number) }) },
  ),
)

/** Returns false if there was no response. The last configuration then stays. */
export async function loadAdsConfig(): Promise<boolean> {
  const reply = await apiRequest(`/ads/config?channel=${distributionChannel()}`).catch(() => null)
  if (!isMap(reply)) return false
  useAdsConfigStore.getState().set(reply)
  return true
}
