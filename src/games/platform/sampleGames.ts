import { serverNow } from '#/core/clock/serverClock'
import { sampleId } from '#/core/net/request/sampleIds'
import { useHasSession } from '#/core/session/tokens'
import { MINUTE, SECOND } from '#/lib/time'
import { useSamplePeople } from '#/people/loadSamplePeople'
import type { Person } from '#/people/person'
import { type GameHistoryRow, useGamesHub } from './hub/hubStore'
import type { ActiveMatch, GameRoom, Pip } from './tables'

/** The lists of the games hub, by the same names. */
interface SampleGames {
  active: readonly ActiveMatch[]
  rooms: readonly GameRoom[]
  nearby: readonly Person[]
  history: readonly GameHistoryRow[]
}

const NONE: SampleGames = { active: [], rooms: [], nearby: [], history: [] }

/** The results of the six questions of a quiz: right, wrong or still open. */
type Answers = readonly [Pip, Pip, Pip, Pip, Pip, Pip]
const fillAnswers = (...first: Pip[]) => [...first, ...Array<Pip>(6 - first.length).fill('open')] as unknown as Answers

/** The games of the sample people at the time `now`. */
export function sampleGames(people: readonly Person[], now: number): SampleGames {
  const personAt = (n: number) => people[n - 1]!
  const peopleAt = (...numbers: number[]) => numbers.map(personAt)
  const countPawnsHome = (...players: [n: number, pawns: number][]) => Object.fromEntries(players.map(([n, pawns]) => [sampleId(n), pawns]))
  return {
    active: [
      { id: 'm1', game: 'quiz', opponent: personAt(1), expiresAt: now + 222 * SECOND, pips: fillAnswers('hit', 'hit', 'hit', 'wrong') },
      { id: 'm2', game: 'monch', opponent: personAt(4), expiresAt: now + 728 * SECOND },
      { id: 'm4', game: 'quiz', opponent: personAt(9), expiresAt: now + 180 * MINUTE, pips: fillAnswers('hit', 'wrong') },
      { id: 'm3', game: 'quiz', opponent: personAt(6), expiresAt: now + 47 * MINUTE, pips: fillAnswers('hit', 'hit') },
    ],
    rooms: [
      { id: 'r1', game: 'monch', players: peopleAt(4) },
      { id: 'r2', game: 'quiz', players: peopleAt(5) },
      { id: 'r3', game: 'monch', players: peopleAt(6, 9, 8) },
      { id: 'r5', game: 'monch2', players: peopleAt(2) },
      {
        id: 'r4',
        game: 'monch',
        players: peopleAt(10, 12, 3, 11),
        playing: true,
        live: { startedAt: now - 7 * MINUTE, pawns: 4, home: countPawnsHome([10, 2], [12, 1], [3, 3], [11, 0]) },
      },
      {
        id: 'r6',
        game: 'monch',
        players: peopleAt(1, 7),
        playing: true,
        live: { startedAt: now - 40 * SECOND, pawns: 4, home: countPawnsHome([1, 0], [7, 0]) },
      },
    ],
    nearby: peopleAt(4, 1, 6, 5, 8),
    history: [],
  }
}

let firstSeenAt: number | undefined
function gamesOf(people: readonly Person[]): SampleGames {
  firstSeenAt ??= serverNow()
  return sampleGames(people, firstSeenAt)
}

/** Sample tables and matches for the screens. Empty with an account, or until the sample people have loaded. */
export function useSampleGames(): SampleGames {
  const people = useSamplePeople()
  return people.length ? gamesOf(people) : NONE
}

/** A list of the games hub. Null until the server has sent it; without an account, samples. */
export function useHubList<Name extends keyof SampleGames>(name: Name) {
  const list = useGamesHub((hub) => hub[name])
  const samples = useSampleGames()
  return useHasSession() ? list : samples[name]
}
