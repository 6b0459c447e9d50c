import { useEffect } from 'react'
import { haptic } from '#/core/device/haptics'
import { useSheetTurn } from '#/core/interruptions/turns'
import { useSessionStore } from '#/core/net/sessionStore'
import { useLoad } from '#/core/net/useLoad'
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

  const next = active && open === null && !giftsWait ? firstNewRewardCard(cards) : null
  const isTurn = useSheetTurn('reward', next !== null || open !== null)
  const id = isTurn && next ? next.id : null
  useEffect(() => {
    if (id === null) return
    haptic('select')
    show(id)
  }, [id, show])
  return null
}
