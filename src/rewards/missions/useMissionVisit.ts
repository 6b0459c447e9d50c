import { useEffect } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useLoad } from '#/core/net/useLoad'
import { useWinStore } from '../celebrations/winStore'
import { grantRewards } from '../grantRewards'
import { pulseWalletChip } from '../walletFlight'
import { useWalletStore } from '../walletStore'
import { missionById } from './missions'
import { syncMissions } from './missionsApi'
import { useMissionsStore } from './missionsStore'

/** Without a server, pays the missions that this phone has accepted. */
function grantApproved(): void {
  const accepted = useMissionsStore.getState().settle()
  if (!accepted.length) return
  for (const id of accepted) grantRewards(missionById(id)?.reward ?? [])
  pulseWalletChip('coin')
  pulseWalletChip('gem')
  haptic('reward')
}

/** Celebrates the gold days from all accepted missions together. */
function celebrateApproved(ids: readonly string[]): void {
  const { server, seenApproved } = useMissionsStore.getState()
  seenApproved()
  const known = [...(server?.once ?? []), ...(server?.cooldown ?? [])]
  const rewards = ids.flatMap((id) => (known.find((mission) => mission.id === id) ?? missionById(id))?.reward ?? [])
  const days = rewards.reduce((sum, { kind, amount = 0 }) => sum + (kind === 'goldDays' ? amount : 0), 0)
  const until = useWalletStore.getState().goldUntil
  if (days > 0 && until && until > serverNow()) useWinStore.getState().show({ kind: 'gift-gold', days, until })
}

/** Reloads the missions when their screen opens, and each time the user returns to it. */
export function useMissionVisit(): void {
  const approved = useMissionsStore((missions) => missions.justApproved)
  const refreshMissions = () => {
    grantApproved()
    return syncMissions()
  }
  useLoad(refreshMissions, [], { refreshes: true })
  useEffect(() => {
    if (approved.length) celebrateApproved(approved)
  }, [approved])
}
