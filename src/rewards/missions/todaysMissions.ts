import { serverDayKey } from '#/core/clock/serverDay'
import { useUnreadTotal } from '#/core/unread/unreadStore'
import { useAdsConfig } from '../ads/adsConfig'
import type { Reward } from '../reward'
import { dailyChestRewards, type Mission, pickDailyMissions } from './missions'
import { isDoneToday, useMissionsStore } from './missionsStore'

interface TodaysMissions {
  missions: readonly Mission[]
  done: number
  /** The content of the chest that opens when all missions are done. Empty once the chest has been opened. */
  chest: readonly Reward[]
  /** All missions are done, and the chest hasn't been opened yet. */
  chestWaits: boolean
  /** How many rewards can be claimed now, including the chest. */
  ready: number
}

/** Today's missions from the server; until it has sent them, from the built-in list. */
export function useTodaysMissions(): TodaysMissions {
  const { key, server, progress, sent, ready, claim, chestOpen } = useMissionsStore()
  const hasUnread = useUnreadTotal() > 0
  const { enabled, gold } = useAdsConfig()
  const withAd = !gold && enabled['missions.ad.daily'] === true
  const missions = server?.today ?? pickDailyMissions(key || serverDayKey(), withAd, hasUnread)
  const done = missions.filter((mission) => isDoneToday(mission, { progress, sent, ready })).length
  const chestWaits = missions.length > 0 && done === missions.length && !chestOpen
  const chest = chestOpen ? [] : (server?.chest.rewards ?? dailyChestRewards(gold))
  return { missions, done, chest, chestWaits, ready: claim.length + Number(chestWaits) }
}
