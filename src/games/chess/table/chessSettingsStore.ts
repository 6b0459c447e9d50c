import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'
import { fields, oneOf } from '#/lib/schema'
import { type BotGameRecord, parseBotGame } from '../bot/botGame'

/** The time controls, from the fastest. */
export const CHESS_TC_IDS = ['bullet', 'blitz', 'rapid', 'daily'] as const
export type ChessTimeControl = (typeof CHESS_TC_IDS)[number]

interface ChessState {
  tc: ChessTimeControl
  /** Whether the server knows the time control. It uses it for the user's next table and invitation. */
  isTcSaved: boolean
  /** The computer's level, 1 to 10. */
  level: number
  /** The highest level that the user has beaten. It never decreases. */
  beaten: number
  /** The unfinished game against the computer. */
  local: BotGameRecord | null
  /** Whether the board shows its coordinates. */
  coordinates: boolean
  sound: boolean
  setTc: (tc: ChessTimeControl) => void
  setLevel: (level: number) => void
  beat: (level: number) => void
  saveLocal: (local: BotGameRecord | null) => void
  setCoordinates: (coordinates: boolean) => void
  setSound: (sound: boolean) => void
}

export const useChessStore = create<ChessState>()(
  persisted(
    (set) => ({
      tc: 'blitz',
      isTcSaved: true,
      level: 2,
      beaten: 0,
      local: null,
      coordinates: true,
      sound: true,
      setTc: (tc) => set({ tc, isTcSaved: false }),
      setLevel: (level) => set({ level: clamp(level, 1, 10) }),
      beat: (level) => set(({ beaten }) => ({ beaten: Math.max(beaten, level) })),
      saveLocal: (local) => set({ local }),
      setCoordinates: (coordinates) => set({ coordinates }),
      setSound: (sound) => set({ sound }),
    }),
    { name: 'kv.chess', scope: 'user', version: 1, read: fields({ tc: oneOf(CHESS_TC_IDS), local: parseBotGame }) },
  ),
)
