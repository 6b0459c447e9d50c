import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, nullable, number, object, record, string } from '#/lib/schema'
import { DAY } from '#/lib/time'
import { gamesState } from '../hub/hubStore'
import { isLeaving, openTablesOfMine, startedTablesOfMine } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { usePlayedMatch } from '../match/playedMatch'

/**
 * What became of a match that has begun with the user:
 *
 *     a screen waits for it ──▶ opening ──▶ opened
 *                                 └──it can't be loaded──▶ postponed
 *     the user is elsewhere ──▶ asked ──yes──▶ opening
 *                                 └────no───▶ listed ──they open it──▶ opened
 *     the user is busy with another match ──▶ postponed ──after that──▶ asked
 *     the user already plays it on another phone ──▶ listed
 */
type MatchStatus = 'opening' | 'opened' | 'asked' | 'listed' | 'postponed'

interface WaitedMatches {
  /** Tables where the user waits, with the time at which each closes. Another player may join while the app is closed. */
  tables: Record<number, number>
  /** The kinds of match at the tables that the user has opened, such as a time control. */
  kinds: Record<number, string>
  /**
   * The user's private tables whose link they haven't shared. The user doesn't wait there for long, because no stranger can come. But a friend
   * may have been told the code, so the table stays open.
   */
  unshared: number[]
  invited: Record<number, Invited>
  /** Matches that stay in the list until the user opens them there, with the time at which that was decided. */
  listed: Record<number, number>
  /** The match that the user is playing. After a start, it is the one during which Android has ended the app. */
  playing: number | null
  /** The match about which the user is being asked. */
  asked: GameMatch | null
  /** The status of all other matches that have begun since the app started. */
  begun: Record<number, Exclude<MatchStatus, 'asked' | 'listed'>>
}

function openingMatch(begun: WaitedMatches['begun']): number | null {
  const opening = Object.entries(begun).find(([, status]) => status === 'opening')
  return opening ? Number(opening[0]) : null
}

const NOTHING: WaitedMatches = { tables: {}, kinds: {}, unshared: [], invited: {}, listed: {}, playing: null, asked: null, begun: {} }

/** The matches that the user waits for, and what became of them. Only what matters after a restart is stored. */
export const useWaitedMatches = create<WaitedMatches>()(
  persisted(() => NOTHING, {
    name: 'kv.waitedAt',
    scope: 'account',
    partialize: ({ tables, kinds, unshared, invited, listed, playing, begun }) => ({
      tables,
      kinds,
      unshared,
      invited,
      listed,
      // Android may also end the app while the match is still loading.
      playing: playing ?? openingMatch(begun),
    }),
    read: fields({
      tables: record(number),
      kinds: record(string),
      unshared: array(number),
      invited: record(object({ game: string, at: number, before: array(string) })),
      listed: record(number),
      playing: nullable(number),
    }),
  }),
)
usePlayedMatch.subscribe(({ id, slow }) => useWaitedMatches.setState({ playing: slow ? null : id }))
const waits = () => useWaitedMatches.getState()

export function matchStatus(id: number): MatchStatus | undefined {
  const { asked, listed, begun } = waits()
  if (asked?.id === id) return 'asked'
  return Object.hasOwn(listed, id) ? 'listed' : begun[id]
}

/** `null`: as if the match had just begun. */
export function setMatchStatus(id: number, status: Exclude<MatchStatus, 'asked'> | null): void {
  useWaitedMatches.setState(({ asked, listed: { [id]: _, ...listed }, begun: { [id]: __, ...begun } }) => ({
    asked: asked?.id === id ? null : asked,
    listed: status === 'listed' ? { ...listed, [id]: serverNow() } : listed,
    begun: status === null || status === 'listed' ? begun : { ...begun, [id]: status },
  }))
  updateWaits()
}

/** Called when a match opens, so that nothing announces it or opens it again. */
export const noteOpened = (match: number): void => setMatchStatus(match, 'opened')

export function noteKind(table: number, kind: string): void {
  useWaitedMatches.setState(({ kinds }) => ({ kinds: { ...kinds, [table]: kind } }))
}

export const isUnshared = (table: number): boolean => waits().unshared.includes(table)

export function noteShared(table: number, isShared: boolean): void {
  useWaitedMatches.setState(({ unshared }) => ({ unshared: [...unshared.filter((id) => id !== table), ...(isShared ? [] : [table])] }))
}

/** An invitation from the user, stored in the same way by the id of the invited person. */
interface Invited {
  game: string
  at: number
  /** The matches that were already running. */
  before: string[]
}

export function markPersonInvited(person: number, game: string): void {
  const before = (gamesState().active ?? []).map(({ id }) => id)
  useWaitedMatches.setState(({ invited }) => ({ invited: { ...invited, [person]: { game, at: serverNow(), before } } }))
}

/** Matches that have begun through the user's invitations. */
const matchesOfInvited = (): { match: number; person: number }[] =>
  (gamesState().active ?? []).flatMap(({ id, game, opponent }) => {
    const invited = waits().invited[opponent.id]
    return invited?.game === game && !invited.before.includes(id) ? [{ match: Number(id), person: opponent.id }] : []
  })

export const hasWaitedAt = (table: number): boolean => Object.hasOwn(waits().tables, table)

/** The matches that the user has waited for and that have begun. */
export const waitedMatches = (): number[] => [
  ...matchesOfInvited().map(({ match }) => match),
  ...startedTablesOfMine().flatMap(({ id, match_id }) => (hasWaitedAt(id) ? match_id : [])),
]

const filterEntries = <Value>(entries: Record<string, Value>, isKept: (id: string, value: Value) => boolean): Record<string, Value> =>
  Object.fromEntries(Object.entries(entries).filter(([id, value]) => isKept(id, value)))

/** Stores where the user waits now. Forgets what is older than a day, and what has led to a match that they know about. */
export function updateWaits(): void {
  const { tables, kinds, unshared, invited, listed } = waits()
  const { roomsWire } = gamesState()
  const isRecent = (at: number) => elapsedSince(at) < DAY
  const isKnown = (match: number) => ['opened', 'asked', 'listed'].includes(matchStatus(match) ?? '')
  const unknown = startedTablesOfMine().filter(({ id, match_id }) => hasWaitedAt(id) && !isKnown(match_id))
  const waited = {
    // Until the server knows that the user has left a table, another player may still join there.
    ...filterEntries(tables, (id, until) => (!roomsWire[id] || isLeaving(id)) && isRecent(until)),
    ...Object.fromEntries([...openTablesOfMine(), ...unknown].map(({ id, expires_at }) => [id, expires_at])),
  }
  const answered = matchesOfInvited().flatMap(({ match, person }) => (isKnown(match) ? String(person) : []))
  const next = {
    tables: waited,
    kinds: filterEntries(kinds, (id) => Object.hasOwn(waited, id)),
    unshared: unshared.filter((id) => Object.hasOwn(waited, id)),
    invited: filterEntries(invited, (id, { at }) => isRecent(at) && !answered.includes(id)),
    listed: filterEntries(listed, (_, at) => isRecent(at)),
  }
  // The lists of tables change often, and every change of this store is written to the phone's storage.
  if (JSON.stringify(next) !== JSON.stringify({ tables, kinds, unshared, invited, listed })) useWaitedMatches.setState(next)
}
