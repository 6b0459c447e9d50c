import { ApiError, apiRequest, hasFields, newOperation } from '#/core/net/apiClient'
import { type Failure, failureOf } from '#/core/net/failure'
import { queuedWrite } from '#/core/net/writeQueue'
import { fieldsOf } from '#/lib/readFields'
import { type MatchMinutes, normalizeMinutes } from '../footballStore'
import { type Formation, normalizeFormation } from '../formations'
import { normalizeKit } from '../kit'
import type { FootballKind, FootballKit } from '../kitCatalogue'

/** What the server stores for a user's matches: equipped items and match settings. */
export interface FootballLoadout extends FootballKit {
  minutes?: MatchMinutes
  formation?: Formation
}

interface Choice {
  kind: FootballKind | 'minutes' | 'formation'
  /** An item's id, `2` or `5` minutes, or a formation. */
  ref: string
}
const callFor = (json: Choice) => ({ method: 'PUT', path: '/games/football/loadout', json }) as const

/** Choices for the next matches. They apply here at once, and are sent as queued writes. */
export const choices = queuedWrite<Choice>('football.loadout', { about: ({ kind }) => kind, call: callFor })

/** Reads the server's loadout, and adds the choices that it didn't know at the time of the request. */
function readLoadout(reply: unknown, askedAt: number): FootballLoadout {
  const chosen = choices.waiting(askedAt).map(({ data: { kind, ref } }) => [kind, ref])
  const data = { ...fieldsOf(fieldsOf(reply).data), ...Object.fromEntries(chosen) }
  return {
    ...normalizeKit(data),
    ...(data.minutes !== undefined && { minutes: normalizeMinutes(data.minutes) }),
    ...(data.formation !== undefined && { formation: normalizeFormation(data.formation) }),
  }
}

export async function fetchLoadout(): Promise<FootballLoadout> {
  const askedAt = performance.now()
  return readLoadout(await apiRequest('/games/football/loadout'), askedAt)
}

type SavedLoadout = { ok: true; kit: FootballLoadout } | { ok: false; why: 'not_owned' | Failure }

const lastChoice = (kind: Choice['kind']) => choices.waiting().findLast(({ data }) => data.kind === kind)?.data

/** For choices that only apply after the server has confirmed them. */
export async function saveLoadout(kind: Choice['kind'], ref: string): Promise<SavedLoadout> {
  const { path, ...call } = callFor({ kind, ref })
  const isAnswer = (reply: unknown) => hasFields(fieldsOf(reply).data)
  const askedAt = performance.now()
  const before = lastChoice(kind)
  try {
    const reply = await apiRequest(path, { ...call, once: newOperation(), isAnswer })
    // Keeps a choice that the user has made during the request.
    if (lastChoice(kind) === before) void choices.drop({ kind, ref })
    return { ok: true, kit: readLoadout(reply, askedAt) }
  } catch (error) {
    return { ok: false, why: error instanceof ApiError && error.code === 'not_owned' ? 'not_owned' : failureOf(error) }
  }
}
