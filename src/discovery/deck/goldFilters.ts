import { create } from 'zustand'
import { goldUseWatcher } from '#/account/goldUse'
import { getFlavor } from '#/core/access/flavor'
import { persisted } from '#/core/storage/persistedStore'
import { useDeckFiltersStore } from './deckFiltersStore'
import { useDiscoveryStore } from './discoveryStore'

/** Whether filters or a place that need Gold applied at the last change. */
export const useGoldFilters = create(persisted((): { was: boolean } => ({ was: false }), { name: 'kv.goldFilters', scope: 'account' }))

function hasGoldFilters(): boolean {
  const { gender, presence } = useDeckFiltersStore.getState().filters
  const isChosen = gender !== 'all' || presence !== 'all' || useDiscoveryStore.getState().scope.mode !== 'country'
  return isChosen && getFlavor().around
}

/** Once the filters have ended, the next cards are spent on people whom the user had filtered out. */
export const watchGoldFilters = goldUseWatcher({
  memory: useGoldFilters,
  isChosen: hasGoldFilters,
  stores: [useDeckFiltersStore, useDiscoveryStore],
  notice: { id: 'gold-filters', title: 'filter.over', body: 'filter.over.sub' },
})
