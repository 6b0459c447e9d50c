import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { useIsUntold } from '#/account/settingsSync'
import { activeSanction, useAccountStore, useActiveSanction } from '#/core/net/accountStore'

/** Whether nobody sees the user's card, because they have hidden it, or because of a restriction. */
export const isCardHidden = (): boolean =>
  usePrivacyStore.getState().paused || activeSanction(useAccountStore.getState().sanctions, 'around') !== null

export function useIsCardHidden(): boolean {
  const paused = usePrivacyStore((privacy) => privacy.paused)
  const sanction = useActiveSanction('around')
  return paused || sanction !== null
}

/** The sentence for a card that nobody sees, or that others still see until the server knows. Null: the card isn't hidden. */
export function useHiddenCardText(): 'privacy.paused.on' | 'privacy.paused.waits' | null {
  const isHidden = useIsCardHidden()
  const sanction = useActiveSanction('around')
  const isUntold = useIsUntold(PRIVACY.paused)
  if (!isHidden) return null
  return isUntold && !sanction ? 'privacy.paused.waits' : 'privacy.paused.on'
}
