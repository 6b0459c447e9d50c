import type { Bilingual } from '#/core/i18n/locale'
import { mergeRewards, type Reward, rewardWorth } from '../reward'
import { type Mission, missionLocked } from './missions'
import { cooldownLeft, type MissionStatus, missionStatus, type useMissionsStore } from './missionsStore'

/** A mission with the state that its tile or row shows. */
export interface MissionCard {
  mission: Mission
  status: MissionStatus
  progress: number
  /** Milliseconds until it is available again. */
  cooling: number
  /** `open`: a tap claims the reward. `offline`: the server can't be reached. `sending`: the claim has no response yet. Null: no reward waits. */
  claim: 'open' | 'offline' | 'sending' | null
  /** The required level, if the user is below it. */
  lockedLevel: number | null
  fresh: boolean
  mailed: boolean
  reason?: Bilingual
}

type Missions = ReturnType<typeof useMissionsStore.getState>

interface Circumstances {
  level: number
  now: number
  online: boolean
  isClaimPending: (id: string) => boolean
}

export function cardOf(mission: Mission, state: Missions, { level, now, online, isClaimPending }: Circumstances): MissionCard {
  const { id } = mission
  const status = missionStatus(mission, state, now)
  // A claim may still wait from yesterday, although the mission isn't done today.
  const isSending = status === 'done' && isClaimPending(id)
  const isClaimable = state.claim.includes(id)
  return {
    mission,
    status,
    progress: state.progress[id] ?? 0,
    cooling: cooldownLeft(mission, state, now),
    claim: isSending ? 'sending' : !isClaimable ? null : online ? 'open' : 'offline',
    lockedLevel: missionLocked(mission, level) ? mission.minLevel! : null,
    fresh: state.fresh.includes(id),
    mailed: id in state.mailed,
    reason: state.sent[id]?.reason,
  }
}

export const isTaken = ({ status, claim }: MissionCard): boolean => status === 'done' && !claim
/** Whether somebody is checking the user's answer. Until then, there is nothing to do. */
export const isInReview = ({ mission, status }: MissionCard): boolean => status === 'pending' && mission.verification === 'manual'
/** Whether there is something to do or to claim. */
export const isOpen = (card: MissionCard): boolean => !!card.claim || card.status !== 'done'

/** Sorts by several criteria: the first that differs decides. Equal items keep their order. */
const sortedBy = <T>(list: readonly T[], ...measures: ((item: T) => number)[]): T[] =>
  list.toSorted((a, b) => measures.map((measure) => measure(a) - measure(b)).find(Boolean) ?? 0)

const worthOf = ({ mission }: MissionCard) => rewardWorth(mission.reward)

export const inDailyOrder = (cards: readonly MissionCard[]): MissionCard[] =>
  sortedBy(
    cards,
    ({ claim, status }) => (claim ? 0 : status === 'done' ? 1 : 2),
    ({ claim, status, progress, mission }) => (claim || status === 'done' ? 0 : -progress / mission.target),
  )

/** The mission to do next. Submitted ones are left out, because they wait for confirmation. */
export const nextOf = (cards: readonly MissionCard[]): MissionCard | undefined =>
  cards.find((card) => card.lockedLevel === null && card.status !== 'pending' && isOpen(card))

export const inOnceOrder = (cards: readonly MissionCard[]): MissionCard[] =>
  sortedBy(
    cards,
    ({ claim, status }) => (claim ? 0 : status === 'done' ? 2 : 1),
    (card) => -worthOf(card),
  )

/** The one-time mission on the daily page. Reviews for several stores count as one. */
export function featuredOnce(cards: readonly MissionCard[]): MissionCard[] {
  const ordered = sortedBy(cards, (card) => (isTaken(card) ? 4 : 0) + (card.claim ? 0 : card.fresh ? 1 : 2))
  const reviews = ordered.filter(({ mission }) => mission.open === 'store')
  const groups = ordered.flatMap((card) =>
    reviews.length < 2 || !reviews.includes(card) ? [[card]] : card === reviews[0] ? [reviews] : [],
  )
  const open = groups.filter((group) => group.some(isOpen))
  const [best] = sortedBy(
    open,
    ([first]) => (first!.claim ? 0 : 1),
    ([first]) => -worthOf(first!),
  )
  return best ?? groups[0] ?? []
}

/** The sum of the rewards that one-time missions still offer. */
export const rewardsLeft = (cards: readonly MissionCard[]): Reward[] =>
  mergeRewards(...cards.filter(({ status }) => status !== 'done').map(({ mission }) => mission.reward)).filter(({ kind }) => kind !== 'xp')
