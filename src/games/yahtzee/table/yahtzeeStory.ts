import { ROUNDS, type YahtzeeRound } from '../rules/yahtzeeSeat'
import type { YahtzeeView } from './yahtzeeTable'

/** A round of both players. A player who never reached it has no entry. */
export interface StoryRound {
  r: number
  mine?: YahtzeeRound
  theirs?: YahtzeeRound
}

export const roundScore = ({ pts, bonus }: YahtzeeRound): number => pts + bonus

export const yahtzeeStory = ({ me, opponent }: Pick<YahtzeeView, 'me' | 'opponent'>): StoryRound[] =>
  Array.from({ length: ROUNDS }, (_, r) => ({
    r,
    mine: me.log.find((round) => round.r === r),
    theirs: opponent?.log.find((round) => round.r === r),
  }))

const MIN_TURN = 10

/** The round with the largest difference between the players, and the first one if there are several. Null if all rounds were close. */
export function turningPoint(story: readonly StoryRound[]): Required<StoryRound> | null {
  let most = MIN_TURN - 1
  let turn: Required<StoryRound> | null = null
  for (const { r, mine, theirs } of story) {
    if (!mine || !theirs) continue
    const apart = Math.abs(roundScore(mine) - roundScore(theirs))
    if (apart > most) {
      most = apart
      turn = { r, mine, theirs }
    }
  }
  return turn
}
