/*
 * Serves the game list, a user's matches and the rooms, over HTTP routes and again as realtime
 * actions. Both ways call the same functions of the matches and rooms modules, which hold the
 * state; the code here picks the match or room, checks access and shapes the reply. The move
 * routes and actions are generated from the rules of each game, so a new move is declared there.
 * Finished matches are also counted into metrics for badges and challenges.
 */
import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import type { Takes } from '../fields'
import {
  changesSince,
  matchById,
  matchCard,
  matchesWith,
  matchFor,
  noteConnection,
  playAction,
  sendReaction,
  setAway,
} from '../matches/matches'
import {
  giveUpSeat,
  hasPlaceFor,
  notifyPlayers,
  openRoom,
  type Room,
  reactInRoom,
  roomById,
  roomCard,
  roomsOf,
  takeSeat,
} from '../matches/rooms'
import { RULES_BY_PATH, rulesOf } from '../matches/rules'
import { type ActionCall, action, type Call, Failure, pageOf, route } from '../route'
import { canSeePlayers } from '../town/bonds'
import { userCard } from '../town/card'
import type { User, World } from '../world'
import { addTally } from './badges'
import { REVIEW_COINS, ratingOf } from './gameReviews'

const LASTLIGHT = ['llgun', 'llpart', 'lloutfit', 'llcamo', 'llbag', 'llhat']
/**
 * The kinds that GET /games/me looks up. Items of a kind that isn't listed here are missing from
 * its reply, even if the user owns them.
 */
const OWNED = ['avatar', 'reaction', 'dice', 'pawn', 'board', 'club', 'stadium', 'ball', 'disc', 'crowd', ...LASTLIGHT]

/** Listed tables: open ones, and running matches that can be watched. */
const isListed = (world: World, room: Room, me: User) =>
  room.players.includes(me.id)
    ? room.state !== 'closed'
    : !room.private &&
      (room.state === 'open' || (room.state === 'started' && room.game !== 'quiz')) &&
      canSeePlayers(world, me, room.players)

function accessTo(here: Here, room: Room): string {
  // The order matters: a closed room is gone even for its own players, and a seated player is
  // recognised before free places are considered.
  if (room.state === 'closed') return 'gone'
  if (room.players.includes(here.user.id)) return 'seated'
  return hasPlaceFor(here, room, here.user) ? 'sit' : 'watch'
}

/**
 * The part of a call that these helpers need, so that HTTP calls and realtime actions can both be
 * passed.
 */
type Here = Pick<Call, 'world' | 'realtime' | 'user'>
const roomReply = (call: Here, room: Room) => ({ data: roomCard(call, room, call.user) })
const roomIn = (call: Here & Pick<Call, 'params'>) => roomById(call, call.params.id)

/** The names under which each game's matches are counted. */
const COUNTED: Record<string, string[]> = {
  monch: ['ludo', 'ludo4'],
  monch2: ['ludo', 'ludo2'],
  football: ['football'],
  quiz: ['quiz'],
}

/** A user's progress from matches towards badges and challenges, by metric. */
function feats(here: Pick<Call, 'world' | 'realtime'>, user: User): Record<string, number> {
  const counts: Record<string, number> = {}
  const add = (metric: string, by: number) => {
    counts[metric] = (counts[metric] ?? 0) + by
  }
  let streak = 0
  // The quiz streak depends on the order in which matchesWith returns the matches.
  for (const { state, game, seats, result, board, steps } of matchesWith(here, user)) {
    if (state !== 'done') continue
    const { seat } = seats.find((player) => player.user === user.id)!
    // Only place 1 is a win. A draw has place 0 and so counts as played but not won.
    const won = result!.players.some(({ user_id, place }) => user_id === user.id && place === 1)
    // A won monch match adds one to the play and win counts of game, ludo and ludo4. A game
    // without an entry counts only under game.
    for (const name of ['game', ...(COUNTED[game] ?? [])]) {
      add(`${name}.play`, 1)
      add(`${name}.win`, Number(won))
    }
    for (const [metric, value] of Object.entries(rulesOf(game).achievements?.(board, seat, won, steps) ?? {})) add(metric, value)
    if (game !== 'quiz') continue
    // Wins and losses in the order win, win, loss, win give 1, 2, 0, 1, and the metric keeps the
    // best, 2. Other games in between don't break the streak, because they are skipped above.
    streak = won ? streak + 1 : 0
    counts['quiz.streak'] = Math.max(counts['quiz.streak'] ?? 0, streak)
  }
  return counts
}
// Runs when the module loads, so importing it is enough to register the metrics.
addTally(feats)

/**
 * Numbers in the game list depend on the position in the catalogue: the second game shows 57 live
 * players, and 1240 players unless its entry states its own number.
 */
export const games = [
  route('GET /games', ({ world }) => ({
    data: GAME_CATALOGUE.map(({ id, seats, minutes, players }, k) => ({
      id,
      seats,
      minutes,
      players: players ?? 900 + k * 340,
      live: 40 + k * 17,
      rating: ratingOf(world, id),
      review_coins: REVIEW_COINS,
    })),
  })),
  route('GET /games/me', (call) => {
    const { world, user } = call
    const owned = OWNED.map((kind) => [kind, world.dataOf(`cosmetics.${user.id}.${kind}`, () => [] as string[])] as const)
    // Kinds without items are left out. The two zeros come before the counted metrics, so a user
    // without finished matches still gets both keys.
    return {
      owned: Object.fromEntries(owned.filter(([, list]) => list.length)),
      metrics: { 'game.play': 0, 'game.win': 0, ...feats(call, user) },
    }
  }),
  route('GET /games/active', (call) => {
    const { world, user } = call
    // A match that the user has left is no longer listed, even while the others play on.
    const running = matchesWith(call, user).filter(
      ({ state, seats }) => state === 'playing' && !seats.some((seat) => seat.user === user.id && seat.left),
    )
    return {
      data: running.map((match) => {
        const { id, game, seats, board } = match
        // Seats without a user are skipped. If no other user is found, the opponent in the reply
        // is null.
        const other = world.users.get(seats.find((seat) => seat.user !== null && seat.user !== user.id)?.user ?? 0)
        const turn = seats.find(({ seat }) => seat === rulesOf(game).seatToPlay(board))
        const own = seats.find((seat) => seat.user === user.id)!
        const pips = rulesOf(game).pips?.(board, own.seat)
        // If the rules can tell whether they wait for this seat, their answer counts, even when it
        // is false. Otherwise the seat to play is compared by identity, which works because both
        // objects come from the same array.
        const isMine = rulesOf(game).waitsFor?.(board, own.seat) ?? turn === own
        return {
          id,
          game,
          my_turn: isMine,
          expires_at: matchCard(world, match).deadline_at,
          ...(pips && { pips }),
          opponent: other ? userCard(world, other, user) : null,
        }
      }),
    }
  }),
  route('GET /games/history?limit', (call) => {
    const { world, user } = call
    const over = matchesWith(call, user).filter(({ state }) => state === 'done')
    // Reversing in place is harmless to the match list, because filter has already made a new
    // array.
    const rows = over.reverse().map(({ id, game, endedAt, result, seats }) => {
      const own = result!.players.find(({ user_id }) => user_id === user.id)!
      // Finds the first other player in the result, which may be missing; the reply then has null
      // for their score.
      const their = result!.players.find(({ user_id }) => user_id !== user.id)
      const other = world.users.get(seats.find((seat) => seat.user !== null && seat.user !== user.id)?.user ?? 0)
      return {
        id,
        game,
        at: endedAt,
        outcome: own.place === 1 ? 'win' : own.place === 0 ? 'draw' : 'lose',
        coins: own.coins,
        xp: own.xp,
        place: seats.length > 2 ? own.place : null,
        seats: seats.length,
        mine: own.correct ?? null,
        theirs: their?.correct ?? null,
        opponent: other ? userCard(world, other, user) : null,
      }
    })
    return pageOf(rows, call)
  }),

  route('GET /games/matches/:id?since', (call) => {
    const match = matchFor(call, call.user, call.params.id)
    const since = Number(call.query.get('since') ?? -1)
    // Without a version, or with one that isn't a number, the whole match is sent. Version 0 is
    // valid and asks for changes.
    return { data: since >= 0 ? changesSince(call.world, match, since, call.user) : matchCard(call.world, match, call.user) }
  }),
  route('POST /games/matches/:id/react', { emoji: 'text' }, (call) => sendReaction(call, call.user, call.params.id, call.body.emoji)),
  route('POST /games/matches/:id/pulse', { watch: 'flag' }, (call) => noteConnection(call, call.user, call.params.id, call.body.watch)),
  ...[...RULES_BY_PATH].flatMap(([path, { actions, away }]) => {
    const matchRoute = (name: string, takes: Takes, run: (call: Call) => unknown) =>
      route(`POST /games/${path}/matches/:id/${name}`, takes, (call) => {
        // Without this check, a match could be played through the path of another game, with moves
        // its own rules may not know.
        if (rulesOf(matchById(call, call.params.id).game).path !== path) throw new Failure(404, 'not_found')
        return run(call)
      })
    // Every game can be left. Rules that declare their own leave replace this entry, because later
    // keys win.
    const deeds = Object.entries({ leave: { takes: {} }, ...actions })
    return [
      ...deeds.map(([name, { takes }]) => matchRoute(name, takes, (call) => playAction(call, call.user, call.params.id, name, call.body))),
      ...(away ? [matchRoute('away', away, (call) => setAway(call, call.user, call.params.id, call.body))] : []),
    ]
  }),

  route('GET /games/rooms', (call) => ({
    data: roomsOf(call)
      .filter((room) => isListed(call.world, room, call.user))
      .slice(0, 30)
      .map((room) => roomCard(call, room, call.user)),
  })),
  route('POST /games/rooms', { game: 'text', cup_id: 'text|null', 'private?': 'flag' }, (call) => {
    // Renamed because private is a reserved word in modules and can't name a variable.
    const { game, cup_id: cup, private: isPrivate } = call.body
    return roomReply(call, openRoom(call, call.user, game, { isPrivate, cup }))
  }),
  route('GET /games/rooms/:id', (call) => roomReply(call, roomIn(call))),
  route('GET /games/rooms/code/:code', (call) => {
    const room = roomsOf(call).find(({ code }) => code === call.params.code)
    if (!room) throw new Failure(404, 'not_found')
    // Looking up a code takes no seat; it only tells the user what they could do with the room.
    return { ...roomReply(call, room), can: accessTo(call, room) }
  }),
  route('POST /games/rooms/:id/join', (call) => {
    const room = roomIn(call)
    // Read before takeSeat, which may change the state. Players are notified only if the room was
    // open until this join, the join yielded a match and the room is private.
    const wasOpen = room.state === 'open'
    const match = takeSeat(call, room, call.user)
    if (match && wasOpen && room.private) notifyPlayers(call, room, [call.user.id])
    return { ...roomReply(call, room), match: match && matchCard(call.world, match, call.user) }
  }),
  route('POST /games/rooms/:id/leave', (call) => {
    const room = roomIn(call)
    giveUpSeat(call, room, call.user)
    return roomReply(call, room)
  }),
]

/**
 * The literal types are kept, so that the type of the data can be derived from the field list.
 */
const MATCH = { match_id: 'number' } as const
const ROOM = { room_id: 'number' } as const
/**
 * The three leading arguments shared by the match functions. As a fixed tuple, they can be spread
 * into a call.
 */
const readCall = (call: ActionCall<{ match_id: number }>) => [call, call.user, call.data.match_id] as const

/**
 * Realtime counterparts of the routes above. Reactions, heartbeats and away notices answer with an
 * empty object, whatever the called function returns.
 */
export const gameActions = [
  action('sync', MATCH, (call) => ({ data: matchCard(call.world, matchFor(call, call.user, call.data.match_id), call.user) })),
  action('since', { ...MATCH, version: 'number' }, (call) => ({
    data: changesSince(call.world, matchFor(call, call.user, call.data.match_id), call.data.version, call.user),
  })),
  action('react', { ...MATCH, emoji: 'text' }, (call) => {
    sendReaction(...readCall(call), call.data.emoji)
    return {}
  }),
  action('heartbeat', { ...MATCH, watch: 'flag' }, (call) => {
    noteConnection(...readCall(call), call.data.watch)
    return {}
  }),
  action('away', { ...MATCH, away: 'flag', 'out?': 'flag' }, (call) => {
    setAway(...readCall(call), call.data)
    return {}
  }),
  ...[...RULES_BY_PATH.values()].flatMap(({ actions, spoken }) =>
    spoken.map((name) =>
      action(name, { ...MATCH, ...actions[name]?.takes }, (call) => {
        // The match id is taken out, so that playAction gets only the fields of the move, as it
        // does from an HTTP body.
        const { match_id, ...data } = call.data
        return playAction(call, call.user, match_id, name, data)
      }),
    ),
  ),
  action('room_sync', ROOM, (call) => ({ data: roomCard(call, roomById(call, call.data.room_id), call.user) })),
  action('room_react', { ...ROOM, emoji: 'text' }, (call) => {
    reactInRoom(call, roomById(call, call.data.room_id), call.user, call.data.emoji)
    return {}
  }),
]
