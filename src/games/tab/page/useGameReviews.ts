import { useEffect, useRef, useState } from 'react'
import { useLoad } from '#/core/net/reading/useLoad'
import { useTokenStore } from '#/core/session/tokens'
import type { GameId } from '#/games/platform/gameCatalogue'
import { refreshCatalogue } from '#/games/platform/hub/refreshHub'
import {
  fetchGameReviews,
  type GameReview,
  markReviewHelpful,
  type ReviewPage,
  type SavedReview,
} from '#/games/platform/reviews/gameReviews'
import { orElse } from '#/lib/rethrowBug'
import { useIsBlocked } from '#/people/blocked'
import { useReportQueue } from '#/safety/reports/reportQueue'

/** The target of a report about a review. */
export const reviewKey = (id: number): string => `game_review:${id}`

/** The loaded reviews of a game, and what the user can do with them. */
export function useGameReviews(game: GameId) {
  const sessionId = useTokenStore(({ has, sessionId }) => (has ? sessionId : null))
  const isBlocked = useIsBlocked()
  const reports = useReportQueue(({ queue }) => queue)
  const [page, setPage] = useState<ReviewPage | null>(null)
  const [loadingMore, setLoadingMore] = useState(false)
  const voting = useRef(new Set<number>())

  const updatePage = (next: (page: ReviewPage) => ReviewPage) => setPage((now) => now && next(now))
  const changeReview = (id: number, changes: Partial<GameReview>) =>
    updatePage((now) => ({ ...now, reviews: now.reviews.map((review) => (review.id === id ? { ...review, ...changes } : review)) }))

  const loadReviews = async () => setPage(await fetchGameReviews(game))
  const { failed, reload: load } = useLoad(sessionId !== null && loadReviews, [sessionId])
  useLoad(sessionId !== null && refreshCatalogue, [sessionId])
  // The next user must not see this user's review and stars.
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the page when another user signs in
  useEffect(() => () => setPage(null), [sessionId])

  async function loadMore(): Promise<void> {
    const cursor = page?.next
    if (!cursor || loadingMore) return
    setLoadingMore(true)
    const more = await fetchGameReviews(game, cursor).catch(orElse(null))
    // The list may have been read again in the meantime, and adding this page would leave a gap.
    if (more) updatePage((now) => (now.next === cursor ? { ...now, reviews: [...now.reviews, ...more.reviews], next: more.next } : now))
    setLoadingMore(false)
  }

  async function toggleHelpful({ id, voted, helpful }: GameReview): Promise<void> {
    if (voting.current.has(id)) return
    voting.current.add(id)
    changeReview(id, { voted: !voted, helpful: Math.max(0, helpful + (voted ? -1 : 1)) })
    const response = await markReviewHelpful(id).catch(() => null)
    changeReview(id, response ?? { voted, helpful })
    if (!response) await load()
    voting.current.delete(id)
  }

  return {
    signedIn: sessionId !== null,
    page,
    /** The first page failed to load. */
    lost: failed && !page,
    load,
    /** Without what the user has reported, and without reviews by people whom they have blocked. */
    reviews: page?.reviews.filter(({ id, user }) => !isBlocked(user?.id) && !reports.some(({ key }) => key === reviewKey(id))) ?? [],
    loadingMore,
    loadMore,
    toggleHelpful,
    applySavedReview: (saved: SavedReview, paid: boolean | null) =>
      updatePage((now) => ({ ...now, ...saved, reward: now.reward && { ...now.reward, paid: paid ?? now.reward.paid } })),
  }
}
