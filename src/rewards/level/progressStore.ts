import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'

export const TOP_LEVEL = 200

/** The total experience that a level needs. The steps grow up to level 60 and are equal above. */
export const xpForLevel = (level: number): number => (level <= 60 ? 50 * level * (level - 1) : 177_000 + 6000 * (level - 60))
export const TOP_XP = xpForLevel(TOP_LEVEL)

/** `into`: the points within the level, of the `need` that it takes. The top level counts as full. */
export function levelOf(xp: number): { level: number; into: number; need: number } {
  let level = 1
  while (level < TOP_LEVEL && xp >= xpForLevel(level + 1)) level++
  const from = xpForLevel(level)
  const need = xpForLevel(level + 1) - from
  return { level, into: level === TOP_LEVEL ? need : xp - from, need }
}

export const XP_AWARDS = { game: 40, mission: 60, daily: 25, like: 5, friend: 30 } as const

interface ProgressState {
  xp: number
  /** The highest level that was celebrated; 0 if none was. */
  seenLevel: number
  /** The server has sent the experience at least once. */
  isHeard: boolean
  addXp: (xp: number) => void
  /** The server's value replaces the local one. The first one is no news, because the user has reached that level before. */
  hydrate: (xp: number) => void
  markLevelSeen: (level: number) => void
}

export const useProgressStore = create<ProgressState>()(
  persisted(
    (set) => ({
      xp: 0,
      seenLevel: 0,
      isHeard: false,
      addXp: (more) => set(({ xp }) => ({ xp: Math.min(TOP_XP, xp + Math.max(0, more)) })),
      hydrate: (serverXp) =>
        set(({ isHeard, seenLevel }) => {
          const xp = clamp(serverXp, 0, TOP_XP)
          return { xp, isHeard: true, seenLevel: isHeard ? seenLevel : levelOf(xp).level }
        }),
      markLevelSeen: (level) => set({ seenLevel: Math.max(1, level) }),
    }),
    { name: 'kv.progress', scope: 'firstAccount', version: 2, migrate: (stored) => ({ ...stored, xp: 0 }) },
  ),
)
