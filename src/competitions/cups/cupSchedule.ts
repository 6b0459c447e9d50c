import { serverNow } from '#/core/clock/serverClock'
import { serverDayStart, serverWeekStart } from '#/core/clock/serverDay'
import { orSamples } from '#/core/session/withoutAccount'
import type { GuestCupGame } from '#/games/platform/games'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import type { Person } from '#/people/person'
import { samplePeople } from '#/people/samplePeople'
import { useCompetitions } from '../competitionsStore'
import type { Cup, CupEntry } from './cup'
import { cupBoard } from './cupBoard'
import { useCupStore } from './cupStore'

type Shape = Pick<Cup, 'entryCoins' | 'bands' | 'maxMatches' | 'counted' | 'entrants'>

/** Gems for the first place, the next two, up to the tenth, and up to the last paid rank. */
const prizeBands = (first: number, third: number, tenth: number, [last, gems]: [rank: number, gems: number]) => [
  { from: 1, to: 1, gems: first },
  { from: 2, to: 3, gems: third },
  { from: 4, to: 10, gems: tenth },
  { from: 11, to: last, gems },
]

/** Cups that the phone generates for signed-out users. */
const CUP_SHAPES: Record<GuestCupGame, Record<Cup['kind'], Shape>> = {
  quiz: {
    evening: { entryCoins: 150, bands: prizeBands(120, 60, 24, [25, 9]), maxMatches: 8, counted: 5, entrants: 212 },
    weekly: { entryCoins: 500, bands: prizeBands(450, 180, 75, [50, 24]), maxMatches: 12, counted: 6, entrants: 1480 },
  },
  monch2: {
    evening: { entryCoins: 200, bands: prizeBands(135, 66, 27, [25, 9]), maxMatches: 4, counted: 3, entrants: 168 },
    weekly: { entryCoins: 600, bands: prizeBands(540, 210, 84, [50, 27]), maxMatches: 8, counted: 5, entrants: 940 },
  },
}
export const CUP_GAMES = Object.keys(CUP_SHAPES) as GuestCupGame[]

const shapeOf = (game: string, kind: string): Shape | undefined => CUP_SHAPES[game as GuestCupGame]?.[kind as Cup['kind']]

/** For example `quiz-evening-2026-12-24T14`. The hour tells the cups of one day apart. */
const cupId = (game: string, kind: string, startsAt: number) => `${game}-${kind}-${new Date(startsAt).toISOString().slice(0, 13)}`

export function cupFromShape(
  game: string,
  kind: Cup['kind'],
  now: number,
  startsAt: number,
  endsAt: number,
  id = cupId(game, kind, startsAt),
): Cup {
  const shape = shapeOf(game, kind)
  if (!shape) throw new Error(`no cup shape for ${game}/${kind}`)
  const cup = { id, game, kind, startsAt, endsAt, ...shape }
  const minute = Math.min(endsAt, Math.floor(now / MINUTE) * MINUTE)
  return {
    ...cup,
    top3: cupBoard(cup, minute)
      .slice(0, 3)
      .map(({ userId }) => userId),
  }
}

/** The hours at which an evening cup begins, from the evening before to the next night. Each ends when the next one begins. */
const EVENING_STARTS = [-1, 4, 9, 14, 18, 23, 28]

function eveningTimes(now: number): [startsAt: number, endsAt: number] {
  const starts = EVENING_STARTS.map((hour) => serverDayStart(now) + hour * HOUR)
  const next = starts.findIndex((start) => start > now)
  return [starts[next - 1]!, starts[next]!]
}

/** The cup that is running now. The main one is from 18:00 to 23:00, and others fill the rest of the day. */
export const eveningCup = (now: number, game = 'quiz'): Cup => cupFromShape(game, 'evening', now, ...eveningTimes(now))

/** The next Thursday at 18:00 on the server. On a Thursday, it is the one a week later. Weeks begin on Saturday. */
export const nextThursday = (now: number): number => serverWeekStart(now + 2 * DAY) + 5 * DAY + 18 * HOUR

function weeklyTimes(now: number): [startsAt: number, endsAt: number] {
  // The cup ends 47 hours after the beginning of its Thursday, and is shown until then.
  const startsAt = nextThursday(now - 47 * HOUR)
  return [startsAt, startsAt + 29 * HOUR]
}

/** From Thursday at 18:00 to Friday at 23:00: the running cup, or the next one. */
export const weeklyCup = (now: number, game = 'quiz'): Cup => cupFromShape(game, 'weekly', now, ...weeklyTimes(now))

export function previousEveningCup(now: number, game = 'quiz'): Cup {
  const cup = eveningCup(now, game)
  const { id, startsAt, endsAt, entrants } = cup
  return { ...cup, id: `${id}-prev`, startsAt: startsAt - DAY, endsAt: endsAt - DAY, entrants: Math.round(entrants * 0.93) }
}

type Cups = Record<string, Cup> | null

/** Running cups first, then upcoming ones. */
function sortCups(cups: readonly Cup[], now: number): Cup[] {
  const startRank = ({ startsAt, endsAt }: Cup) => (startsAt <= now && now < endsAt ? 0 : 1)
  return [...cups].sort((a, b) => startRank(a) - startRank(b) || a.startsAt - b.startsAt || a.endsAt - b.endsAt)
}

const serverCups = (now: number, cups: Cups): Cup[] | null => cups && sortCups(Object.values(cups), now)

const localCups = (now: number) =>
  sortCups(
    CUP_GAMES.flatMap((game) => [eveningCup(now, game), weeklyCup(now, game)]),
    now,
  )

/** A cup that the user has entered without an account. Its start and end follow from the time of entry. */
function enteredCup({ cupId: id, joinedAt }: CupEntry, now: number): Cup[] {
  const [game = '', kind = ''] = id.split('-')
  if (!shapeOf(game, kind)) return []
  return kind === 'weekly'
    ? [cupFromShape(game, kind, now, ...weeklyTimes(joinedAt), id)]
    : [cupFromShape(game, 'evening', now, ...eveningTimes(joinedAt), id)]
}

function allLocalCups(now: number): Cup[] {
  const cups = [...localCups(now), ...CUP_GAMES.map((game) => previousEveningCup(now, game))]
  const others = Object.values(useCupStore.getState().entries).filter(({ cupId }) => !cups.some(({ id }) => id === cupId))
  return [...cups, ...others.flatMap((entry) => enteredCup(entry, now))]
}

/** Running and upcoming cups. `cups` are those of `useCompetitions`. */
export const upcomingCups = (now: number, cups: Cups = useCompetitions.getState().cups): Cup[] =>
  orSamples(
    serverCups(now, cups)?.filter(({ endsAt }) => endsAt > now),
    () => localCups(now),
  )

/** All known cups, including finished ones. */
export const allCups = (now: number, cups: Cups = useCompetitions.getState().cups): Cup[] =>
  orSamples(serverCups(now, cups), () => allLocalCups(now))

export const cupById = (id: string, at = serverNow()): Cup | undefined => allCups(at).find((cup) => cup.id === id)

/** The leading players of a cup. */
export function cupLeaders(
  { id, top3 }: Pick<Cup, 'id' | 'top3'>,
  { cupBoards, cupPodiums }: Pick<ReturnType<typeof useCompetitions.getState>, 'cupBoards' | 'cupPodiums'> = useCompetitions.getState(),
): Person[] {
  const known = [...(cupBoards[id] ?? []).map(({ person }) => person), ...(cupPodiums[id] ?? []), ...samplePeople()]
  return top3.flatMap((leader) => known.find((person) => person?.id === leader) ?? [])
}
