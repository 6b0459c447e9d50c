import { ApiError, apiRequest } from '#/core/net/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { type MatchMinutes, normalizeMinutes } from '../footballStore'
import { type Formation, normalizeFormation } from '../formations'
import { normalizeKit } from '../kit'
import type { FootballKind, FootballKit } from '../kitCatalogue'

/** What the server keeps for a player's matches: what they wear, and how they like to play. */
export interface FootballLoadout extends FootballKit {
  minutes?: MatchMinutes
  formation?: Formation
}

function readLoadout(reply: unknown): FootballLoadout {
  const data = fieldsOf(fieldsOf(reply).data)
  return {
    ...normalizeKit(data),
    ...(data.minutes !== undefined && { minutes: normalizeMinutes(data.minutes) }),
    ...(data.formation !== undefined && { formation: normalizeFormation(data.formation) }),
  }
}

export const fetchLoadout = async (): Promise<FootballLoadout> => readLoadout(await apiRequest('/games/football/loadout'))

type SavedLoadout = { ok: true; kit: FootballLoadout } | { ok: false; why: 'not_owned' | 'other' | 'offline' }

/** Keeps one choice: an item's id, `2` or `5` minutes, or a formation. */
export async function saveLoadout(kind: FootballKind | 'minutes' | 'formation', ref: string): Promise<SavedLoadout> {
  try {
    return { ok: true, kit: readLoadout(await apiRequest('/games/football/loadout', { method: 'PUT', json: { kind, ref } })) }
  } catch (error) {
    if (!(error instanceof ApiError)) return { ok: false, why: 'offline' }
    return { ok: false, why: error.code === 'not_owned' ? 'not_owned' : 'other' }
  }
}
