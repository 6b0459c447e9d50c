import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { useIsSettingPending } from '#/account/settingsSync'
import { activeSanction, useAccountStore, useActiveSanction } from '#/core/access/accountStore'

/** Whether nobody sees the user's card, because they have hidden it, or because of a restriction. */
export const isCardHidden = (): boolean =>
  usePrivacyStore.getState().paused || activeSanction(useAccountStore.getState().sanctions, 'around') !== null

/**
 * The sentence for a card that nobody sees, or that will be hidden. Null: the card is visible. Until the server has the user's latest choice,
 * the previous one applies.
 */
export function useHiddenCardText(): 'privacy.paused.on' | 'privacy.paused.waits' | null {
  const paused = usePrivacyStore((privacy) => privacy.paused)
  const sanction = useActiveSanction('around')
  const isUntold = useIsSettingPending(PRIVACY.paused)
  if (sanction || paused !== isUntold) return 'privacy.paused.on'
  return paused ? 'privacy.paused.waits' : null
}
