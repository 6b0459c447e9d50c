import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { persisted } from '#/lib/persistedStore'
import { listed, maybe, number, oneOf, record, shaped, text } from '#/lib/shapes'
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

const MOST = 300

const entry = record({
  id: text,
  kind: oneOf(Object.keys(ACTIVITY_GROUPS) as ActivityKind[]),
  subject: text,
  photo: maybe(text),
  who: maybe(number),
  route: maybe(text),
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
          return { entries: [{ ...entry, id, at }, ...entries].slice(0, MOST) }
        }),
    }),
    { name: 'kv.activity', whose: 'account', version: 1, read: shaped({ entries: listed(entry) }) },
  ),
)

export const logActivity = (entry: NewEntry): void => useActivityLog.getState().record(entry)

/** Removes the entries that open this path, because nothing is there any more. */
export const forgetActivity = (route: string): void =>
  void useActivityLog.setState(({ entries }) => ({ entries: entries.filter((entry) => entry.route !== route) }))

/** The log without entries about blocked people. */
export function useActivities(): readonly ActivityEntry[] {
  const entries = useActivityLog((log) => log.entries)
  const isBlocked = useIsBlocked()
  return entries.filter(({ who, route }) => !isBlocked(who ?? Number(/^\/u\/(\d+)$/.exec(route ?? '')?.[1])))
}
