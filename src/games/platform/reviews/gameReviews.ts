import { type ApiRequestOptions, apiRequest, hasFields } from '#/core/net/request/apiClient'
import { type Fields, fieldsOf, idOf, numberOf, readList, textOf } from '#/lib/readFields'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { requestPayment } from '#/rewards/walletStore'
import type { GameId } from '../gameCatalogue'

export const MAX_REVIEW_LENGTH = 600
const fetchFields = async (path: string, options: ApiRequestOptions = { reads: ['games'] }) => fieldsOf(await apiRequest(path, options))

/** A game's overall rating. */
export interface Rating {
  avg: number | null
  count: number
}

export interface RatingSummary extends Rating {
  /** How many ratings include a text. */
  written: number
  /** How many ratings have one star, two stars, and so on up to five. */
  bars: readonly number[]
}

/** One user's review of a game. */
export interface GameReview {
  id: number
  /** Null if the author has deleted their account. */
  user: Person | null
  /** From 1 to 5. */
  stars: number
  body: string | null
  /** In ms since 1970. */
  at: number
  /** How often the author has played the game. */
  plays: number
  /** Kivora's reply. */
  reply: string | null
  /** Removed after a check. */
  hidden: boolean
  /** Whether the user has marked it as helpful. */
  voted: boolean
  helpful: number
}

/** The reward for the first review of a game. */
export interface ReviewReward {
  coins: number
  paid: boolean
  /** The number of letters that are needed. */
  min: number
}

export interface ReviewPage {
  reviews: GameReview[]
  /** Where the next page begins. */
  next: string | null
  summary: RatingSummary
  mine: GameReview | null
  /** Only users who have played the game can rate it. */
  canRate: boolean
  reward: ReviewReward | null
}

const summaryIn = (response: Fields): RatingSummary => {
  const { avg, count, written, bars } = fieldsOf(response.summary)
  return {
    avg: numberOf(avg),
    count: numberOf(count) ?? 0,
    written: numberOf(written) ?? 0,
    bars: ['1', '2', '3', '4', '5'].map((stars) => numberOf(fieldsOf(bars)[stars]) ?? 0),
  }
}

function reviewIn(value: unknown): GameReview | null {
  const { id, user, stars, body, at, plays, reply, state, voted, helpful } = fieldsOf(value)
  const given = numberOf(stars)
  if (given === null) return null
  return {
    id: numberOf(id) ?? 0,
    user: numberOf(fieldsOf(user).id) === null ? null : toPersonCached(user as ApiUser),
    stars: given,
    body: textOf(body),
    at: numberOf(at) ?? 0,
    plays: numberOf(plays) ?? 0,
    reply: textOf(fieldsOf(reply).text),
    hidden: state === 'hidden' || state === 'removed',
    voted: voted === true,
    helpful: numberOf(helpful) ?? 0,
  }
}

function rewardIn(value: unknown): ReviewReward | null {
  const { coins, paid, min } = fieldsOf(value)
  const worth = numberOf(coins)
  return worth === null ? null : { coins: worth, paid: paid === true, min: numberOf(min) ?? 0 }
}

/** The reviews of a game, the latest first: the first page, or the one that begins at `next`. */
export async function fetchGameReviews(game: GameId, next?: string | null): Promise<ReviewPage> {
  const response = await fetchFields(`/games/${game}/reviews${next ? `?before=${encodeURIComponent(next)}` : ''}`)
  return {
    reviews: readList<object>(response.data, 'object').flatMap((row) => reviewIn(row) ?? []),
    next: idOf(response.next),
    summary: summaryIn(response),
    mine: reviewIn(response.mine),
    canRate: response.can_rate === true,
    reward: rewardIn(response.reward),
  }
}

/** The user's own review as stored on the server. */
export interface SavedReview {
  mine: GameReview | null
  summary: RatingSummary
}

interface ReviewPay {
  /** The coins earned just now. */
  earned: number
  /** Whether the game's reward has been used up; null if the server didn't say. */
  paid: boolean | null
}

export async function saveGameReview(game: GameId, stars: number, text?: string | null): Promise<SavedReview & ReviewPay> {
  const json = { stars, body: text?.trim() || null }
  const options = { method: 'PUT', changes: ['games', 'wallet'], json, once: true, isValidResponse: hasFields } as const
  const response = fieldsOf(await requestPayment(`/games/${game}/review`, options))
  const { coins, paid } = fieldsOf(response.reward)
  return {
    mine: reviewIn(response.data),
    summary: summaryIn(response),
    earned: numberOf(coins) ?? 0,
    paid: typeof paid === 'boolean' ? paid : null,
  }
}

export async function deleteGameReview(game: GameId): Promise<SavedReview> {
  const response = await fetchFields(`/games/${game}/review`, { method: 'DELETE', changes: ['games'], isValidResponse: hasFields })
  return { mine: null, summary: summaryIn(response) }
}

/** Marks a review as helpful, or removes the mark. */
export async function markReviewHelpful(id: number): Promise<Pick<GameReview, 'voted' | 'helpful'>> {
  const { voted, helpful } = await fetchFields(`/games/reviews/${id}/helpful`, {
    method: 'POST',
    changes: ['games'],
    isValidResponse: hasFields,
  })
  return { voted: voted === true, helpful: numberOf(helpful) ?? 0 }
}
