import { useEffect } from 'react'
import { leaveScreen } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { openRewardCards } from './rewardCards'

/** The route of the reward cards. Opens the best card above the previous screen. */
export function RewardsRedirect() {
  const navigate = useNavigate()
  useEffect(() => {
    openRewardCards()
    leaveScreen(() => navigate('/messages', { replace: true }))
  }, [navigate])
  return null
}
