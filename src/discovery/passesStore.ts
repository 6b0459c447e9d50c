/*
 * Keeps the list of passed people on the device and reports changes to the server. `recordPass`
 * and `unpass` change the list at once and don't wait for the request, so the list stays changed
 * even if the request fails.
 */
import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { getAccessToken } from '#/core/net/tokens'
import { kept } from '#/lib/keptStore'
import { listOf } from '#/lib/readFields'
import type { Bilingual } from '#/ui/i18n/locale'

export interface Pass {
  id: number
  name: Bilingual
  age: number
  photo?: string
  fallback: string
  at: number
}

interface PassesState {
  /** Newest first. */
  people: Pass[]
  record: (pass: Pass) => void
  drop: (id: number) => void
}

const MOST = 200

/** The people passed on the deck. */
export const usePassesStore = create<PassesState>()(
  kept(
    (set) => ({
      people: [],
      // Passing someone again moves them to the front instead of listing them twice. The 201st
      // person pushes out the oldest.
      record: (pass) => set(({ people }) => ({ people: [pass, ...people.filter(({ id }) => id !== pass.id)].slice(0, MOST) })),
      drop: (id) => set(({ people }) => ({ people: people.filter((pass) => pass.id !== id) })),
    }),
    {
      name: 'kv.passes',
      version: 1,
      // Stored entries with no name or with id 0 are dropped.
      read: ({ people }) => ({ people: (listOf<Pass>(people, 'object') ?? []).filter(({ id, name }) => id && name) }),
    },
  ),
)

async function tellServer(method: 'POST' | 'DELETE', id: number): Promise<void> {
  if (!(await getAccessToken())) return
  // A failed request is ignored and not repeated here.
  await apiRequest(`/users/${id}/pass`, { method }).catch(() => {})
}

export const postPass = (id: number): Promise<void> => tellServer('POST', id)
export const deletePass = (id: number): Promise<void> => tellServer('DELETE', id)

export function recordPass(pass: Pass): void {
  usePassesStore.getState().record(pass)
  void postPass(pass.id)
}

export function unpass(id: number): void {
  const { people, drop } = usePassesStore.getState()
  // Someone no longer in the list, such as one pushed out by the limit, causes no request.
  if (!people.some((pass) => pass.id === id)) return
  drop(id)
  void deletePass(id)
}
