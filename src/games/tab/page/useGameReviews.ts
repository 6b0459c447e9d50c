import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useOnline } from '#/core/net/reachability'
import { useTokenStore } from '#/core/net/tokens'
import type { GameId } from '#/games/platform/gameCatalogue'
import { refreshCatalogue } from '#/games/platform/hub/refreshHub'
import {
  fetchGameReviews,
  type GameReview,
  markReviewHelpful,
  type ReviewPage,
  type SavedReview,
} from '#/games/platform/reviews/gameReviews'
import { useBlocksStore } from '#/people/blocksStore'

/** The loaded reviews of a game, and what the user can do with them. */
export function useGameReviews(game: GameId) {
  const visit = useTokenStore(({ has, visit }) => (has ? visit : null))
  const online = useOnline()
  const blocked = useBlocksStore(({ ids }) => ids)
  const [page, setPage] = useState<ReviewPage | null>(null)
  const [failed, setFailed] = useState(false)
  const [loadingMore, setLoadingMore] = useState(false)
  const voting = useRef(new Set<number>())

  const change = (next: (page: ReviewPage) => ReviewPage) => setPage((now) => now && next(now))
  const changeReview = (id: number, news: Partial<GameReview>) =>
    change((now) => ({ ...now, reviews: now.reviews.map((review) => (review.id === id ? { ...review, ...news } : review)) }))

  async function load(): Promise<void> {
    const first = await fetchGameReviews(game).catch(() => null)
    if (first) setPage(first)
    setFailed(!first)
  }
  const begin = useEffectEvent(() => {
    void refreshCatalogue()
    void load()
  })
  useEffect(() => {
    if (visit !== null) begin()
    // The next user must not see this user's review and stars.
    return () => setPage(null)
  }, [visit])
  const comeBack = useEffectEvent(() => {
    if (failed && !page) begin()
  })
  useEffect(() => {
    if (online) comeBack()
  }, [online])

  async function loadMore(): Promise<void> {
    const cursor = page?.next
    if (!cursor || loadingMore) return
    setLoadingMore(true)
    const more = await fetchGameReviews(game, cursor).catch(() => null)
    // The list may have been read again in the meantime, and adding this page would leave a gap.
    if (more) change((now) => (now.next === cursor ? { ...now, reviews: [...now.reviews, ...more.reviews], next: more.next } : now))
    setLoadingMore(false)
  }

  async function toggleHelpful({ id, voted, helpful }: GameReview): Promise<void> {
    if (voting.current.has(id)) return
    voting.current.add(id)
    changeReview(id, { voted: !voted, helpful: Math.max(0, helpful + (voted ? -1 : 1)) })
    const told = await markReviewHelpful(id).catch(() => null)
    changeReview(id, told ?? { voted, helpful })
    if (!told) await load()
    voting.current.delete(id)
  }

  return {
    signedIn: visit !== null,
    page,
    /** The first page failed to load. */
    lost: failed && !page,
    load,
    /** Without reviews by people whom the user has blocked. */
    reviews: page?.reviews.filter(({ user }) => !user || !blocked.includes(user.id)) ?? [],
    loadingMore,
    loadMore,
    toggleHelpful,
    takeAway: (id: number) => change((now) => ({ ...now, reviews: now.reviews.filter((review) => review.id !== id) })),
    takeOver: (saved: SavedReview, paid: boolean | null) =>
      change((now) => ({ ...now, ...saved, reward: now.reward && { ...now.reward, paid: paid ?? now.reward.paid } })),
  }
}
