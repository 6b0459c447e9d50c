import { GAME_CATALOGUE, isKnownGame } from '#/games/platform/gameCatalogue'
import { matchesWith } from '../matches/matches'
import { type Call, Failure, invalid, route } from '../route'
import type { World } from '../world'

interface Review {
  stars: number
  body: string | null
}

const reviewsOf = (world: World, game: string) => world.bag(`reviews.${game}`, () => new Map<number, Review>())

/** What the town thinks of a game, with those who have come since. */
export function ratingOf(world: World, game: string) {
  const place = GAME_CATALOGUE.findIndex(({ id }) => id === game)
  const before = { avg: 4.9 - place / 10, count: 800 - place * 90 }
  const since = [...reviewsOf(world, game).values()]
  const count = before.count + since.length
  const sum = since.reduce((total, { stars }) => total + stars, before.avg * before.count)
  return { avg: Math.round((sum / count) * 10) / 10, count }
}

const gameIn = ({ params }: Call): string => {
  if (!isKnownGame(params.game)) throw new Failure(404, 'not_found')
  return params.game
}
const hasPlayed = (call: Call, game: string) => matchesWith(call, call.user).some((match) => match.game === game && match.state === 'done')

export const gameReviews = [
  route('GET /games/:game/reviews', (call) => {
    const game = gameIn(call)
    const mine = reviewsOf(call.world, game).get(call.user.id) ?? null
    return { data: [], next: null, summary: ratingOf(call.world, game), mine, can_rate: hasPlayed(call, game) }
  }),
  route('PUT /games/:game/review', (call) => {
    const game = gameIn(call)
    const { stars, body } = call.body
    if (!hasPlayed(call, game)) throw new Failure(403, 'not_played')
    if (!Number.isInteger(stars) || Number(stars) < 1 || Number(stars) > 5) throw invalid('stars', 'range')
    const review = { stars: Number(stars), body: typeof body === 'string' ? body.slice(0, 600) : null }
    reviewsOf(call.world, game).set(call.user.id, review)
    return { data: review, summary: ratingOf(call.world, game) }
  }),
  route('DELETE /games/:game/review', (call) => {
    const game = gameIn(call)
    reviewsOf(call.world, game).delete(call.user.id)
    return { summary: ratingOf(call.world, game) }
  }),
]
