import { usePrivacyStore } from '#/account/privacyStore'
import { activeSanction, useAccountStore, useActiveSanction } from '#/core/net/accountStore'

/** Whether nobody sees the user's card, because they have hidden it, or because of a restriction. */
export const isCardHidden = (): boolean =>
  usePrivacyStore.getState().paused || activeSanction(useAccountStore.getState().sanctions, 'around') !== null

export function useIsCardHidden(): boolean {
  const paused = usePrivacyStore((privacy) => privacy.paused)
  const sanction = useActiveSanction('around')
  return paused || sanction !== null
}
