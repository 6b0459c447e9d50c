import { useDigits, useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import type { GameId } from '../gameCatalogue'
import { useGamesHub } from '../hub/hubStore'
import { refreshCatalogue } from '../hub/refreshHub'
import type { Rating, ReviewPage } from './gameReviews'

const NOBODYS: Rating = { avg: null, count: 0 }

/** A game's rating, from its reviews or from the list of games. Null means that it is unknown, not that there are no ratings. */
export function useGameRating(game: GameId, page: ReviewPage | null): Rating | null {
  const rows = useGamesHub(({ catalogueRows }) => catalogueRows)
  useLoad(rows === null && refreshCatalogue, [])
  return page?.summary ?? (rows && (rows.find(({ id }) => id === game)?.rating ?? NOBODYS))
}

/** The rating in words: the average, and the number of ratings. */
export function useRatingWords(rating: Rating | null): { stars: string; count: string } {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  if (!rating) return { stars: '–', count: t('games.fact.rating') }
  const { avg, count } = rating
  return {
    stars: avg === null ? t('games.new.short') : digits(avg),
    count: count ? t('games.ratings', { n: num(count) }) : t('games.ratings.none'),
  }
}
