import { apiRequest } from '#/core/net/request/apiClient'
import { createBeacon } from '#/core/net/writing/beacon'
import { useWalletStore } from '#/rewards/walletStore'
import { PRIVACY, usePrivacyStore } from './privacyStore'
import { ensureSettingSent } from './settingsSync'

interface ViewBeaconOptions<Item> {
  path: string
  idOf: (item: Item) => number
  onSent?: (items: readonly Item[], response: unknown) => unknown
}

/** Reports what the user has looked at, in batches. Unless they browse invisibly, its owner learns who it was. */
export function createViewBeacon<Item>({ path, idOf, onSent }: ViewBeaconOptions<Item>) {
  const beacon = createBeacon<Item>({
    idOf,
    async send(items) {
      await ensureSettingSent(PRIVACY.invisible)
      // `keepalive` sends the request even if the app is closed right after it.
      const options = { method: 'POST', json: { ids: items.map(idOf) }, keepalive: true, fireAndForget: true } as const
      const response = await apiRequest(path, options)
      onSent?.(items, response)
    },
  })
  // If a view made while invisible were sent later, it would include the user's name.
  usePrivacyStore.subscribe(({ invisible }, before) => {
    if (before.invisible && !invisible) beacon.discardItems()
  })
  // Browsing invisibly ends with Gold.
  useWalletStore.subscribe(({ gold }, before) => {
    if (before.gold && !gold && usePrivacyStore.getState().invisible) beacon.discardItems()
  })
  return beacon
}
