import { type ApiRequestOptions, apiRequest, isTold, newDeed } from '#/core/net/apiClient'
import { ownMemory } from '#/lib/keptStore'
import { type Fields, fieldsOf, idOf, numberOf, readList, textOf } from '#/lib/readFields'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import type { WalletSnapshot } from '#/rewards/walletStore'
import type { GameId } from '../gameCatalogue'

export const LONGEST_REVIEW = 600
const ask = async (path: string, options: ApiRequestOptions = {}) => fieldsOf(await apiRequest(path, options))

/** How a game is rated on the whole. */
export interface Rating {
  avg: number | null
  count: number
}

export interface RatingSummary extends Rating {
  /** How many have said something, too. */
  written: number
  /** How many gave one star, two, and so on up to five. */
  bars: readonly number[]
}

/** What somebody says of a game. */
export interface GameReview {
  id: number
  /** Null when the writer has left. */
  user: Person | null
  /** From 1 to 5. */
  stars: number
  body: string | null
  /** Epoch ms. */
  at: number
  /** How often the writer has played the game. */
  plays: number
  /** What Kivora has answered. */
  reply: string | null
  /** Taken away after a check. */
  hidden: boolean
  /** The person finds it helpful. */
  voted: boolean
  helpful: number
}

/** What the first review of a game is worth. */
export interface ReviewReward {
  coins: number
  paid: boolean
  /** It takes so many letters. */
  min: number
}

export interface ReviewPage {
  reviews: GameReview[]
  /** Where the following page begins. */
  next: string | null
  summary: RatingSummary
  mine: GameReview | null
  /** Only those who have played it may. */
  canRate: boolean
  reward: ReviewReward | null
}

const summaryIn = (reply: Fields): RatingSummary => {
  const { avg, count, written, bars } = fieldsOf(reply.summary)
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

/** What people say of a game, the latest first: the first page, or the one that begins at `next`. */
export async function fetchGameReviews(game: GameId, next?: string | null): Promise<ReviewPage> {
  const reply = await ask(`/games/${game}/reviews${next ? `?before=${encodeURIComponent(next)}` : ''}`)
  return {
    reviews: readList<object>(reply.data, 'object').flatMap((row) => reviewIn(row) ?? []),
    next: idOf(reply.next),
    summary: summaryIn(reply),
    mine: reviewIn(reply.mine),
    canRate: reply.can_rate === true,
    reward: rewardIn(reply.reward),
  }
}

/** The person's own review, as the server has it now. */
export interface SavedReview {
  mine: GameReview | null
  summary: RatingSummary
}

interface ReviewPay {
  /** What it has earned just now. */
  earned: number
  /** The game's reward is spent; null when nothing was said of it. */
  paid: boolean | null
  wallet: WalletSnapshot | null
}

/** Until the next review is answered: by then, the same words may be written again on purpose. */
const mine = ownMemory(() => ({ saving: newDeed() }))

export async function saveGameReview(game: GameId, stars: number, text?: string | null): Promise<SavedReview & ReviewPay> {
  const json = { stars, body: text?.trim() || null }
  const reply = await ask(`/games/${game}/review`, { method: 'PUT', json, once: mine().saving, isAnswer: isTold })
  mine().saving = newDeed()
  const { coins, paid } = fieldsOf(reply.reward)
  return {
    mine: reviewIn(reply.data),
    summary: summaryIn(reply),
    earned: numberOf(coins) ?? 0,
    paid: typeof paid === 'boolean' ? paid : null,
    wallet: reply.wallet ? (reply.wallet as WalletSnapshot) : null,
  }
}

export async function deleteGameReview(game: GameId): Promise<SavedReview> {
  const reply = await ask(`/games/${game}/review`, { method: 'DELETE', once: newDeed(), isAnswer: isTold })
  return { mine: null, summary: summaryIn(reply) }
}

/** Says that a review helps, or takes that back. */
export async function markReviewHelpful(id: number): Promise<Pick<GameReview, 'voted' | 'helpful'>> {
  const { voted, helpful } = await ask(`/games/reviews/${id}/helpful`, { method: 'POST', once: newDeed(), isAnswer: isTold })
  return { voted: voted === true, helpful: numberOf(helpful) ?? 0 }
}
