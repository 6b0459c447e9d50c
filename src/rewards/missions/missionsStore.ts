import { create } from 'zustand'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { serverNow } from '#/core/clock/serverClock'
import { serverDayKey } from '#/core/clock/serverDay'
import { persisted } from '#/core/storage/persistedStore'
import { array, bilingualText, boolean, fields, nullable, number, object, oneOf, optional, record, string, unknown } from '#/lib/schema'
import { DAY } from '#/lib/time'
import { DAILY_MISSIONS, type Mission, missionById } from './missions'
import {
  type MailedRecord,
  type MissionsReply,
  parseMissionList,
  parseRewards,
  type SentAnswer,
  type ServerMissions,
} from './parseMissions'

/** Without a server to review it, a submission counts as accepted after this time. */
const REVIEW_MS = 2 * DAY

interface Missions {
  /** The day of the current daily missions. */
  key: string
  /** The progress of each mission. */
  progress: Record<string, number>
  sent: Record<string, SentAnswer>
  mailed: Record<string, MailedRecord>
  /** When a mission with a cooldown is available again. */
  ready: Record<string, number>
  /** Accepted while the app was open, but not celebrated yet. */
  justApproved: string[]
  /** Completed missions whose reward the user hasn't claimed yet. */
  claim: string[]
  /** New missions that the user hasn't seen yet. */
  fresh: string[]
  chestOpen: boolean
  /** The server has responded at least once. From then on, only its data counts. */
  live: boolean
  server: ServerMissions | null
}

interface MissionsState extends Missions {
  hydrate: (response: MissionsReply) => void
  seenApproved: () => void
  /** Completes a mission and starts its cooldown. */
  cool: (id: string) => void
  submit: (id: string, value: string) => void
  mail: (id: string, record: MailedRecord) => void
  taken: (id: string) => void
  openChest: () => void
  /** Without a server: starts a new day, and accepts submissions that have waited long enough. Returns the accepted ones. */
  settle: () => string[]
}

const createEmptyDay = (): Missions => ({
  key: serverDayKey(),
  progress: {},
  sent: {},
  mailed: {},
  ready: {},
  justApproved: [],
  claim: [],
  fresh: [],
  chestOpen: false,
  live: false,
  server: null,
})

const isDaily = (id: string) => DAILY_MISSIONS.some((mission) => mission.id === id)

const parseStored = (value: unknown): Mission[] => parseMissionList(array(unknown)(value))

export const useMissionsStore = create<MissionsState>()(
  persisted(
    (set, get) => {
      const setMissionProgress = (id: string, count: number) => set(({ progress }) => ({ progress: { ...progress, [id]: count } }))
      return {
        ...createEmptyDay(),
        hydrate: ({ day, server, ...response }) => {
          const { live, sent, justApproved } = get()
          const approved = Object.keys(response.sent).filter((id) => response.sent[id]!.status === 'done' && sent[id]?.status === 'pending')
          set({
            ...response,
            key: day,
            server,
            chestOpen: server.chest.opened,
            live: true,
            justApproved: live ? [...new Set([...justApproved, ...approved])] : [],
          })
        },
        seenApproved: () => set({ justApproved: [] }),
        cool: (id) => {
          const { target, cooldownMs } = missionById(id) ?? {}
          if (!target || !cooldownMs) return
          setMissionProgress(id, target)
          set(({ ready }) => ({ ready: { ...ready, [id]: serverNow() + cooldownMs } }))
        },
        submit: (id, value) => {
          const mission = missionById(id)
          if (!mission || !value.trim()) return
          const status = ['code', 'partner', 'inbox'].includes(mission.verification) ? 'done' : 'pending'
          set(({ sent }) => ({ sent: { ...sent, [id]: { ...sent[id], status, at: serverNow() } } }))
          if (status === 'done') setMissionProgress(id, mission.target)
        },
        mail: (id, record) => set(({ mailed }) => ({ mailed: { ...mailed, [id]: record } })),
        taken: (id) => set(({ claim }) => ({ claim: claim.filter((other) => other !== id) })),
        openChest: () => set({ chestOpen: true }),
        settle: () => {
          const { live, key, sent, progress, chestOpen } = get()
          if (live) return []
          const now = serverNow()
          const today = serverDayKey(now)
          const accepted = Object.keys(sent).filter(
            (id) => sent[id]!.status === 'pending' && missionById(id)?.verification !== 'issued' && now - sent[id]!.at >= REVIEW_MS,
          )
          const newDay = today !== key
          if (!newDay && !accepted.length) return []
          const done = accepted.flatMap((id) => missionById(id) ?? []).map(({ id, target }) => [id, target])
          set({
            key: today,
            chestOpen: chestOpen && !newDay,
            progress: { ...(newDay ? withoutDaily(progress) : progress), ...Object.fromEntries(done) },
            sent: { ...sent, ...Object.fromEntries(accepted.map((id) => [id, { ...sent[id]!, status: 'done' }])) },
          })
          return accepted
        },
      }
    },
    {
      name: 'kv.missions',
      scope: 'firstAccount',
      version: 7,
      partialize: ({ justApproved: _, ...state }) => state,
      read: fields({
        progress: record(number),
        sent: record(
          object({ status: oneOf(['pending', 'done', 'rejected']), at: number, reason: optional(bilingualText), code: optional(string) }),
        ),
        mailed: record(object({ to: string, at: number, resendAt: number })),
        ready: record(number),
        claim: array(string),
        fresh: array(string),
        server: nullable(
          object({
            today: nullable(parseStored),
            cooldown: parseStored,
            once: parseStored,
            chest: object({ opened: boolean, rewards: parseRewards }),
            codeLength: nullable(number),
            resetsAt: nullable(number),
          }),
        ),
      }),
      migrate: (stored, version) => (version < 6 && stored.live !== true ? { key: stored.key as string } : (stored as Partial<Missions>)),
    },
  ),
)

const withoutDaily = (progress: Missions['progress']) => Object.fromEntries(Object.entries(progress).filter(([id]) => !isDaily(id)))

/** The server's day also ends while the phone is offline. */
const setDayEnd = runAtServerTime(() =>
  useMissionsStore.setState(({ server, progress, claim }) => ({
    key: serverDayKey(),
    progress: withoutDaily(progress),
    claim: claim.filter((id) => !isDaily(id)),
    chestOpen: false,
    server: server && { ...server, today: null, resetsAt: null },
  })),
)
const followDay = ({ server }: Missions) => setDayEnd(server?.resetsAt ?? null)
followDay(useMissionsStore.getState())
useMissionsStore.subscribe(followDay)

type Standing = Pick<Missions, 'progress' | 'sent' | 'ready'>
export type MissionStatus = 'open' | 'done' | 'pending' | 'rejected'

export function missionStatus({ id, target }: Mission, { progress, sent, ready }: Standing, now = serverNow()): MissionStatus {
  const answer = sent[id]?.status
  if (answer === 'pending' || answer === 'rejected') return answer
  if ((progress[id] ?? 0) < target) return 'open'
  const opensAt = ready[id]
  return opensAt !== undefined && opensAt <= now ? 'open' : 'done'
}

/** Whether a mission counts as done today. A video counts all day, also once the next one is ready. */
export function isDoneToday(mission: Mission, standing: Standing, now = serverNow()): boolean {
  const { id, target, cooldownMs = 0 } = mission
  const doneAt = (standing.ready[id] ?? 0) - cooldownMs
  return (
    missionStatus(mission, standing, now) === 'done' ||
    ((standing.progress[id] ?? 0) >= target && serverDayKey(doneAt) === serverDayKey(now))
  )
}

export const cooldownLeft = ({ id }: Pick<Mission, 'id'>, { ready }: Pick<Missions, 'ready'>, now = serverNow()): number =>
  Math.max(0, (ready[id] ?? 0) - now)
