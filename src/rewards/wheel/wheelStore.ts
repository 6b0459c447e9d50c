import { create } from 'zustand'
import { onNewDay } from '#/core/clock/newDay'
import { serverNow } from '#/core/clock/serverClock'
import { serverIsoDay } from '#/core/clock/serverDay'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { nullable, number, object, oneOf, string } from '#/lib/schema'
import type { Reward } from '../reward'
import type { ChestOpening } from './chests'
import type { Coupon } from './coupons'
import { clampStake, socketAt, socketPrize, spinGemCost, type useWheelTables } from './wheelTables'

export interface SpinRecord {
  /** Missing in spins that an earlier version drew without an account. */
  id?: string
  /** How the server was paid: `free`, `video` or `gem`. */
  kind?: string
  at: number
  level: number
  socket: number
  /** The reward that the server has paid. */
  paid?: Reward
  coupon?: Coupon
  opening?: ChestOpening
}

/** A spin drawn and paid by the server. */
export interface SpinResult extends SpinRecord {
  id: string
  paid: Reward
  upgradable: unknown
}

/** A spin whose prize the user hasn't seen yet, because the wheel is still spinning or the app was closed. */
export interface PendingSpin {
  level: number
  socket: number
  /** Set if the server drew the spin, which is then already paid. A spin drawn on this device is paid when the wheel has stopped. */
  result?: SpinResult
}

/** A spin that was requested, until it is known whether the server has made it. */
const openSpin = object({
  /**
   * - `asking`: the response is on its way
   * - `unsure`: there was none, so the spin may be made and paid. It ends when the server's list contains it, or lacks it after a minute. A tap
   *   asks again with the same key, and the server makes it only once.
   */
  status: (): 'asking' | 'unsure' => 'unsure',
  /** The idempotency key. */
  key: string,
  /** The server's list has it with a later time than this. */
  after: number,
  /** When it was last requested. */
  at: number,
  level: number,
  source: oneOf(['wallet', 'video']),
  seed: string,
})
export type OpenSpin = ReturnType<typeof openSpin>
export type SpinSource = OpenSpin['source']

export interface WheelWinner {
  name: string
  socket: number
  level: number
  /** In minutes. */
  ago: number
}

/** The state of the wheel, as the server sends it. */
interface WheelNews {
  day: string
  freeUsed: number
  videoUsed: number
  resetsAt: number | null
  upgradesLeft: number
  upgradable: unknown
  history: SpinRecord[]
}

interface Wheel extends WheelNews {
  /** The chosen stake. */
  stake: number
  /** The user has watched a video for a spin that hasn't been made yet. */
  earned: boolean
  muted: boolean
  pending: PendingSpin | null
  open: OpenSpin | null
  /** Whether the server draws and pays. Until it has responded once, this device does. */
  live: boolean
  winners: WheelWinner[]
  /** When they were loaded, which their times refer to. Null before the first response. */
  winnersAt: number | null
}

interface WheelState extends Wheel {
  hydrate: (serverState: WheelNews) => void
  noteSpin: (result: SpinResult) => void
  setWinners: (winners: WheelWinner[]) => void
  /** Resets the daily values if a new day has begun. */
  roll: () => void
  setStake: (level: number) => void
  stepStake: (by: number) => void
  toggleMute: () => void
}

export const MAX_SPINS = 8
const FREE_SPINS = { free: 1, gold: 2 }
const VIDEO_SPINS = 2

const wheelDayKey = serverIsoDay

const FRESH_DAY = { freeUsed: 0, videoUsed: 0, stake: 0 }

export const useWheelStore = create<WheelState>()(
  persisted(
    (set, get) => ({
      day: '',
      ...FRESH_DAY,
      muted: false,
      earned: false,
      history: [] as SpinRecord[],
      pending: null as PendingSpin | null,
      open: null as OpenSpin | null,
      live: false,
      resetsAt: null as number | null,
      upgradesLeft: 0,
      upgradable: null as unknown,
      winners: [] as WheelWinner[],
      winnersAt: null as number | null,

      hydrate: (serverState) => set({ ...serverState, live: true, history: serverState.history.slice(0, MAX_SPINS) }),
      noteSpin: (result) => {
        const { upgradable, ...row } = result
        const { history, freeUsed, videoUsed } = get()
        set({ pending: { level: row.level, socket: row.socket, result }, upgradable })
        // The first response was lost, and the server's list already contains this spin.
        if (history.some(({ id }) => id === row.id)) return
        set({
          freeUsed: freeUsed + (row.kind === 'free' ? 1 : 0),
          videoUsed: videoUsed + (row.kind === 'video' ? 1 : 0),
          history: [row, ...history].slice(0, MAX_SPINS),
        })
      },
      setWinners: (winners) => set({ winners, winnersAt: serverNow() }),
      roll: () => {
        const { live, resetsAt, day } = get()
        if (live) {
          if (resetsAt && serverNow() >= resetsAt) set({ ...FRESH_DAY, resetsAt: null })
        } else if (day !== wheelDayKey()) set({ ...FRESH_DAY, day: wheelDayKey() })
      },
      setStake: (level) => set({ stake: clampStake(level) }),
      stepStake: (by) => get().setStake(get().stake + by),
      toggleMute: () => set(({ muted }) => ({ muted: !muted })),
    }),
    {
      name: 'kv.wheel',
      scope: 'firstAccount',
      version: 3,
      migrate: ({ tier: _, owed: __, ...stored }, version) =>
        version < 2 ? { ...stored, stake: 0, muted: false, history: [], pending: null } : stored,
      read: ({ history, pending, open, winners, winnersAt, resetsAt, upgradable }) => ({
        history: optionalList<SpinRecord>(history, 'object').filter(({ at, level, socket }) => [at, level, socket].every(Number.isFinite)),
        pending: readPending(pending),
        open: nullable(openSpin)(open),
        winners: parseWinners(winners),
        winnersAt: nullable(number)(winnersAt),
        resetsAt: nullable(number)(resetsAt),
        upgradable,
      }),
      onRehydrate: (wheel) => wheel.roll(),
    },
  ),
)

onNewDay(() => useWheelStore.getState().roll())

function readPending(value: unknown): PendingSpin | null {
  const { level, socket, result } = fieldsOf(value)
  if (numberOf(level) === null || numberOf(socket) === null) return null
  const { id, paid } = fieldsOf(result)
  const isPaid = textOf(id) && textOf(fieldsOf(paid).kind)
  return { level: level as number, socket: socket as number, ...(isPaid && { result: result as SpinResult }) }
}

// A function declaration, because it is hoisted: the store above calls it when it is created.
export function parseWinners(value: unknown): WheelWinner[] {
  return optionalList<object>(value, 'object').flatMap((row) => {
    const { name, socket, level, ago } = fieldsOf(row)
    const at = numberOf(socket)
    return at === null ? [] : [{ name: textOf(name) ?? '', socket: at, level: numberOf(level) ?? 0, ago: numberOf(ago) ?? 0 }]
  })
}

export const freeSpinsLeft = ({ freeUsed }: Pick<Wheel, 'freeUsed'>, gold: boolean): number =>
  Math.max(0, FREE_SPINS[gold ? 'gold' : 'free'] - freeUsed)
export const videoSpinsLeft = ({ videoUsed }: Pick<Wheel, 'videoUsed'>): number => Math.max(0, VIDEO_SPINS - videoUsed)

export type SpinPrice = { kind: 'free'; left: number } | { kind: 'gem'; gems: number } | { kind: 'blocked'; short: number }

type Tables = ReturnType<typeof useWheelTables.getState>

/** The price of the next spin. Only the lowest stake can be free. */
export function spinPrice(
  level: number,
  wheel: Pick<Wheel, 'freeUsed'>,
  { diamonds, gold }: { diamonds: number; gold: boolean },
  tables?: Tables,
): SpinPrice {
  const free = freeSpinsLeft(wheel, gold)
  if (clampStake(level, tables) === 0 && free > 0) return { kind: 'free', left: free - 1 }
  const gems = spinGemCost(level, tables)
  return diamonds >= gems ? { kind: 'gem', gems } : { kind: 'blocked', short: gems - diamonds }
}

/** The prize of a spin; null if its socket no longer exists. */
export function recordPrize({ paid, socket, level }: SpinRecord, tables?: Tables): Reward | null {
  const place = socketAt(socket, tables)
  return paid ?? (place ? socketPrize(place, level, tables) : null)
}
