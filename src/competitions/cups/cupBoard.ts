import { entryScore, rankStandings } from '#/core/rules/cups'
import { orSamples } from '#/core/session/withoutAccount'
import { clamp } from '#/lib/clamp'
import { samplePeople } from '#/people/samplePeople'
import { useCompetitions } from '../competitionsStore'
import { seededRandom } from '../seededRandom'
import type { Cup, CupEntry, CupRow } from './cup'

type CupBoards = Record<string, CupRow[]>
type Shape = Omit<Cup, 'top3'>

/** The standings of a cup: the server's, or, for signed-out users, generated ones with the user's own `entry`. */
export function cupBoard(cup: Shape, at: number, entry?: CupEntry, boards: CupBoards = useCompetitions.getState().cupBoards): CupRow[] {
  return orSamples(boards[cup.id], () => [...sampleBoard(cup, at), ...(entry ? [ownRow(entry, cup)] : [])])
}

const ownRow = (entry: CupEntry, cup: Shape): CupRow => ({
  userId: -1,
  person: null,
  points: entryScore(entry, cup),
  matches: entry.matches.length,
  at: entry.joinedAt,
})

const MAX_RIVALS = 30
const full = { quiz: 780, other: 260 }

/** The sample users' results increase as the cup's time passes. */
function sampleBoard({ id, game, startsAt, endsAt, maxMatches, counted }: Shape, at: number): CupRow[] {
  const { draw } = seededRandom(id)
  const passed = clamp((at - startsAt) / (endsAt - startsAt), 0, 1)
  const best = game === 'quiz' ? full.quiz : full.other
  const rows = samplePeople()
    .slice(0, MAX_RIVALS)
    .map((person) => {
      const matches = Math.max(1, Math.round(draw() * maxMatches * (0.3 + 0.7 * passed)))
      const quality = 0.35 + 0.6 * draw()
      const points = Math.round(Math.min(matches, counted) * best * quality)
      return { userId: person.id, person, points, matches, at: startsAt + draw() * Math.max(1, at - startsAt) }
    })
  return rankStandings(rows)
}
