import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { goldUseWatcher } from './goldUse'
import { usePrivacyStore } from './privacyStore'

/** Whether the user browsed invisibly at the last change. */
export const useInvisibleBrowsing = create(persisted((): { was: boolean } => ({ was: false }), { name: 'kv.invisible', scope: 'account' }))

export const watchInvisibleBrowsing = goldUseWatcher({
  memory: useInvisibleBrowsing,
  isChosen: () => usePrivacyStore.getState().invisible,
  stores: [usePrivacyStore],
  notice: { id: 'invisible', title: 'privacy.invisible.over', body: 'privacy.invisible.over.sub' },
})
