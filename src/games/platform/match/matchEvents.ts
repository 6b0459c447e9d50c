import { captureError } from '#/core/crash'
import { onRealtimeEvent, type RealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { isBlocked } from '#/people/blocked'
import type { ApiUser } from '#/people/person'
import { refreshGamesHub } from '../hub/refreshHub'
import { absorbRoom, parseRoom } from '../hub/rooms'
import { tableCallCode } from '../sayPhrases'
import { type GameMatch, type MatchResult, type MatchStep, type PresenceBySeat, parseMatch, parseMatchResult } from './gameMatch'

/** The listeners of one kind of event. An error in one is reported, and the others are still called. */
function createEmitter<Args extends unknown[]>() {
  const listeners = new Set<(...args: Args) => void>()
  return {
    on(listener: (...args: Args) => void): () => void {
      // A match can open, and even end, before `startGames` has run.
      installMatchEvents()
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    emit(...args: Args): void {
      for (const listener of [...listeners])
        try {
          listener(...args)
        } catch (error) {
          captureError(error)
        }
    },
  }
}

type Steps = (MatchStep & Record<string, unknown>)[]

const events = createEmitter<[matchId: number, steps: Steps, version: number, deadlineAt: number | null, presence?: PresenceBySeat]>()
const settled = createEmitter<[matchId: number, result: MatchResult | null]>()
const ready = createEmitter<[matchId: number, match: GameMatch | null, both: boolean]>()
const answered = createEmitter<[matchId: number, userId: number, round: number, finished: boolean, ok: boolean, ms: number]>()
const lifeline = createEmitter<[matchId: number, userId: number, round: number, lifelineId: string]>()
const reaction = createEmitter<[matchId: number, userId: number, seat: number | null, emoji: string, user: ApiUser | null]>()
const presence = createEmitter<[matchId: number, presence: PresenceBySeat]>()
const crowd = createEmitter<[matchId: number, count: number, people: ApiUser[]]>()
const tableCall = createEmitter<[matchId: number, userId: number, code: string]>()
const roomReaction = createEmitter<[roomId: number, userId: number, emoji: string]>()

// Events about every match and table that the user follows. Each listener has to check the id. All of these return a function that removes
// the listener.
export const onMatchEvents = events.on
export const onMatchSettled = settled.on
export const onMatchReady = ready.on
export const onMatchAnswered = answered.on
export const onMatchLifeline = lifeline.on
export const onMatchReaction = reaction.on
export const onMatchPresence = presence.on
export const onMatchCrowd = crowd.on
export const onTableCall = tableCall.on
export const onRoomReaction = roomReaction.on

/** The fields of an event, with the types that its kind promises. */
type EventFields = Record<string, never>

const handlers: Record<string, (fields: EventFields, event: RealtimeEvent) => unknown> = {
  'match.events': (fields, { steps }) =>
    events.emit(
      fields.match_id!,
      optionalList<Steps[number]>(steps, 'object'),
      fields.version!,
      fields.deadline_at ?? null,
      fields.presence,
    ),
  'match.settled': ({ match_id }, { result }) => {
    settled.emit(match_id!, parseMatchResult(result))
    void refreshGamesHub.runAgain()
  },
  'match.ready': ({ match_id }, { match, both }) => ready.emit(match_id!, parseMatch(match), both === true),
  'match.answered': ({ match_id, user_id, round, ok, ms }, { finished }) =>
    answered.emit(match_id!, user_id!, round!, finished === true, ok!, ms!),
  'match.lifeline': ({ match_id, user_id, round, id }) => lifeline.emit(match_id!, user_id!, round!, id!),
  // A match with a blocked user continues, but without their reactions, phrases and calls.
  'match.reaction': ({ match_id, user_id, seat, user }, { emoji }) => {
    if (isBlocked(user_id!)) return
    const code = tableCallCode(String(emoji))
    if (code === null) reaction.emit(match_id!, user_id!, seat ?? null, String(emoji), user ?? null)
    else tableCall.emit(match_id!, user_id!, code)
  },
  'match.presence': (fields) => presence.emit(fields.match_id!, fields.presence!),
  'match.crowd': ({ match_id, count }, { people }) => {
    const all = optionalList<ApiUser>(people, 'object')
    const shown = all.filter(({ id }) => !isBlocked(id))
    crowd.emit(match_id!, count! - (all.length - shown.length), shown)
  },
  'room.reaction': ({ room_id, user_id, emoji }) => isBlocked(user_id!) || roomReaction.emit(room_id!, user_id!, emoji!),
  // While the app is open, there is no notice for these notifications: the match opens by itself, or the user is asked whether to join.
  'notification.new': (_, { notification }) => {
    const { type, params } = fieldsOf(notification)
    const id = Number(fieldsOf(params).matchId)
    if ((type === 'game.accepted' || type === 'game.ready') && id) ready.emit(id, null, false)
  },
  'room.changed': (_, event) => {
    const room = parseRoom(event.room)
    if (room) absorbRoom(room)
  },
}

let installed = false

/** Passes the server's events to the listeners, for the rest of the run. */
export function installMatchEvents(): void {
  if (installed) return
  installed = true
  onRealtimeEvent((_, event) => {
    if (Object.hasOwn(handlers, event.name)) handlers[event.name]!(event as unknown as EventFields, event)
  })
}
