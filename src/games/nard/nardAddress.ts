/*
 * Translates between the game's addresses and what they open. A valid match number wins over the
 * settings for the bot.
 */
import { clamp } from '#/lib/clamp'
import type { NardLevel } from './bot/nardBot'

export const NARD_LEVELS = ['easy', 'normal', 'hard'] as const satisfies readonly NardLevel[]

/** The match that an address of the game opens, against another player or the bot. */
type NardPlaceAt = { match: number; watch: boolean } | { level: NardLevel; to: number }

export function parseNardAddress(query: URLSearchParams): NardPlaceAt {
  // A missing number becomes 0 and is rejected by the check below.
  const match = Number(query.get('match'))
  if (Number.isSafeInteger(match) && match > 0) return { match, watch: query.get('watch') === '1' }
  // Missing, unreadable and zero lengths become 3; 9 is later clamped to 7, and -2 to 1.
  const to = Math.round(Number(query.get('to'))) || 3
  return { level: NARD_LEVELS.find((level) => level === query.get('bot')) ?? 'normal', to: clamp(to, 1, 7) }
}

export const nardPracticePath = (level: NardLevel, to: string): string => `/nard?bot=${level}&to=${to}`
