import { useLoad } from '#/core/net/reading/useLoad'
import { isGuest, useSessionStore } from '#/core/session/sessionStore'
import { useWalletStore } from '../walletStore'
import { syncWheel } from './wheelSpins'
import { freeSpinsLeft, useWheelStore } from './wheelStore'

/** How many free spins the user has left today. Null until the server has answered, because another phone may have used them. */
export function useFreeSpins(isShown: boolean): number | null {
  const gold = useWalletStore((wallet) => wallet.gold)
  const spins = useWheelStore((wheel) => freeSpinsLeft(wheel, gold))
  // A guest has no other phone.
  const isAlone = useSessionStore(isGuest)
  const { data: isRead } = useLoad(isShown && syncWheel, [], { refreshes: true })
  return isRead || isAlone ? spins : null
}
