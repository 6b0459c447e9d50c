import { serverNow } from '#/core/net/serverClock'
import { serverDayStart, serverWeekStart } from '#/core/net/serverDay'
import { orSamples } from '#/core/net/withoutAccount'
import type { GuestCupGame } from '#/games/platform/games'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import type { Person } from '#/people/person'
import { DEMO_PERSONAS } from '#/people/samplePeople'
import { useCompetitions } from '../competitionsStore'
import type { Cup } from './cup'
import { cupBoard } from './cupBoard'

type Shape = Pick<Cup, 'entryCoins' | 'bands' | 'maxMatches' | 'counted' | 'entrants'>

/** Gems for the first place, the next two, up to the tenth, and up to the last paid rank. */
const bands = (first: number, third: number, tenth: number, [last, gems]: [rank: number, gems: number]) => [
  { from: 1, to: 1, gems: first },
  { from: 2, to: 3, gems: third },
  { from: 4, to: 10, gems: tenth },
  { from: 11, to: last, gems },
]

/** Cups that the phone generates for signed-out users. */
const CUP_SHAPES: Record<GuestCupGame, Record<Cup['kind'], Shape>> = {
  quiz: {
    evening: { entryCoins: 150, bands: bands(120, 60, 24, [25, 9]), maxMatches: 8, counted: 5, entrants: 212 },
    weekly: { entryCoins: 500, bands: bands(450, 180, 75, [50, 24]), maxMatches: 12, counted: 6, entrants: 1480 },
  },
  monch2: {
    evening: { entryCoins: 200, bands: bands(135, 66, 27, [25, 9]), maxMatches: 4, counted: 3, entrants: 168 },
    weekly: { entryCoins: 600, bands: bands(540, 210, 84, [50, 27]), maxMatches: 8, counted: 5, entrants: 940 },
  },
}
export const CUP_GAMES = Object.keys(CUP_SHAPES) as GuestCupGame[]

export function cupFromShape(game: string, kind: Cup['kind'], now: number, startsAt: number, endsAt: number): Cup {
  const shape = CUP_SHAPES[game as GuestCupGame]?.[kind]
  if (!shape) throw new Error(`no cup shape for ${game}/${kind}`)
  const id = `${game}-${kind}-${new Date(startsAt).toISOString().slice(0, 10)}`
  const cup = { id, game, kind, startsAt, endsAt, ...shape }
  const minute = Math.min(endsAt, Math.floor(now / MINUTE) * MINUTE)
  return {
    ...cup,
    top3: cupBoard(cup, minute)
      .slice(0, 3)
      .map(({ userId }) => userId),
  }
}

/** From 18:00 to 23:00. At other times it has just begun, so that there is always a running cup. */
export function eveningCup(now: number, game = 'quiz'): Cup {
  const [six, eleven] = [18, 23].map((hour) => serverDayStart(now) + hour * HOUR) as [number, number]
  const begun = now - 1.25 * HOUR
  return now >= six && now < eleven
    ? cupFromShape(game, 'evening', now, six, eleven)
    : cupFromShape(game, 'evening', now, begun, begun + 5 * HOUR)
}

/** The next Thursday at 18:00 on the server. On a Thursday, it is the one a week later. Weeks begin on Saturday. */
export const nextThursday = (now: number): number => serverWeekStart(now + 2 * DAY) + 5 * DAY + 18 * HOUR

/** Starts on the evening of the next Thursday. */
export function weeklyCup(now: number, game = 'quiz'): Cup {
  const startsAt = nextThursday(now)
  return cupFromShape(game, 'weekly', now, startsAt, startsAt + 29 * HOUR)
}

export function previousEveningCup(now: number, game = 'quiz'): Cup {
  const cup = eveningCup(now, game)
  const { id, startsAt, endsAt, entrants } = cup
  return { ...cup, id: `${id}-prev`, startsAt: startsAt - DAY, endsAt: endsAt - DAY, entrants: Math.round(entrants * 0.93) }
}

type Cups = Record<string, Cup> | null

/** Running cups first, then upcoming ones. */
function inOrder(cups: readonly Cup[], now: number): Cup[] {
  const waits = ({ startsAt, endsAt }: Cup) => (startsAt <= now && now < endsAt ? 0 : 1)
  return [...cups].sort((a, b) => waits(a) - waits(b) || a.startsAt - b.startsAt || a.endsAt - b.endsAt)
}

const serverCups = (now: number, cups: Cups): Cup[] | null => cups && inOrder(Object.values(cups), now)

const ownCups = (now: number) =>
  inOrder(
    CUP_GAMES.flatMap((game) => [eveningCup(now, game), weeklyCup(now, game)]),
    now,
  )

/** Running and upcoming cups. `cups` are those of `useCompetitions`. */
export const upcomingCups = (now: number, cups: Cups = useCompetitions.getState().cups): Cup[] =>
  orSamples(
    serverCups(now, cups)?.filter(({ endsAt }) => endsAt > now),
    () => ownCups(now),
  )

/** All known cups, including finished ones. */
export const allCups = (now: number, cups: Cups = useCompetitions.getState().cups): Cup[] =>
  orSamples(serverCups(now, cups), () => [...ownCups(now), ...CUP_GAMES.map((game) => previousEveningCup(now, game))])

export const cupById = (id: string, at = serverNow()): Cup | undefined => allCups(at).find((cup) => cup.id === id)

/** The leading players of a cup. */
export function cupLeaders(
  { id, top3 }: Pick<Cup, 'id' | 'top3'>,
  { cupBoards, cupPodiums }: Pick<ReturnType<typeof useCompetitions.getState>, 'cupBoards' | 'cupPodiums'> = useCompetitions.getState(),
): Person[] {
  const known = [...(cupBoards[id] ?? []).map(({ person }) => person), ...(cupPodiums[id] ?? []), ...orSamples(null, () => DEMO_PERSONAS)]
  return top3.flatMap((leader) => known.find((person) => person?.id === leader) ?? [])
}
