import { serverDayStart } from '#/core/clock/serverDay'
import { tableCallCode } from '#/games/platform/sayPhrases'
import { mulberry32 } from '#/lib/mulberry32'
import { HOUR } from '#/lib/time'
import { XP_AWARDS } from '#/rewards/level/progressStore'
import { guardChannel } from '../realtime'
import { Failure, type Here } from '../route'
import { actorOf, notifyUser } from '../routes/notifications'
import { holdingsOf } from '../routes/session'
import { canSeePlayers } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import type { User, World } from '../world'
import { rulesOf, type Turn } from './rules'

interface Seat {
  seat: number
  /** Null: the computer plays. */
  user: number | null
  /** When this player's app was last heard from. */
  heardAt: number
  /** `away` is reported by the app; `out` means that the computer has played for this player since. */
  away: boolean
  out: boolean
  missed: boolean
  left: boolean
  /** The user has given up or cancelled the match, and needs no notice of its end. */
  endedIt?: boolean
}

interface Step {
  version: number
  seat: number
}

export interface Match {
  id: number
  game: string
  cup: string | null
  /** Code of the table at which the match began. */
  code: string | null
  seats: Seat[]
  state: 'playing' | 'done' | 'void'
  version: number
  steps: Step[]
  startedAt: number
  /** Start of the current turn. */
  turnAt: number
  board: unknown
  /** Set when the match is over; players by place, the winner first. */
  result: {
    players: { user_id: number; place: number; coins: number; xp: number; points?: number; correct?: number }[]
    void: boolean
  } | null
  endedAt: number | null
  /** A player has moved, not only the computer for them. */
  hasBegun?: boolean
  /** The match pays nothing, and is left out of rankings and leagues. */
  isUncounted?: boolean
  /** Spectators, and when each was last heard from. */
  watchers: Map<number, number>
  /** The state that players were last sent. */
  told: string
  /** Code of the table to which a player has called the others for the next match. */
  next?: string
}

const HOUSE_MS = 1500
const AWAY_MS = 8000
const GONE_MS = 60_000

const matchesOf = (world: World) => world.dataOf('matches', () => new Map<number, Match>())
const channelOf = ({ id }: Match) => `private-match.${id}`
const playersOf = ({ seats }: Match) => seats.map(({ user }) => user)
const canSee = (world: World, match: Match, viewer: User) => canSeePlayers(world, viewer, playersOf(match))
guardChannel('match', (world, user, id) => {
  const match = matchesOf(world).get(id)
  return !!match && canSee(world, match, user)
})

/** Phrases that players can send each other. Some servers number them. */
const phrasesOf = (world: World) => PHRASES.map((phrase, k) => ({ ...phrase, id: world.chooseForm(phrase.id, k + 1) }))
const PHRASES = [
  { id: 'hi', fa: 'سلام! بازی خوبی داشته باشیم', en: 'Hi! Have a good game' },
  { id: 'nice', fa: 'چه حرکتی!', en: 'Nice move!' },
  { id: 'hurry', fa: 'بجنبید دیگر', en: 'Come on!' },
  { id: 'thanks', fa: 'ممنون، خوش گذشت', en: 'Thanks, that was fun' },
]

/** A user's saved settings of a game. */
export const gameSettings = (world: World, user: Pick<User, 'id'> | undefined, game: string): Record<string, unknown> =>
  world.dataOf(`games.settings.${user?.id}.${game}`, () => ({}))

/** `settings`: by default, the host's. */
export function openMatch(
  here: Here,
  game: string,
  came: readonly User[],
  cup: string | null = null,
  code: string | null = null,
  settings = gameSettings(here.world, came[0], game),
): Match {
  const { world } = here
  const rules = rulesOf(game)
  const now = Date.now()
  const id = world.nextId()
  const players = rules.mixes && mulberry32(id)() < 0.5 ? came.toReversed() : came
  const order = rules.seats(game)
  const match: Match = {
    id,
    game,
    cup,
    code,
    seats: order.map((seat, k) => ({
      seat,
      user: players[k]?.id ?? null,
      heardAt: now,
      away: false,
      out: false,
      missed: false,
      left: false,
    })),
    state: 'playing',
    version: 0,
    steps: [],
    startedAt: now,
    turnAt: now,
    result: null,
    endedAt: null,
    told: '',
    board: rules.startBoard(order, id * 7919, {
      now,
      settings,
      players: order.map((_, k) => ({ isBot: !players[k] || !!players[k].ways, settings: gameSettings(world, players[k], game) })),
      earlier: [...matchesOf(world).values()]
        .filter((other) => other.game === game && players.some(({ id, ways }) => !ways && playersOf(other).includes(id)))
        .map(({ board }) => board),
    }),
    watchers: new Map(),
  }
  matchesOf(world).set(id, match)
  for (const player of players)
    here.realtime.sendToUser(player, 'match.ready', { match_id: id, match: matchCard(world, match, player), both: true })
  return match
}

/** Whether a real user sits there, for whom the table waits. It doesn't wait if only their phone has been silent for a minute. */
function isWaitedFor(world: World, { seats }: Match, { user, left, out, away, heardAt }: Seat): boolean {
  const person = world.users.get(user ?? 0)
  const isGone = Math.max(...seats.map((seat) => seat.heardAt)) - heardAt > GONE_MS
  return !!person && !person.ways && !left && !out && !away && !isGone
}

function presenceOf(world: World, seat: Seat, now: number): string {
  if (seat.left) return 'gone'
  if (seat.user === null || world.users.get(seat.user)?.ways) return 'here'
  const silent = now - seat.heardAt
  if (silent > GONE_MS) return 'gone'
  if (seat.out) return 'out'
  if (seat.away || silent > AWAY_MS) return 'away'
  return seat.missed ? 'auto' : 'here'
}
const presenceIn = (world: World, match: Match) =>
  Object.fromEntries(match.seats.map((seat) => [seat.seat, presenceOf(world, seat, Date.now())]))

/** Whether a player looks at the match. In the background or without a network, the app's socket stays connected for minutes. */
function isLooking({ realtime }: Here, match: Match, { user, away, heardAt }: Seat): boolean {
  // In a quiz, players send no heartbeats.
  const isSilent = match.game !== 'quiz' && Date.now() - heardAt > AWAY_MS
  return user !== null && !away && !isSilent && realtime.isListening({ id: user }, channelOf(match))
}

/** The players who look at the match or have left it. */
export const playersWhoKnow = (here: Here, match: Match): number[] =>
  match.seats.flatMap((seat) => (seat.user !== null && (seat.left || seat.out || isLooking(here, match, seat)) ? [seat.user] : []))

function deadlineOf({ state, turnAt, game, board }: Match): number | null {
  const { anytime, turnMs } = rulesOf(game)
  if (state !== 'playing') return null
  return anytime ? anytime.deadline(board) : turnAt + turnMs
}

/** A match as one user sees it. Spectators have no `me`. */
export function matchCard(world: World, match: Match, viewer?: User) {
  const { id, game, state, version, result, cup, board, seats } = match
  const presence = presenceIn(world, match)
  const own = seats.find(({ user }) => user !== null && user === viewer?.id)
  const other = world.users.get(seats.find((seat) => seat !== own)?.user ?? 0)
  const rules = rulesOf(game)
  return {
    id,
    game,
    state: state === 'playing' && own && rules.onlyWaits?.(board, own.seat) ? 'waiting' : state,
    version,
    phrases: phrasesOf(world),
    cup_id: cup,
    deadline_at: deadlineOf(match),
    result: resultCard(result),
    ...rules.matchView(board, !own || earnsCoins(world, match, own.user!)),
    players: seats.map(({ seat, user, left }) => {
      const person = world.users.get(user ?? 0)
      return {
        seat,
        presence: presence[seat],
        user: person ? userCard(world, person, viewer) : null,
        ...rules.playerView?.(board, seat, { isBot: !person, left }),
      }
    }),
    ...(own && match.code && { code: world.chooseForm(match.code, Number(match.code)) }),
    ...(own && rules.ownView && { me: rules.ownView(board, own.seat, own.left) }),
    ...(own &&
      rules.opponentView && { opponent: { user: other ? userCard(world, other, viewer) : null, ...rules.opponentView(board, own.seat) } }),
  }
}

/** Places and cup points stay on the server. */
const resultCard = (result: Match['result']) =>
  result && { ...result, players: result.players.map(({ place: _, points: __, ...own }) => own) }

export const stepsSince = ({ steps }: Match, since: number): Step[] => steps.filter((step) => step.version > since)

/** Changes since a version. Some servers send the whole match with them. */
export function changesSince(world: World, match: Match, since: number, viewer: User) {
  const { version, result, state, board, game } = match
  const changes = { version, state, result: resultCard(result), deadline_at: deadlineOf(match), ...rulesOf(game).changesView?.(board) }
  return { ...world.chooseForm(changes, matchCard(world, match, viewer)), events: stepsSince(match, since) }
}

function addStep(here: Here, match: Match, seat: number, step: object, at: number): Step {
  const made = { ...step, version: ++match.version, seat }
  match.steps.push(made)
  match.turnAt = at
  const { id: match_id, version, game, board } = match
  const told = { version, deadline_at: deadlineOf(match), presence: presenceIn(here.world, match) }
  const { anytime } = rulesOf(game)
  const event = typeof anytime?.event === 'function' ? anytime.event(made) : anytime?.event
  const user_id = match.seats.find((player) => player.seat === seat)?.user
  const news = anytime?.eventData(board, made, { ...told, user_id, card: () => matchCard(here.world, match) }) ?? { ...told, steps: [made] }
  here.realtime.publish(channelOf(match), event ?? 'match.events', { match_id, ...news })
  return made
}

/** Applies a turn to the match. */
function applyTurn(here: Here, match: Match, seat: number, { board, step }: Turn<unknown>, at: number): Step[] {
  const { seatToPlay } = rulesOf(match.game)
  const before = seatToPlay(match.board)
  match.board = board
  const steps = step ? [addStep(here, match, seat, step, at)] : []
  if (seatToPlay(board) !== before) notifyNextPlayer(here, match, seat)
  return steps
}

/** Only turns that last for hours are announced. */
function notifyNextPlayer(here: Here, match: Match, from: number): void {
  const { users } = here.world
  const deadline = deadlineOf(match)
  const next = match.seats.find(({ seat }) => seat === rulesOf(match.game).seatToPlay(match.board))
  const [player, actor] = [next, match.seats.find(({ seat }) => seat === from)].map((seat) => users.get(seat?.user ?? 0))
  if (!next || !player || !actor || !deadline || deadline < Date.now() + HOUR || isLooking(here, match, next)) return
  notifyUser(here, player, 'turn.yours', { actor: actorOf(actor), matchId: match.id, deadline })
}

const PRIZES = [30, 12, 6, 0]
const DRAW_COINS = 15
/** How many matches a day pay a user, and how many with the same players count at all. */
const PAID_A_DAY = 30
const WITH_SAME_A_DAY = 10

/** The matches that counted on the same day before this one ended. */
function countedBefore(world: World, match: Match): Match[] {
  const until = match.endedAt ?? Date.now()
  const from = serverDayStart(until)
  return [...matchesOf(world).values()].filter(
    (other) => other !== match && other.state === 'done' && !other.isUncounted && other.endedAt! >= from && other.endedAt! <= until,
  )
}

function isRepeated(world: World, match: Match): boolean {
  const keyOf = (one: Match) => playersOf(one).toSorted().join()
  return countedBefore(world, match).filter((other) => keyOf(other) === keyOf(match)).length >= WITH_SAME_A_DAY
}

/** Whether a match pays a user, or would if it ended now. Otherwise, two users could earn without end by giving up in turn. */
const earnsCoins = (world: World, match: Match, user: number): boolean =>
  !(match.isUncounted ?? isRepeated(world, match)) &&
  countedBefore(world, match).filter((other) => playersOf(other).includes(user)).length < PAID_A_DAY

function payResults(here: Here, match: Match, places: readonly number[], isGivenUp = false): void {
  const { world, realtime } = here
  const rules = rulesOf(match.game)
  match.isUncounted = (isGivenUp && !match.hasBegun) || isRepeated(world, match)
  const isDrawn = rules.isDrawn?.(match.board) === true
  match.state = places.length ? 'done' : 'void'
  match.endedAt = Date.now()
  const players = match.seats.flatMap(({ seat, user, left }) => {
    if (user === null) return []
    const place = isDrawn ? 0 : places.indexOf(seat) + 1
    const paid = rules.resultFields?.(match.board, seat)
    // A lost game earns as much XP as a won one.
    const finished = place > 0 && !left
    if (!earnsCoins(world, match, user)) return { user_id: user, place, ...paid, coins: 0, xp: 0 }
    if (isDrawn) return { user_id: user, place, coins: DRAW_COINS, xp: XP_AWARDS.game, ...paid }
    return { user_id: user, place, coins: finished ? (PRIZES[place - 1] ?? 0) : 0, xp: finished ? XP_AWARDS.game : 0, ...paid }
  })
  for (const { user_id, coins, xp } of players) {
    const player = world.users.get(user_id)
    if (!player) continue
    holdingsOf(player).coins += coins
    player.me.xp = Number(player.me.xp ?? 0) + xp
  }
  match.result = { players, void: match.state === 'void' }
  realtime.publish(channelOf(match), 'match.settled', { match_id: match.id, result: resultCard(match.result) })
  const hasWinner = places.length > 0 && !isDrawn
  for (const seat of match.seats) {
    const player = world.users.get(seat.user ?? 0)
    if (!player || seat.left || seat.endedIt || isLooking(here, match, seat)) continue
    notifyUser(here, player, 'game.result', { matchId: match.id, ...(hasWinner && { won: places[0] === seat.seat }) })
  }
}

function payIfOver(here: Here, match: Match, isGivenUp = false): void {
  const { board, seats, state, version } = match
  const rules = rulesOf(match.game)
  const present = seats.filter(({ left }) => !left).map(({ seat }) => seat)
  const given = seats.filter(({ left }) => left).map(({ seat }) => seat)
  if (state !== 'playing') return
  const places = rules.finalPlaces(board).filter((seat) => !given.includes(seat))
  // No opponent is left.
  if (present.filter((seat) => !rules.isPlaced?.(board, seat)).length < 2)
    payResults(here, match, [...new Set([...places, ...present, ...given])], isGivenUp)
  else if ((version > 0 || rules.anytime) && rules.seatToPlay(board) === null) payResults(here, match, [...places, ...given], isGivenUp)
}

/** Whether a player has finished while the match continues, so that they can't lose by leaving. */
function hasPlayed({ game, board }: Match, { seat }: Seat): boolean {
  const { isPlaced, waitsFor } = rulesOf(game)
  return isPlaced?.(board, seat) ?? waitsFor?.(board, seat) === false
}

/**
 * Advances a match to the current time: the computer plays its own turns and those of players who are away or late. Every request about a
 * match calls this first, so matches need no timers.
 */
function advanceMatch(here: Here, match: Match): Match {
  const rules = rulesOf(match.game)
  const now = Date.now()
  const isBot = (place: number) => {
    const person = here.world.users.get(match.seats.find(({ seat }) => seat === place)?.user ?? 0)
    return !person || !!person.ways
  }
  while (match.state === 'playing' && rules.anytime) {
    const passed = rules.anytime.nextEvent(match.board, now, { isBot, version: match.version })
    if (!passed) break
    applyTurn(here, match, passed.seat, passed, passed.at)
    payIfOver(here, match)
  }
  while (match.state === 'playing' && !rules.anytime) {
    const seat = match.seats.find((player) => player.seat === rules.seatToPlay(match.board))
    const due = match.turnAt + (seat && !isWaitedFor(here.world, match, seat) ? HOUSE_MS : rules.turnMs)
    if (due > now) break
    if (!seat) {
      payResults(here, match, [])
      break
    }
    if (isWaitedFor(here.world, match, seat)) seat.missed = true
    applyTurn(here, match, seat.seat, rules.playBotMove(match.board), due)
    payIfOver(here, match)
  }
  return match
}

/** A match in its current state. */
export function matchById(here: Here, id: unknown): Match {
  const match = matchesOf(here.world).get(Number(id))
  if (!match) throw new Failure(404, 'not_found')
  return advanceMatch(here, match)
}

/** The same for a user who wants to play or watch. */
export function matchFor(here: Here, viewer: User, id: unknown): Match {
  const match = matchById(here, id)
  if (!canSee(here.world, match, viewer)) throw new Failure(404, 'not_found')
  return match
}

/** Whether a user still plays in a match. They may have given up or finished before the others. */
export const isPlaying = ({ game, board, seats }: Match, id: number): boolean =>
  seats.some(({ seat, user, left }) => user === id && !left && !rulesOf(game).isPlaced?.(board, seat))

/** The first seat that the computer still plays. */
export const botSeatIn = ({ game, board, seats }: Match): Seat | undefined =>
  seats.find(({ seat, user }) => user === null && !rulesOf(game).isPlaced?.(board, seat))

/** Takes over a seat from the computer. The app doesn't know the step, so everybody reads the whole match again, with its new player. */
export function replaceBot(here: Here, match: Match, user: User): Match {
  const seat = botSeatIn(match)!
  Object.assign(seat, { user: user.id, heardAt: Date.now() })
  addStep(here, match, seat.seat, { action: 'join', pawn: null, events: [] }, match.turnAt)
  here.realtime.sendToUser(user, 'match.ready', { match_id: match.id, match: matchCard(here.world, match, user), both: true })
  return match
}

export const forgetMatch = (world: World, id: number) => matchesOf(world).delete(id)

/** Whether these are all who have played a match to its end and were then called to the table with this code. */
export function areAllBack(world: World, id: number | null, { code, players }: { code: string; players: readonly number[] }): boolean {
  const match = matchesOf(world).get(id ?? 0)
  return match?.next === code && match.seats.every(({ user, left }) => user === null || left || players.includes(user))
}

/** Matches of this game that users have begun with each other between two times. */
export const begunMatches = (world: World, game: string, users: readonly number[], after: number, before: number): Match[] =>
  [...matchesOf(world).values()].filter(
    (match) =>
      match.game === game && match.startedAt > after && match.startedAt < before && users.every((id) => playersOf(match).includes(id)),
  )

export const matchesWith = (here: Here, user: User): Match[] =>
  [...matchesOf(here.world).values()]
    .filter(({ seats }) => seats.some((seat) => seat.user === user.id))
    .map((match) => advanceMatch(here, match))

function seatOf(match: Match, user: User): Seat {
  const seat = match.seats.find((player) => player.user === user.id)
  if (!seat) throw new Failure(403, 'not_seated')
  return seat
}

function publishPresence({ world, realtime }: Here, match: Match): void {
  const presence = presenceIn(world, match)
  if (match.told === JSON.stringify(presence)) return
  match.told = JSON.stringify(presence)
  realtime.publish(channelOf(match), 'match.presence', { match_id: match.id, presence })
}

/** Performs a player's action: one of the game's own, or `leave`. Returns the resulting steps. */
export function performAction(here: Here, user: User, id: unknown, name: string, data: Record<string, unknown>) {
  const match = matchById(here, id)
  const seat = seatOf(match, user)
  const rules = rulesOf(match.game)
  const steps: Step[] = []
  const isGivenUp = name === 'leave' || name === 'quit'
  if (isGivenUp && match.state === 'playing' && hasPlayed(match, seat)) setAway(here, user, id, { away: true, out: true })
  else if (name === 'leave' && !rules.actions.leave) {
    if (match.state === 'playing' && !seat.left) {
      seat.left = true
      steps.push(addStep(here, match, seat.seat, { action: 'forfeit', pawn: null, events: [] }, match.turnAt))
    }
  } else {
    const action = Object.hasOwn(rules.actions, name) ? rules.actions[name] : undefined
    if (!action) throw new Failure(404, 'not_found')
    if (match.state !== 'playing' || seat.left) throw new Failure(409, 'match_over')
    // The action arrived again through the other channel, or belongs to an older board.
    if (!rules.anytime && data.version !== match.version) throw new Failure(409, 'stale_turn')
    if (!rules.anytime && rules.seatToPlay(match.board) !== seat.seat) throw new Failure(409, 'not_your_turn')
    const now = Date.now()
    const turn = action.run(match.board, data, { seat: seat.seat, now, version: match.version })
    if (!turn) throw new Failure(422, 'illegal_step')
    Object.assign(seat, { heardAt: now, missed: false, endedIt: ['leave', 'quit', 'abort'].includes(name) })
    steps.push(...applyTurn(here, match, seat.seat, turn, now))
    if (steps.length && !isGivenUp) match.hasBegun = true
  }
  payIfOver(here, match, isGivenUp)
  return { match, steps }
}

/** Like `performAction`, with the response that the app gets. */
export function playAction(here: Here, user: User, id: unknown, name: string, data: Record<string, unknown>) {
  const { match, steps } = performAction(here, user, id, name, data)
  return { data: matchCard(here.world, match, user), ...rulesOf(match.game).replyFields?.(name, steps) }
}

export function setAway(here: Here, user: User, id: unknown, { away, out }: Record<string, unknown>): void {
  const match = matchById(here, id)
  const seat = seatOf(match, user)
  Object.assign(seat, { away: away !== false, out: away !== false && (out === true || seat.out), missed: false, heardAt: Date.now() })
  publishPresence(here, match)
}

/** Notes that a player's or spectator's app is connected. */
export function noteConnection(here: Here, user: User, id: unknown, watch: boolean): void {
  const match = matchById(here, id)
  const now = Date.now()
  const seat = match.seats.find((player) => player.user === user.id)
  if (seat && !watch) seat.heardAt = now
  const before = String([...match.watchers.keys()])
  if (watch) match.watchers.set(user.id, now)
  for (const [watcher, at] of match.watchers) if (now - at > AWAY_MS) match.watchers.delete(watcher)
  // A spectator who has just joined gets the list with their next heartbeat, once they listen to the match.
  if (watch || String([...match.watchers.keys()]) !== before) {
    const people = [...match.watchers.keys()].flatMap((watcher) => here.world.users.get(watcher) ?? [])
    const crowd = { match_id: match.id, count: people.length, people: people.slice(0, 20).map((person) => userCard(here.world, person)) }
    here.realtime.publish(channelOf(match), 'match.crowd', crowd)
  }
  publishPresence(here, match)
}

export function sendReaction({ world, realtime }: Here, user: User, id: unknown, emoji: unknown): void {
  const match = matchById({ world, realtime }, id)
  const seat = match.seats.find((player) => player.user === user.id)?.seat ?? null
  const told = { match_id: match.id, user_id: user.id, seat, emoji: String(emoji), user: userCard(world, user) }
  realtime.publish(channelOf(match), 'match.reaction', told)
  const code = tableCallCode(told.emoji)
  if (code) match.next = code
  if (!user.ways) scheduleEvent(world, code ? 'games.called' : 'games.faced', 2, { match: match.id, code })
}
