import { ROUNDS, type YahtzeeRound } from './yahtzeeSeat'
import type { YahtzeeView } from './yahtzeeTable'

/** A round as both have played it; who never came to it has nothing. */
export interface StoryRound {
  r: number
  mine?: YahtzeeRound
  theirs?: YahtzeeRound
}

export const roundScore = ({ pts, bonus }: YahtzeeRound): number => pts + bonus

export const yahtzeeStory = ({ me, rival }: Pick<YahtzeeView, 'me' | 'rival'>): StoryRound[] =>
  Array.from({ length: ROUNDS }, (_, r) => ({
    r,
    mine: me.log.find((round) => round.r === r),
    theirs: rival?.log.find((round) => round.r === r),
  }))

const LEAST_TURN = 10

/** The round in which the two drifted furthest apart; the first one where there are several, and none where all were close. */
export function turningPoint(story: readonly StoryRound[]): Required<StoryRound> | null {
  let most = LEAST_TURN - 1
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
