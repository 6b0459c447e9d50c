import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { leaveScreen } from '#/core/device/backStack'
import { openRewardCards } from './rewardCards'

/** The address of the prize cards: the best of them, over the page that lies below. */
export function ToRewards() {
  const navigate = useNavigate()
  useEffect(() => {
    openRewardCards()
    leaveScreen(() => navigate('/messages', { replace: true }))
  }, [navigate])
  return null
}
