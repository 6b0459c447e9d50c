/*
 * Lets users rate and review games they have finished, and pays coins once per game for a long
 * enough text. Reviews are kept per game in a map by author, so each user has at most one for a
 * game, and writing again updates it. Ratings are never stored: summaryOf recounts them from the
 * generated crowd plus the kept reviews after every change. The list of paid games is kept apart
 * from the reviews and outlives their deletion.
 */
import { GAME_CATALOGUE, isKnownGame } from '#/games/platform/gameCatalogue'
import { matchesWith } from '../matches/matches'
import { type Call, Failure, invalidField, route } from '../route'
import { blocksOf } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { holdingsOf } from './session'

export interface Review {
  id: number
  user: number
  /**
   * A whole number from 1 to 5, checked by the PUT route. summaryOf would count another value in
   * no bar.
   */
  stars: number
  /**
   * Null for a rating without text, which counts towards the average but isn't listed for others.
   */
  body: string | null
  /**
   * Milliseconds of the last write, also used as the paging cursor.
   */
  at: number
  /**
   * Finished matches of the author at the last write; not updated by later matches.
   */
  plays: number
  reply: string | null
  /** Users who find the review helpful. */
  helpful: Set<number>
}

/** Reward for the first review of a game, and the minimum number of letters. */
export const REVIEW_COINS = 20
const REVIEW_LETTERS = 20
const PAGE = 6

/** Reviews by author. */
export const reviewsOf = (world: World, game: string) => world.dataOf(`gameReviews.${game}`, () => new Map<number, Review>())

/** Initial ratings of a game, from one star to five. */
function crowdOf(game: string): number[] {
  const place = GAME_CATALOGUE.findIndex(({ id }) => id === game)
  // The first game gets 800 ratings, the second 710. The count stays positive up to index 8.
  const count = 800 - place * 90
  const [four, three, two, one] = [0.08 + place * 0.03, 0.02 + place * 0.01, 0.01 + place * 0.004, 0.01 + place * 0.004].map((share) =>
    Math.round(share * count),
  ) as [number, number, number, number]
  // Five stars take the remainder, so rounding can't change the total. The first game gets 8, 8,
  // 16, 64 and 704, an average of 4.8.
  return [one, two, three, four, count - one - two - three - four]
}

/** A game's rating, including those of real users. */
function summaryOf(world: World, game: string) {
  const reviews = [...reviewsOf(world, game).values()]
  // Index k holds the ratings with k + 1 stars, here and in the sums below.
  const bars = crowdOf(game).map((before, k) => before + reviews.filter(({ stars }) => stars === k + 1).length)
  const count = bars.reduce((sum, ratings) => sum + ratings, 0)
  const sum = bars.reduce((total, ratings, k) => total + ratings * (k + 1), 0)
  return {
    avg: Math.round((sum / count) * 10) / 10,
    count,
    written: reviews.filter(({ body }) => body).length,
    bars: Object.fromEntries(bars.map((ratings, k) => [k + 1, ratings])),
  }
}

export function ratingOf(world: World, game: string) {
  const { avg, count } = summaryOf(world, game)
  return { avg, count }
}

function reviewCard(world: World, review: Review, viewer: User) {
  // Takes out the author's id and the set of voters, so that the reply carries a user card and a
  // number instead.
  const { user: id, helpful, reply, ...rest } = review
  const writer = world.users.get(id)
  return {
    ...rest,
    user: writer ? userCard(world, writer, viewer) : null,
    reply: reply === null ? null : { text: reply },
    state: 'shown',
    voted: helpful.has(viewer.id),
    helpful: helpful.size,
  }
}

const gameIn = ({ params }: Pick<Call, 'params'>): string => {
  if (!isKnownGame(params.game)) throw new Failure(404, 'not_found')
  return params.game
}
const playsOf = (call: Pick<Call, 'world' | 'realtime' | 'user'>, game: string) =>
  matchesWith(call, call.user).filter((match) => match.game === game && match.state === 'done').length
/** Games for which the user has received the coins. */
const paidTo = (world: World, { id }: User) => world.dataOf(`reviewsPaid.${id}`, () => new Set<string>())

export const gameReviews = [
  route('GET /games/:game/reviews?before', (call) => {
    const { world, user, query } = call
    const game = gameIn(call)
    const mine = reviewsOf(world, game).get(user.id)
    // Without a cursor everything is older than infinity. A value that isn't a number becomes NaN
    // and matches no review.
    const before = Number(query.get('before') ?? Number.POSITIVE_INFINITY)
    const blocked = blocksOf(world, user).block
    const others = [...reviewsOf(world, game).values()]
      .filter((review) => review !== mine && review.body && review.at < before && !blocked.has(review.user))
      .sort((a, b) => b.at - a.at)
    const page = others.slice(0, PAGE)
    // With seven reviews, the first page shows six and returns the sixth one's time. The next
    // request asks for strictly older ones and gets the seventh, with no further cursor.
    return {
      data: page.map((review) => reviewCard(world, review, user)),
      next: others.length > PAGE ? world.chooseForm(String(page.at(-1)!.at), page.at(-1)!.at) : null,
      summary: summaryOf(world, game),
      mine: mine ? reviewCard(world, mine, user) : null,
      can_rate: playsOf(call, game) > 0,
      reward: { coins: REVIEW_COINS, paid: paidTo(world, user).has(game), min: REVIEW_LETTERS },
    }
  }),
  route('PUT /games/:game/review', { stars: 'number', body: 'text:600|null' }, (call) => {
    const { world, user, body: sent } = call
    const game = gameIn(call)
    const plays = playsOf(call, game)
    if (!plays) throw new Failure(403, 'not_played')
    const { stars, body } = sent
    if (!Number.isInteger(stars) || stars < 1 || stars > 5) throw invalidField('stars', 'range')
    const before = reviewsOf(world, game).get(user.id)
    // An existing review keeps its id, reply and helpful votes; only the fields assigned below
    // change. The zero time is a placeholder until then.
    const review: Review = before ?? { id: world.nextId(), user: user.id, stars, body, at: 0, plays, reply: null, helpful: new Set() }
    Object.assign(review, { stars, body, plays, at: Date.now() })
    reviewsOf(world, game).set(user.id, review)

    const paid = paidTo(world, user)
    // Array.from counts code points, so a simple emoji is one letter and not two. A text that is
    // too short leaves the reward open for a later edit.
    const earned = !paid.has(game) && Array.from(body ?? '').length >= REVIEW_LETTERS ? REVIEW_COINS : 0
    const holdings = holdingsOf(user)
    if (earned) paid.add(game)
    holdings.coins += earned
    if (body) scheduleEvent(world, 'reviews.read', 30, { game, user: user.id })
    // Read after the coins are added, so the wallet in the reply includes them.
    const { coins, diamonds, gold_until } = holdings
    return {
      data: reviewCard(world, review, user),
      summary: summaryOf(world, game),
      reward: { coins: earned, paid: paid.has(game) },
      wallet: { coins, diamonds, gold_until },
    }
  }),
  route('DELETE /games/:game/review', (call) => {
    const game = gameIn(call)
    // The paid mark stays, so deleting and writing again earns nothing.
    reviewsOf(call.world, game).delete(call.user.id)
    return { summary: summaryOf(call.world, game) }
  }),
  route('POST /games/reviews/:id/helpful', ({ world, user, params }) => {
    // The path names no game, so the reviews of all games are searched.
    const all = GAME_CATALOGUE.flatMap(({ id }) => [...reviewsOf(world, id).values()])
    const review = all.find(({ id }) => String(id) === params.id)
    if (!review || review.user === user.id) throw new Failure(404, 'not_found')
    // A toggle: delete returns false if there was no vote, and only then is one added.
    if (!review.helpful.delete(user.id)) review.helpful.add(user.id)
    return { voted: review.helpful.has(user.id), helpful: review.helpful.size }
  }),
]
