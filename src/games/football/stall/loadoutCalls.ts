import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { type Failure, failureOf } from '#/core/net/request/failure'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { syncedValues } from '#/core/net/writing/syncedValues'
import { fieldsOf } from '#/lib/readFields'
import { type MatchMinutes, normalizeMinutes, useFootballStore } from '../footballStore'
import { isKitItem } from '../kit'
import { FOOTBALL_KINDS, type FootballKind } from '../kitCatalogue'
import { FORMATIONS, type Formation, normalizeFormation } from '../rules/formations'

/** The user's equipped items and match settings, as the server stores them. */
type FootballLoadout = Record<FootballKind, string> & { minutes: MatchMinutes; formation: Formation }
const PATH = '/games/football/loadout'

/** Choices apply here at once. If the server refuses one, such as an item that the user doesn't own, it goes back. */
export const loadout = syncedValues<FootballLoadout>('football', {
  stores: [useFootballStore],
  read: () => {
    const { kit, minutes, formation } = useFootballStore.getState()
    return { ...kit, minutes, formation }
  },
  show: ({ minutes, formation, ...kit }) => {
    const { setKit, setMinutes, setFormation } = useFootballStore.getState()
    if (Object.keys(kit).length) setKit(kit)
    if (minutes) setMinutes(minutes)
    if (formation) setFormation(formation)
  },
  call: (choice) => {
    const [[kind, ref]] = Object.entries(choice) as [[string, unknown]]
    return { method: 'PUT', path: PATH, json: { kind, ref: String(ref) } }
  },
  refetch: () => fetchLoadout(),
})

/** Applies the server's loadout. Items that this version doesn't know are left out. */
export const fetchLoadout = dedupe(async (): Promise<void> => {
  const response = await apiRequest(PATH, { reads: ['games'] })
  const data = fieldsOf(fieldsOf(response).data)
  const kit = FOOTBALL_KINDS.flatMap((kind) => (isKitItem(kind, data[kind]) ? [[kind, data[kind]]] : []))
  const { minutes, formation } = data
  const choices = {
    ...Object.fromEntries(kit),
    ...(minutes !== undefined && minutes !== null && { minutes: normalizeMinutes(minutes) }),
    ...(String(formation) in FORMATIONS && { formation: normalizeFormation(formation) }),
  }
  loadout.applyServerValues(choices, requestTimeOf(response))
})

type SavedLoadout = { ok: true } | { ok: false; why: 'not_owned' | Failure }

/** `ref`: an item's id, `2` or `5` minutes, or a formation. The choice applies at once, and is sent as soon as possible. */
export async function saveLoadout(kind: keyof FootballLoadout, ref: string): Promise<SavedLoadout> {
  const { setKit, setMinutes, setFormation } = useFootballStore.getState()
  if (kind === 'minutes') setMinutes(normalizeMinutes(ref))
  else if (kind === 'formation') setFormation(normalizeFormation(ref))
  else setKit({ [kind]: ref })
  const chosen = useFootballStore.getState()
  const refusal = await loadout.send()
  const now = useFootballStore.getState()
  const isBack = kind === 'minutes' || kind === 'formation' ? now[kind] !== chosen[kind] : now.kit[kind] !== chosen.kit[kind]
  // The server may have refused another choice.
  if (!refusal || !isBack) return { ok: true }
  return { ok: false, why: refusal.code === 'not_owned' ? 'not_owned' : failureOf(refusal) }
}
