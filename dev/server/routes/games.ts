import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import { changesSince, hear, matchById, matchCard, matchesWith, play, react, setAway } from '../matches/matches'
import { openRoom, placesAt, type Room, reactInRoom, roomById, roomCard, roomsOf, sitDown, standUp } from '../matches/rooms'
import { GAME_ACTIONS, rulesOf } from '../matches/rules'
import { type ActionCall, action, type Call, Failure, pageOf, route } from '../route'
import { userCard } from '../town/card'
import { REVIEW_COINS, ratingOf } from './gameReviews'
import { holdingsOf } from './session'

const LASTLIGHT = ['llgun', 'llpart', 'lloutfit', 'llcamo', 'llbag', 'llhat']
const OWNED = ['reaction', 'dice', 'pawn', 'board', 'club', 'stadium', 'ball', 'disc', 'crowd', ...LASTLIGHT]

/** What people sit at or watch: open tables, and running matches that can be watched. */
const isListed = (room: Room, me: number) =>
  room.players.includes(me)
    ? room.state !== 'closed'
    : !room.private && (room.state === 'open' || (room.state === 'started' && room.game !== 'quiz'))

/** What the person may do at a table. */
function accessTo(room: Room, me: number): string {
  if (room.state === 'closed') return 'gone'
  if (room.players.includes(me)) return 'seated'
  return room.state === 'open' && placesAt(room) > 0 ? 'sit' : 'watch'
}

const wire = (call: Call, room: Room) => ({ data: roomCard(call, room, call.user) })
const roomIn = (call: Call) => roomById(call, call.params.id)

export const games = [
  route('GET /games', ({ world }) => ({
    data: GAME_CATALOGUE.map(({ id, seats, minutes, players }, k) => ({
      ...{ id, seats, minutes, players: players ?? 900 + k * 340, live: 40 + k * 17, rating: ratingOf(world, id) },
      review_coins: REVIEW_COINS,
    })),
  })),
  route('GET /games/me', (call) => {
    const { world, user } = call
    const owned = OWNED.map((kind) => [kind, world.bag(`cosmetics.${user.id}.${kind}`, () => [] as string[])] as const)
    const over = matchesWith(call, user).filter(({ state }) => state === 'done')
    const wins = over.filter(({ result }) => result?.players.some(({ user_id, place }) => user_id === user.id && place === 1)).length
    return {
      ...{ played: over.length, wins, wins_week: wins, coins: holdingsOf(user).coins },
      owned: Object.fromEntries(owned.filter(([, list]) => list.length)),
      metrics: { 'game.play': over.length, 'game.win': wins },
    }
  }),
  route('GET /games/active', (call) => {
    const { world, user } = call
    const running = matchesWith(call, user).filter(
      ({ state, seats }) => state === 'playing' && !seats.some((seat) => seat.user === user.id && seat.left),
    )
    return {
      data: running.map((match) => {
        const { id, game, seats, board } = match
        const other = world.users.get(seats.find((seat) => seat.user !== null && seat.user !== user.id)?.user ?? 0)
        const turn = seats.find(({ seat }) => seat === rulesOf(game).turn(board))
        const { pips } = matchCard(world, match, user).me as { pips?: string[] }
        return {
          ...{ id, game, my_turn: turn?.user === user.id, expires_at: matchCard(world, match).deadline_at },
          ...(pips && { pips }),
          opponent: other ? userCard(world, other, user) : null,
        }
      }),
    }
  }),
  route('GET /games/history', (call) => {
    const { world, user, query } = call
    const over = matchesWith(call, user).filter(({ state }) => state === 'done')
    const rows = over.reverse().map(({ id, game, endedAt, result, seats }) => {
      const own = result!.players.find(({ user_id }) => user_id === user.id)!
      const their = result!.players.find(({ user_id }) => user_id !== user.id)
      const other = world.users.get(seats.find((seat) => seat.user !== null && seat.user !== user.id)?.user ?? 0)
      return {
        ...{ id, game, at: endedAt, outcome: own.place === 1 ? 'win' : own.place === 0 ? 'draw' : 'lose', coins: own.coins, xp: own.xp },
        ...{ place: seats.length > 2 ? own.place : null, seats: seats.length, mine: own.correct ?? null, theirs: their?.correct ?? null },
        opponent: other ? userCard(world, other, user) : null,
      }
    })
    return pageOf(rows, query)
  }),

  route('GET /games/matches/:id', (call) => {
    const match = matchById(call, call.params.id)
    const since = Number(call.query.get('since') ?? -1)
    const whole = matchCard(call.world, match, call.user)
    return { data: since >= 0 ? { ...whole, ...changesSince(match, since) } : whole }
  }),
  route('POST /games/matches/:id/react', (call) => react(call, call.user, call.params.id, call.body.emoji)),
  route('POST /games/matches/:id/pulse', (call) => hear(call, call.user, call.params.id, call.body.watch === true)),
  route('POST /games/:path/matches/:id/:action', (call) => {
    const { user, params, body } = call
    if (rulesOf(matchById(call, params.id).game).path !== params.path) throw new Failure(404, 'not_found')
    return params.action === 'away' ? setAway(call, user, params.id, body) : play(call, user, params.id, params.action!, body)
  }),

  route('GET /games/rooms', (call) => ({
    data: roomsOf(call)
      .filter((room) => isListed(room, call.user.id))
      .slice(0, 30)
      .map((room) => roomCard(call, room, call.user)),
  })),
  route('POST /games/rooms', (call) => {
    const { user, body } = call
    const cup = body.cup_id === null ? null : Number(body.cup_id)
    return wire(call, openRoom(call, user, String(body.game), { isPrivate: body.private === true, cup }))
  }),
  route('GET /games/rooms/:id', (call) => wire(call, roomIn(call))),
  route('GET /games/rooms/code/:code', (call) => {
    const room = roomsOf(call).find(({ code }) => code === call.params.code)
    if (!room) throw new Failure(404, 'not_found')
    return { ...wire(call, room), can: accessTo(room, call.user.id) }
  }),
  route('POST /games/rooms/:id/join', (call) => {
    const room = roomIn(call)
    const match = sitDown(call, room, call.user)
    return { ...wire(call, room), match: match && matchCard(call.world, match, call.user) }
  }),
  route('POST /games/rooms/:id/leave', (call) => {
    const room = roomIn(call)
    standUp(call, room, call.user)
    return wire(call, room)
  }),
]

const asked = (call: ActionCall) => [call, call.user, call.data.match_id] as const

export const gameActions = [
  action('sync', (call) => ({ data: matchCard(call.world, matchById(call, call.data.match_id), call.user) })),
  action('since', (call) => ({ data: changesSince(matchById(call, call.data.match_id), Number(call.data.version)) })),
  action('react', (call) => {
    react(...asked(call), call.data.emoji)
    return {}
  }),
  action('heartbeat', (call) => {
    hear(...asked(call), call.data.watch === true)
    return {}
  }),
  action('away', (call) => {
    setAway(...asked(call), call.data)
    return {}
  }),
  ...['leave', ...GAME_ACTIONS].map((name) => action(name, (call) => play(...asked(call), name, call.data))),
  action('room_sync', (call) => ({ data: roomCard(call, roomById(call, call.data.room_id), call.user) })),
  action('room_react', (call) => {
    reactInRoom(call, roomById(call, call.data.room_id), call.user, call.data.emoji)
    return {}
  }),
]
