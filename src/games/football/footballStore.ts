import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { array, fields, nullable, number, object, oneOf, string } from '#/lib/schema'
import { normalizeKit } from './kit'
import type { FootballKind, FootballKit } from './kitCatalogue'
import { type Formation, normalizeFormation } from './rules/formations'

export type MatchMinutes = 2 | 5
type PitchLayout = 'auto' | 'landscape' | 'portrait'

export const normalizeMinutes = (value: unknown): MatchMinutes => (Number(value) === 5 ? 5 : 2)

interface FootballStore {
  kit: FootballKit
  owned: Record<FootballKind, string[]>
  /** Whether crowd sounds are on. */
  crowd: boolean
  /** Whether the opponent's reactions are visible. */
  reactions: boolean
  layout: PitchLayout
  hintSeen: boolean
  practiceDone: boolean
  practiceOffered: boolean
  facesOpen: boolean
  lastMatchId: number | null
  minutes: MatchMinutes
  formation: Formation
  juggleBest: number
  setMinutes: (minutes: MatchMinutes) => void
  setFormation: (formation: Formation) => void
  setJuggleBest: (juggleBest: number) => void
  setKit: (change: Partial<FootballKit>) => void
  setOwned: (change: Partial<Record<FootballKind, string[]>>) => void
  setCrowd: (crowd: boolean) => void
  setReactions: (reactions: boolean) => void
  setLayout: (layout: PitchLayout) => void
  setFacesOpen: (facesOpen: boolean) => void
  markHint: () => void
  markPractice: () => void
  markPracticeOffered: () => void
}

const ids = array(string)

export const useFootballStore = create<FootballStore>()(
  persisted(
    (set) => ({
      kit: normalizeKit(),
      owned: { club: [], stadium: [], ball: [], disc: [], crowd: [] },
      crowd: true,
      reactions: true,
      layout: 'auto',
      hintSeen: false,
      practiceDone: false,
      practiceOffered: false,
      facesOpen: true,
      lastMatchId: null,
      minutes: 2,
      formation: 'classic',
      juggleBest: 0,
      setMinutes: (minutes) => set({ minutes }),
      setFormation: (formation) => set({ formation }),
      setJuggleBest: (juggleBest) => set({ juggleBest }),
      setKit: (change) => set(({ kit }) => ({ kit: normalizeKit({ ...kit, ...change }) })),
      setOwned: (change) => set(({ owned }) => ({ owned: { ...owned, ...change } })),
      setCrowd: (crowd) => set({ crowd }),
      setReactions: (reactions) => set({ reactions }),
      setLayout: (layout) => set({ layout }),
      setFacesOpen: (facesOpen) => set({ facesOpen }),
      markHint: () => set({ hintSeen: true }),
      markPractice: () => set({ practiceDone: true, practiceOffered: true, hintSeen: true }),
      markPracticeOffered: () => set({ practiceOffered: true }),
    }),
    {
      name: 'kv.football',
      scope: 'user',
      version: 1,
      read: fields({
        kit: normalizeKit,
        owned: object({ club: ids, stadium: ids, ball: ids, disc: ids, crowd: ids }),
        layout: oneOf(['auto', 'landscape', 'portrait']),
        lastMatchId: nullable(number),
        minutes: normalizeMinutes,
        formation: normalizeFormation,
      }),
    },
  ),
)
