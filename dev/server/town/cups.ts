/*
 * Fills the town's cups with residents and their made-up results. At the start it opens a finished
 * cup, then `keepCups` makes sure that each game has an open one and that a weekly cup is ahead or
 * running. The same function repeats on a timer, while another timer lets entrants play further
 * matches. Every match goes through `playCupMatch`, which enforces the limit per entrant.
 */
import { nextThursday } from '#/competitions/cups/cupSchedule'
import { cupStatus, footballMatchPoints, ludoMatchPoints, matchPoints } from '#/core/rules/cups'
import { fnv1a } from '#/lib/fnv1a'
import { addEntrant, cupsIn, keepCup, openCup, type TownCup } from '../routes/competitions'
import type { User } from '../world'
import type { Habits, Moment } from './life'

const HOUR = 60 * 60_000

/** A resident plays a match for a cup. */
function playCupMatch({ random }: Moment, cup: TownCup, player: User, at = Date.now()): void {
  const entrant = cup.entrants.get(player.id)
  if (!entrant || entrant.matches.length >= cup.maxMatches) return
  const won = random() < 0.5
  // Six answers, each worth 0 or 100 to 144 points, right about 62% of the time. Only the quiz
  // uses them.
  const answers = Array.from({ length: 6 }, () => (random() < 0.62 ? 100 + Math.floor(random() * 45) : 0))
  const place = won ? 1 : 2
  // A winner has 4, a loser 0 to 3, so the score never contradicts the result.
  const scored = won ? 4 : Math.floor(random() * 4)
  const points =
    cup.game === 'quiz'
      ? matchPoints(answers, won)
      : cup.game === 'football'
        ? footballMatchPoints(won ? 'win' : 'lose', scored)
        : ludoMatchPoints(place, 2, scored)
  entrant.matches.push({ id: `${cup.id}-${player.id}-${entrant.matches.length}`, at, won, points, flags: [], place, seats: 2 })
}

/** Adds residents to a cup, with as many matches as its time allows. */
function addEntrants(moment: Moment, cup: TownCup, entrants: number): void {
  const { people, random } = moment
  // The hash gives each cup its own order of residents, the same whenever it is computed. `filter`
  // returns a new array, so sorting doesn't reorder `people`.
  const players = people.filter(({ ways }) => ways?.plays).sort((a, b) => fnv1a(`${a.id} ${cup.id}`) - fnv1a(`${b.id} ${cup.id}`))
  // The share of the cup's time that has passed, at most 1. A cup that began 1.25 hours ago and
  // lasts 5 gives 0.25, so with 12 matches allowed a resident has played 1 to 3.
  const passed = Math.min(1, (Date.now() - cup.startsAt) / (cup.endsAt - cup.startsAt))
  for (const player of players.slice(0, entrants)) {
    addEntrant(cup, player, undefined, cup.startsAt + random() * HOUR)
    for (let games = Math.ceil(random() * cup.maxMatches * passed); games > 0; games--)
      playCupMatch(moment, cup, player, cup.startsAt + HOUR)
  }
}

/** Keeps a running cup and an upcoming one for each game. */
function keepCups(moment: Moment): void {
  const { world } = moment
  const now = Date.now()
  const all = [...cupsIn(world).values()].map((cup) => keepCup(moment, cup))
  for (const game of ['quiz', 'monch2', 'football']) {
    if (all.some((cup) => cup.game === game && cup.kind === 'evening' && cupStatus(cup, now) === 'open')) continue
    addEntrants(moment, openCup(world, { game, startsAt: now - 1.25 * HOUR, endsAt: now + 3.75 * HOUR }), 38)
  }
  // A weekly cup that hasn't started yet counts too, so a second one isn't opened.
  if (!all.some((cup) => cup.kind === 'weekly' && cup.endsAt > now)) {
    const startsAt = nextThursday(now)
    openCup(world, { game: 'quiz', kind: 'weekly', startsAt, endsAt: startsAt + 29 * HOUR, entryCoins: 500, maxMatches: 12, counted: 6 })
  }
  // Ended cups stay for three days, then they are deleted.
  const old = all.filter(({ endsAt }) => endsAt < now - 3 * 24 * HOUR)
  for (const { id } of old) cupsIn(world).delete(id)
}

/** The town's cups: one ended yesterday, others are running. */
export const cups: Habits = {
  name: 'cups',
  startTown(moment) {
    const yesterday = Date.now() - 24 * HOUR
    // It ended 19 hours ago, so entrants may have used up all their matches.
    addEntrants(moment, openCup(moment.world, { game: 'quiz', startsAt: yesterday, endsAt: yesterday + 5 * HOUR }), 41)
    keepCups(moment)
  },
  every: {
    keep: [5 * 60, keepCups],
    play: [
      3 * 60,
      (moment) => {
        const { world, people, random } = moment
        const running = [...cupsIn(world).values()].filter((cup) => cupStatus(cup, Date.now()) === 'open')
        for (const cup of running)
          for (const player of people) if (cup.entrants.has(player.id) && random() < 0.15) playCupMatch(moment, cup, player)
      },
    ],
  },
}
