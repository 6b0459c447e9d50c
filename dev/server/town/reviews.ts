/*
 * Fills each catalogue game with residents' reviews from `VERDICTS`, then lets residents react to
 * a user's own review. Both parts work on the map from `reviewsOf`, keyed by the writer's id, so a
 * person has one review per game.
 */
import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import { reviewsOf } from '../routes/gameReviews'
import type { Habits } from './life'
import { VERDICTS } from './verdicts'

const HOUR = 60 * 60_000

const THANKS = {
  fa: 'ممنون که وقت گذاشتید و نوشتید. تیم بازی همهٔ نظرها را می‌خواند، این یکی را هم خواند.',
  en: 'Thank you for taking the time. The people who make this game read every review, and they’ve read yours.',
}

/** Residents review games and read other reviews. */
export const reviews: Habits = {
  name: 'reviews',
  startTown({ world, people, pick, random }) {
    const players = people.filter(({ ways }) => !ways!.onlyLikes)
    for (const { id: game } of GAME_CATALOGUE) {
      const all = reviewsOf(world, game)
      let at = Date.now()
      for (const { lang, stars, text, reply = null } of VERDICTS[game]) {
        // Skipping those who have already written keeps a second verdict from overwriting their
        // first.
        const writer = pick(players.filter(({ id, ways }) => ways!.lang === lang && !all.has(id)))
        if (!writer) continue
        // Each review is 0.3 to 90.3 hours older than the previous one, so the verdicts run from
        // newest to oldest.
        at -= Math.round((0.3 + random() ** 2 * 90) * HOUR)
        const helpful = new Set(people.filter(({ id }) => id !== writer.id && random() < 0.09 * random()).map(({ id }) => id))
        const plays = 1 + Math.floor(random() ** 2 * 240)
        all.set(writer.id, { id: world.nextId(), user: writer.id, stars, body: text, at, plays, reply, helpful })
      }
    }
  },
  on: {
    /** A user's review is read and answered once. */
    'reviews.read'({ world, people, random }, { game, user }: { game: string; user: number }) {
      const review = reviewsOf(world, game).get(user)
      if (!review) return
      for (const { id } of people) if (random() < 0.02) review.helpful.add(id)
      // `??=` keeps an existing reply when the event comes again.
      review.reply ??= THANKS[world.users.get(user)?.lang ?? 'fa']
    },
  },
}
