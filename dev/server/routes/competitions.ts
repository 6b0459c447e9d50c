import type { CupEntry } from '#/competitions/cups/cup'
import { dayStreak, leagueDayKey, leagueSeason } from '#/competitions/leagues/seasons'
import { CHALLENGE_PATHS, PATH_BADGE_METRICS } from '#/competitions/paths/challengePaths'
import {
  type CupFlag,
  cupStatus,
  entryFlags,
  entryScore,
  HOLD_AFTER_FLAGS,
  ludoMatchPoints,
  matchPoints,
  type PrizeBand,
  prizeFor,
  rankStandings,
} from '#/core/rules/cups'
import {
  GROUP_SIZE,
  type LeagueTier,
  leagueMatchPoints,
  leaguePrizeFor,
  nextTier,
  PROMOTE,
  RELEGATE,
  rankLeague,
  type Season,
} from '#/core/rules/leagues'
import { clamp } from '#/lib/clamp'
import { fnv1a } from '#/lib/fnv1a'
import { type Match, matchesWith } from '../matches/matches'
import { rulesOf } from '../matches/rules'
import { type Call, Failure, type Here, invalidField, route } from '../route'
import { userCard } from '../town/card'
import type { User, World } from '../world'
import { addCount, addTally, talliedMedals } from './badges'
import { notifyUser } from './notifications'
import { holdingsOf } from './session'
import { payRewards } from './wallet'

const DAY = 24 * 60 * 60_000

const balances = (user: User) => ({ coins: holdingsOf(user).coins, diamonds: holdingsOf(user).diamonds, xp: Number(user.me.xp ?? 0) })

// Cups

interface Entrant {
  joinedAt: number
  device: string | undefined
  state: CupEntry['state']
  matches: { id: string; at: number; won: boolean; points: number; flags: CupFlag[]; place: number; seats: number }[]
  rank: number | null
  prize: number | null
  appeal: string | null
}

export interface TownCup {
  id: string
  game: string
  kind: 'evening' | 'weekly'
  startsAt: number
  endsAt: number
  entryCoins: number
  bands: PrizeBand[]
  maxMatches: number
  counted: number
  entrants: Map<number, Entrant>
  settled: boolean
}

export const cupsIn = (world: World) => world.dataOf('cups', () => new Map<string, TownCup>())

const EVENING = { entryCoins: 150, maxMatches: 8, counted: 5 }

/** For example `quiz-evening-2026-12-24`. */
function cupId(world: World, { game, kind, startsAt }: Pick<TownCup, 'game' | 'kind' | 'startsAt'>): string {
  const id = `${game}-${kind}-${leagueDayKey(startsAt)}`
  return cupsIn(world).has(id) ? `${id}-${world.nextId()}` : id
}

/** Opens a cup. By default it starts now and lasts three hours. */
export function openCup(world: World, change: Partial<TownCup> = {}): TownCup {
  const now = Date.now()
  const bands = [
    { from: 1, to: 1, gems: 120 },
    { from: 2, to: 3, gems: 60 },
    { from: 4, to: 10, gems: 24 },
    { from: 11, to: 25, gems: 9 },
  ]
  const basics = { game: 'monch2', kind: 'evening' as const, startsAt: now, ...change }
  const cup: TownCup = {
    id: cupId(world, basics),
    endsAt: now + DAY / 8,
    ...EVENING,
    bands,
    entrants: new Map(),
    settled: false,
    ...basics,
  }
  cupsIn(world).set(cup.id, cup)
  return cup
}

export function addEntrant(cup: TownCup, user: User, device?: string, joinedAt = Date.now()): Entrant {
  const entrant: Entrant = { joinedAt, device, state: 'active', matches: [], rank: null, prize: null, appeal: null }
  cup.entrants.set(user.id, entrant)
  return entrant
}

/** The points that a match earns in its cup. */
function pointsOf({ game, board, seats }: Match, user: number, place: number): number {
  if (rulesOf(game).tableView) {
    const { home = [] } = rulesOf(game).tableView!(board, (seat) => seats.find((player) => player.seat === seat)?.user ?? null) as {
      home?: { user_id: number; n: number }[]
    }
    return ludoMatchPoints(place, seats.length, home.find(({ user_id }) => user_id === user)?.n ?? 0)
  }
  return matchPoints([100, 100, place === 1 ? 100 : 0], place === 1)
}

/** Counts the matches that a user has played for a cup since the last call. */
function countMatches(here: Here, cup: TownCup, user: User, entrant: Entrant): void {
  for (const match of matchesWith(here, user)) {
    const id = String(match.id)
    const isOf = match.cup === cup.id && match.state === 'done' && match.endedAt! >= entrant.joinedAt && match.endedAt! < cup.endsAt
    if (!isOf || entrant.matches.length >= cup.maxMatches || entrant.matches.some((counted) => counted.id === id)) continue
    const own = match.result!.players.find(({ user_id }) => user_id === user.id)
    const place = own?.place ?? match.seats.length
    const points = own?.points ?? pointsOf(match, user.id, place)
    entrant.matches.push({ id, at: match.endedAt!, won: place === 1, points, flags: [], place, seats: match.seats.length })
  }
}

const rankEntrants = (cup: TownCup) =>
  rankStandings(
    [...cup.entrants].map(([user, entrant]) => ({
      user,
      points: entryScore(entrant, cup),
      matches: entrant.matches.length,
      at: entrant.joinedAt,
    })),
  )

/** Updates a cup to the current time. It pays once, two hours after its end. */
export function keepCup(here: Here, cup: TownCup): TownCup {
  const { world } = here
  // Deleted accounts appear on no leaderboard.
  for (const id of cup.entrants.keys()) if (!world.users.has(id)) cup.entrants.delete(id)
  if (cup.settled) return cup
  for (const [id, entrant] of cup.entrants) {
    const user = world.users.get(id)
    if (user && !user.ways) countMatches(here, cup, user, entrant)
  }
  const status = cupStatus(cup, Date.now())
  if (status === 'judging') for (const entrant of cup.entrants.values()) entrant.state = 'judging'
  if (status !== 'done') return cup
  cup.settled = true
  for (const entrant of cup.entrants.values()) entrant.state = 'closed'
  // Users without a match have no place, and get the entry back.
  for (const [id, { matches }] of cup.entrants) {
    const user = world.users.get(id)
    if (!user || user.ways || matches.length || !cup.entryCoins) continue
    payRewards(world, user, 'cup_entry', [{ kind: 'coin', amount: cup.entryCoins }])
    notifyUser(here, user, 'reward.granted', { kind: 'coin', amount: cup.entryCoins, claimed: true })
  }
  const placed = rankEntrants(cup).filter(({ matches }) => matches > 0)
  placed.forEach(({ user: id }, place) => {
    const entrant = cup.entrants.get(id)!
    const rank = place + 1
    const prize = prizeFor(cup, rank)
    const isSuspect = entryFlags(entrant) >= HOLD_AFTER_FLAGS
    Object.assign(entrant, { rank, prize, state: prize ? (isSuspect ? 'held' : 'paid') : 'closed' })
    const user = world.users.get(id)
    if (!user || user.ways) return
    if (entrant.state === 'paid') payRewards(world, user, 'cup_prize', [{ kind: 'gem', amount: prize }])
    if (entrant.state !== 'held') notifyUser(here, user, 'cup.result', { cupId: cup.id, rank, prize, paid: entrant.state === 'paid' })
  })
  return cup
}

const entryCard = (cup: TownCup, entrant: Entrant | undefined) =>
  entrant && {
    cup_id: cup.id,
    joined_at: entrant.joinedAt,
    state: entrant.state,
    rank: entrant.rank,
    prize: entrant.prize,
    hold_reason: entrant.state === 'held' ? 'fast' : null,
    matches: entrant.matches,
  }

function cupCard(cup: TownCup, user: User) {
  const { id, game, kind, startsAt, endsAt, entryCoins, bands, maxMatches, counted, entrants } = cup
  return {
    id,
    game,
    kind,
    starts_at: startsAt,
    ends_at: endsAt,
    entry_coins: entryCoins,
    bands,
    max_matches: maxMatches,
    counted,
    entrants: entrants.size,
    top3: rankEntrants(cup)
      .filter(({ points }) => points > 0)
      .slice(0, 3)
      .map((row) => row.user),
    entry: entryCard(cup, entrants.get(user.id)),
  }
}

function cupIn(call: Pick<Call, 'world' | 'realtime' | 'params'>): TownCup {
  const cup = cupsIn(call.world).get(call.params.id!)
  if (!cup) throw new Failure(404, 'not_found')
  return keepCup(call, cup)
}

/** Only users who entered a cup can play for it. */
export function checkEntered({ world, user }: Pick<Call, 'world' | 'user'>, cup: string | null): void {
  if (cup !== null && !cupsIn(world).get(cup)?.entrants.has(user.id)) throw new Failure(409, 'cup_not_entered')
}

// Leagues

interface Settlement {
  id: number
  season: string
  rank: number
  from: LeagueTier
  to: LeagueTier
  gems: number
  gold_days: number
  at: number
  seen: boolean
}

interface Standing {
  tier: LeagueTier
  settlements: Settlement[]
}

const LEAGUES = { quiz: ['quiz'], monch: ['monch', 'monch2'] }
type League = keyof typeof LEAGUES

export const leagueOf = (world: World, { id }: User, game: League): Standing => {
  const all = world.dataOf('leagues', () => new Map<string, Standing>())
  const key = `${id} ${game}`
  const known = all.get(key) ?? { tier: 'bronze', settlements: [] }
  all.set(key, known)
  return known
}

/** A user's points in a week, and the days on which they were earned. */
function weekOf(here: Here, user: User, game: League, { startsAt, endsAt }: Season) {
  const week = { points: 0, played: 0, days: [] as string[] }
  for (const { state, game: played, endedAt, result, isUncounted } of matchesWith(here, user)) {
    if (state !== 'done' || isUncounted || !LEAGUES[game].includes(played) || endedAt! < startsAt || endedAt! >= endsAt) continue
    const won = result!.players.some(({ user_id, place }) => user_id === user.id && place === 1)
    const day = leagueDayKey(endedAt!)
    week.points += leagueMatchPoints(won, dayStreak(week.days, day))
    week.played++
    if (!week.days.includes(day)) week.days.push(day)
  }
  return week
}

/** The tier in which a user plays or played. */
function tierIn(world: World, user: User, game: League, season: Season): LeagueTier {
  const { tier, settlements } = leagueOf(world, user, game)
  return settlements.find((settlement) => settlement.season === season.id)?.from ?? tier
}

/** A user's group: all real users of their tier, and residents who keep playing during the week. */
function groupOf(here: Here, viewer: User, game: League, season: Season, at: number) {
  const all = [...here.world.users.values()]
  const tier = tierIn(here.world, viewer, game, season)
  const visitors = all
    .filter((user) => !user.ways && tierIn(here.world, user, game, season) === tier)
    .map((user) => ({ ...weekOf(here, user, game, season), user, at: 0 }))
    .filter(({ played }) => played > 0)
  const passed = clamp((at - season.startsAt) / (season.endsAt - season.startsAt), 0.05, 1)
  const luck = ({ id }: User) => fnv1a(`${id} ${season.id}`)
  const neighbours = all
    .filter(({ ways }) => ways?.plays)
    .sort((a, b) => fnv1a(`${a.id} ${tier}`) - fnv1a(`${b.id} ${tier}`))
    .slice(0, Math.max(0, GROUP_SIZE - visitors.length))
    .map((user) => {
      const points = Math.round(((luck(user) % 420) * passed) / 5) * 5
      return { user, points, played: Math.ceil(points / 18), at: luck(user) }
    })
  return rankLeague([...visitors, ...neighbours])
}

/** Settles and pays each week once after its end. */
function settleWeeks(here: Here, user: User, game: League, now: number): void {
  const standing = leagueOf(here.world, user, game)
  const current = leagueSeason(game, now)
  const seasons = new Map(
    matchesWith(here, user)
      .filter(({ state, game: played, isUncounted }) => state === 'done' && !isUncounted && LEAGUES[game].includes(played))
      .map(({ endedAt }) => leagueSeason(game, endedAt!))
      .sort((a, b) => a.startsAt - b.startsAt)
      .map((season) => [season.id, season]),
  )
  for (const season of seasons.values()) {
    if (season.id === current.id || standing.settlements.some(({ season: settled }) => settled === season.id)) continue
    const group = groupOf(here, user, game, season, season.endsAt)
    const rank = group.findIndex((row) => row.user === user) + 1
    const from = standing.tier
    const { gems, goldDays } = leaguePrizeFor(from, rank)
    standing.tier = nextTier(rank, from)
    const settlement = { id: here.world.nextId(), season: season.id, rank, from, to: standing.tier, gems, gold_days: goldDays }
    standing.settlements.push({ ...settlement, at: season.endsAt, seen: false })
    payRewards(here.world, user, 'league', [
      { kind: 'gem', amount: gems },
      { kind: 'goldDays', amount: goldDays },
    ])
    notifyUser(here, user, 'league.result', {
      seasonId: season.id,
      rank,
      tier: standing.tier,
      moved: standing.tier !== from,
      gems,
      goldDays,
    })
  }
}

/** A league in which the user plays this week, or whose result is still unclaimed. */
function leagueCard(call: Call, game: League) {
  const { world, user } = call
  const now = Date.now()
  settleWeeks(call, user, game, now)
  const { tier, settlements } = leagueOf(world, user, game)
  const season = leagueSeason(game, now)
  const me = weekOf(call, user, game, season)
  const last = settlements.find(({ seen }) => !seen) ?? settlements.at(-1)
  if (!me.played && !last) return []
  return [
    {
      game,
      tier,
      season: { starts_at: season.startsAt },
      me,
      cut: { promote: PROMOTE, relegate: RELEGATE, size: GROUP_SIZE },
      group: groupOf(call, user, game, season, now).map(({ user: person, points, played }, place) => ({
        user: userCard(world, person, user),
        points,
        played,
        rank: place + 1,
      })),
      ...(last && { settlement: settlementCard(last) }),
    },
  ]
}

const settlementCard = ({ season: _, ...settlement }: Settlement) => settlement

// Challenge paths

const countsFor = (call: Call): Record<string, number> => talliedMedals(call, call.user).counts

addTally(({ world }, user) => {
  const ended = (['quiz', 'monch'] as const).flatMap((game) => leagueOf(world, user, game).settlements)
  return {
    tournament: [...cupsIn(world).values()].filter(({ entrants }) => entrants.has(user.id)).length,
    'season.done': ended.length,
    'season.rank1': ended.filter(({ rank }) => rank === 1).length,
  }
})

const claimsOf = (world: World, { id }: User) => world.dataOf(`challenges.${id}`, () => new Map<string, number>())

export const competitions = [
  route('GET /cups', (call) => ({
    data: [...cupsIn(call.world).values()].map((cup) => {
      const card = cupCard(keepCup(call, cup), call.user)
      return { ...card, podium: card.top3.map((id) => userCard(call.world, call.world.users.get(id)!, call.user)) }
    }),
  })),
  route('GET /cups/:id', (call) => {
    const cup = cupIn(call)
    return {
      data: cupCard(cup, call.user),
      board: rankEntrants(cup)
        .slice(0, 50)
        .map(({ user, points, matches }) => ({ user: userCard(call.world, call.world.users.get(user)!, call.user), points, matches })),
    }
  }),
  route('POST /cups/:id/enter', (call) => {
    const { user, headers } = call
    const cup = cupIn(call)
    const device = headers['x-device-id']
    const isHere = [...cup.entrants].some(([id, entrant]) => id === user.id || (device && entrant.device === device))
    if (isHere) throw new Failure(409, 'cup_already_entered')
    if (cupStatus(cup, Date.now()) !== 'open') throw new Failure(409, 'cup_not_open')
    if (holdingsOf(user).coins < cup.entryCoins) throw new Failure(409, 'insufficient_balance')
    holdingsOf(user).coins -= cup.entryCoins
    const { coins, diamonds } = balances(user)
    return { data: entryCard(cup, addEntrant(cup, user, device)), coins, diamonds }
  }),
  route('POST /cups/:id/appeal', { text: 'text' }, (call) => {
    const cup = cupIn(call)
    const entrant = cup.entrants.get(call.user.id)
    if (entrant?.state !== 'held') throw new Failure(409, 'nothing_held')
    if (call.body.text.length < 10) throw invalidField('text', 'short')
    entrant.appeal = call.body.text
    return { data: entryCard(cup, entrant) }
  }),

  route('GET /leagues', (call) => ({ data: [...leagueCard(call, 'quiz'), ...leagueCard(call, 'monch')] })),
  route('POST /leagues/settlements/:id/ack', ({ world, user, params }) => {
    const all = (['quiz', 'monch'] as const).flatMap((game) => leagueOf(world, user, game).settlements)
    const settlement = all.find(({ id }) => String(id) === params.id)
    if (!settlement) throw new Failure(404, 'not_found')
    settlement.seen = true
  }),

  route('GET /games/challenges', (call) => {
    const counts = countsFor(call)
    const claims = claimsOf(call.world, call.user)
    return {
      data: CHALLENGE_PATHS.map(({ steps }) => ({
        steps: steps.map(({ id, metric }) => ({ id, metric, at: counts[metric] ?? 0, claimed_at: claims.get(id) ?? null })),
      })),
    }
  }),
  route('POST /games/challenges/:id/claim', (call) => {
    const { world, user, params } = call
    const path = CHALLENGE_PATHS.find(({ steps }) => steps.some(({ id }) => id === params.id))
    const step = path?.steps.find(({ id }) => id === params.id)
    if (!path || !step) throw new Failure(404, 'not_found')
    const claims = claimsOf(world, user)
    if (claims.has(step.id)) throw new Failure(409, 'step_claimed')
    if ((countsFor(call)[step.metric] ?? 0) < step.target) throw new Failure(409, 'step_not_ready')
    claims.set(step.id, Date.now())
    payRewards(world, user, 'challenge', step.reward)
    if (step === path.steps.at(-1)) addCount(world, user, PATH_BADGE_METRICS[path.id])
    return balances(user)
  }),
]
