import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { useWalletStore } from '#/rewards/walletStore'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { usePrivacyStore } from './privacyStore'

const NOTICE_MS = 8000

/** Whether the user browsed invisibly at the last change. Stored, because Gold may end while the app is closed. */
export const useInvisibleBrowsing = create(persisted((): { was: boolean } => ({ was: false }), { name: 'kv.invisible', scope: 'account' }))

const showEndAlert = () =>
  showAlertText({ id: 'invisible', title: 'privacy.invisible.over', body: 'privacy.invisible.over.sub', tone: 'gold', ms: NOTICE_MS })

function followMembership(): void {
  const { invisible } = usePrivacyStore.getState()
  const is = invisible && useWalletStore.getState().gold
  if (is === useInvisibleBrowsing.getState().was) return
  useInvisibleBrowsing.setState({ was: is })
  if (invisible && !is) whenFree('result', showEndAlert)
}

let watching = false

/** Tells the user when browsing invisibly ends with their Gold. The setting itself stays on. */
export function watchInvisibleBrowsing(): void {
  followMembership()
  if (watching) return
  watching = true
  usePrivacyStore.subscribe(followMembership)
  useWalletStore.subscribe(followMembership)
}
