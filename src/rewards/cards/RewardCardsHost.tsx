import { useEffect } from 'react'
import { haptic } from '#/core/device/haptics'
import { useLoad } from '#/core/net/reading/useLoad'
import { useSessionStore } from '#/core/session/sessionStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useUnseenGiftsStore, waitingGifts } from '../gifts/giftInventory'
import { firstNewRewardCard, loadRewardCards, useRewardCardsStore } from './rewardCards'

/**
 * Loads the reward cards on the main pages, and opens a new one when no other interruption is open. Gifts that the user hasn't unwrapped
 * yet come first.
 */
export function RewardCardsHost({ active }: { active: boolean }) {
  const { cards, open, show } = useRewardCardsStore()
  const giftsWait = useUnseenGiftsStore((gifts) => waitingGifts(gifts).length > 0)
  const userId = useSessionStore((session) => session.userId)
  useLoad(active && userId && (() => loadRewardCards()), [userId])

  const id = active && open === null && !giftsWait ? firstNewRewardCard(cards)?.id : undefined
  useEffect(() => {
    if (id === undefined) return
    return whenFree('reward', () => {
      haptic('select')
      show(id)
    })
  }, [id, show])
  return null
}
