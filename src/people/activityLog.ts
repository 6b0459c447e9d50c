import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, number, object, oneOf, optional, string } from '#/lib/schema'
import { useIsBlocked } from './blocked'

/** The kinds of entries in the log, with the group of each. */
export const ACTIVITY_GROUPS = {
  'profile.like': 'people',
  'profile.pass': 'people',
  'profile.gift': 'people',
  follow: 'people',
  'post.like': 'posts',
  'post.comment': 'comments',
  'comment.like': 'comments',
} as const
export type ActivityKind = keyof typeof ACTIVITY_GROUPS

export interface ActivityEntry {
  id: string
  kind: ActivityKind
  /** A name, a caption or the start of a comment. */
  subject: string
  photo?: string
  /** The person whose profile, post or comment it is about. Older entries lack it. */
  who?: number
  /** The path that a tap opens. */
  route?: string
  at: number
}

type NewEntry = Omit<ActivityEntry, 'id' | 'at'> & { at?: number }

interface ActivityState {
  /** Newest first. */
  entries: ActivityEntry[]
  record: (entry: NewEntry) => void
}

const MAX_ENTRIES = 300

const entry = object({
  id: string,
  kind: oneOf(Object.keys(ACTIVITY_GROUPS) as ActivityKind[]),
  subject: string,
  photo: optional(string),
  who: optional(number),
  route: optional(string),
  at: number,
})

/** The log of the user's own actions. Nobody else can see it. */
export const useActivityLog = create<ActivityState>()(
  persisted(
    (set) => ({
      entries: [],
      record: ({ at = serverNow(), ...entry }) =>
        set(({ entries }) => {
          const id = `${at.toString(36)}-${entries.length.toString(36)}`
          return { entries: [{ ...entry, id, at }, ...entries].slice(0, MAX_ENTRIES) }
        }),
    }),
    { name: 'kv.activity', scope: 'account', version: 1, read: fields({ entries: array(entry) }) },
  ),
)

export const logActivity = (entry: NewEntry): void => useActivityLog.getState().record(entry)

/** Removes the entries that open this path, because nothing is there any more. A path without parameters also matches those with some. */
export const forgetActivity = (path: string): void =>
  void useActivityLog.setState(({ entries }) => ({
    entries: entries.filter(({ route }) => route !== path && route?.split('?', 1)[0] !== path),
  }))

/** Removes the entry of something that the user has taken back, such as a like. */
export const takeBackActivity = (kind: ActivityKind, route: string): void =>
  void useActivityLog.setState(({ entries }) => ({ entries: entries.filter((entry) => entry.kind !== kind || entry.route !== route) }))

/** The log without entries about blocked people. */
export function useActivities(): readonly ActivityEntry[] {
  const entries = useActivityLog((log) => log.entries)
  const isBlocked = useIsBlocked()
  return entries.filter(({ who, route }) => !isBlocked(who ?? Number(/^\/u\/(\d+)$/.exec(route ?? '')?.[1])))
}
