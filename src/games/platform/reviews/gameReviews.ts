import { apiRequest } from '#/core/net/apiClient'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import type { GameId } from '../gameCatalogue'

export interface RatingSummary {
  avg: number | null
  count: number
}

/** What somebody says of a game. */
export interface GameReview {
  /** From 1 to 5. */
  stars: number
  body: string | null
}

/** How people rate a game, as one of them sees it. */
export interface GameRating {
  summary: RatingSummary
  mine: GameReview | null
  /** Only those who have played it may. */
  canRate: boolean
}

const summaryIn = (reply: unknown): RatingSummary => {
  const { avg, count } = fieldsOf(fieldsOf(reply).summary)
  return { avg: numberOf(avg), count: numberOf(count) ?? 0 }
}
const reviewIn = (value: unknown): GameReview | null => {
  const { stars, body } = fieldsOf(value)
  const given = numberOf(stars)
  return given === null ? null : { stars: given, body: textOf(body) }
}

export async function fetchGameRating(game: GameId): Promise<GameRating> {
  const page = fieldsOf(await apiRequest(`/games/${game}/reviews`))
  return { summary: summaryIn(page), mine: reviewIn(page.mine), canRate: page.can_rate === true }
}

type Saved = Pick<GameRating, 'summary' | 'mine'>

export async function saveGameReview(game: GameId, stars: number, text = ''): Promise<Saved> {
  const reply = await apiRequest(`/games/${game}/review`, { method: 'PUT', json: { stars, body: text.trim() || null } })
  return { summary: summaryIn(reply), mine: reviewIn(fieldsOf(reply).data) }
}

export const deleteGameReview = async (game: GameId): Promise<Saved> => ({
  summary: summaryIn(await apiRequest(`/games/${game}/review`, { method: 'DELETE' })),
  mine: null,
})
