import type { StoreApi } from 'zustand'
import { areStoresResetting } from '#/core/storage/persistedStore'
import { useWalletStore } from '#/rewards/walletStore'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'

const NOTICE_MS = 8000

interface GoldUse {
  /** Whether it worked at the last change. Stored, because Gold may end while the app is closed. */
  memory: Pick<StoreApi<{ was: boolean }>, 'getState' | 'setState'>
  /** Whether the user has chosen it, with or without Gold. */
  isChosen: () => boolean
  /** The stores that contain the choice. */
  stores: readonly Pick<StoreApi<unknown>, 'subscribe'>[]
  notice: Parameters<typeof showAlertText>[0]
}

/**
 * Returns a function that starts watching. From then on, the user is told when something that they have chosen ends with their Gold. The
 * choice itself stays.
 */
export function goldUseWatcher({ memory, isChosen, stores, notice }: GoldUse): () => void {
  let watching = false
  const showEnd = () => showAlertText({ tone: 'gold', ms: NOTICE_MS, ...notice })
  function followMembership(): void {
    // The next user hasn't lost any Gold.
    if (areStoresResetting()) return
    const is = isChosen() && useWalletStore.getState().gold
    if (is === memory.getState().was) return
    memory.setState({ was: is })
    if (isChosen() && !is) whenFree('result', showEnd)
  }
  return () => {
    followMembership()
    if (watching) return
    watching = true
    for (const { subscribe } of [...stores, useWalletStore]) subscribe(followMembership)
  }
}
