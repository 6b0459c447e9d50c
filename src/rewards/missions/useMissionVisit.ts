/*
 * Syncs the missions for their screen and shows one shared win for the gold days of newly approved
 * ones. The hook watches the store's justApproved list, so a change there starts the celebration,
 * whichever call made it.
 */
import { useEffect } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { useLoad } from '#/core/net/reading/useLoad'
import { useWinStore } from '../celebrations/winStore'
import { useWalletStore } from '../walletStore'
import { grantApproved } from './localMissions'
import { missionById } from './missions'
import { syncMissions } from './missionsApi'
import { useMissionsStore } from './missionsStore'

/** Celebrates the gold days from all accepted missions together. */
function celebrateApproved(ids: readonly string[]): void {
  const { server, seenApproved } = useMissionsStore.getState()
  seenApproved()
  const known = [...(server?.once ?? []), ...(server?.cooldown ?? [])]
  // The server's entry for a mission goes before that of missionById, and an id found in neither
  // adds no reward.
  const rewards = ids.flatMap((id) => (known.find((mission) => mission.id === id) ?? missionById(id))?.reward ?? [])
  const days = rewards.reduce((sum, { kind, amount = 0 }) => sum + (kind === 'goldDays' ? amount : 0), 0)
  const until = useWalletStore.getState().goldUntil
  // Missions with 3 and 4 gold days show as 7, but only while the wallet's gold still runs by the
  // server's clock.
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
