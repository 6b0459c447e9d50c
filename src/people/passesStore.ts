import { create } from 'zustand'
import { writtenText } from '#/core/i18n/bilingual'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { persisted } from '#/core/storage/persistedStore'
import { optionalList } from '#/lib/readFields'

export interface Pass {
  id: number
  name: string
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

const MAX_ENTRIES = 200

/** The people whom the user has passed in the card deck. */
export const usePassesStore = create<PassesState>()(
  persisted(
    (set) => ({
      people: [],
      record: (pass) => set(({ people }) => ({ people: [pass, ...people.filter(({ id }) => id !== pass.id)].slice(0, MAX_ENTRIES) })),
      drop: (id) => set(({ people }) => ({ people: people.filter((pass) => pass.id !== id) })),
    }),
    {
      name: 'kv.passes',
      scope: 'account',
      version: 1,
      read: ({ people }) => ({
        people: optionalList<Pass>(people, 'object')
          .filter(({ id }) => id)
          .map((pass) => ({ ...pass, name: writtenText(pass.name) })),
      }),
    },
  ),
)

/** Adds or removes a pass. */
interface PassNews {
  id: number
  passed: boolean
}

/**
 * Queued like a like. If a pass got lost, the person would come back, and if its removal arrived before it, they would never be shown
 * again.
 */
export const passWrites = queuedWrite<PassNews>('pass', {
  // Each swipe would let a page of the deck be read again, so the deck itself adds what the page lacks.
  changes: [],
  dedupeKey: ({ id }) => id,
  call: ({ id, passed }) => ({ method: passed ? 'POST' : 'DELETE', path: `/users/${id}/pass` }),
  onRefused: null,
})

/** Returns false if the server has refused. Without a response it is sent later. */
async function sendPass(change: PassNews): Promise<boolean> {
  return !(await passWrites.enqueue(change)).refusal
}

export const postPass = (id: number): Promise<boolean> => sendPass({ id, passed: true })
export const deletePass = (id: number): Promise<boolean> => sendPass({ id, passed: false })

export function recordPass(pass: Pass): void {
  usePassesStore.getState().record(pass)
  void postPass(pass.id)
}

/** Takes back a pass. False: the server has refused, and the pass is restored. */
export async function unpass(id: number): Promise<boolean> {
  const { people, drop, record } = usePassesStore.getState()
  const pass = people.find((person) => person.id === id)
  if (!pass) return true
  drop(id)
  if (await deletePass(id)) return true
  record(pass)
  return false
}
