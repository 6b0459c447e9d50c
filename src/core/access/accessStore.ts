import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { fields, nullable, string } from '#/lib/schema'

/** The parts of the app that the server enables. */
export interface AccessPrefs {
  around: 'on' | 'off'
  social: 'on' | 'off'
  chat: 'open' | 'friends' | 'off'
}
type AccessFeature = keyof AccessPrefs

export const ACCESS_OPEN: AccessPrefs = { around: 'on', social: 'on', chat: 'open' }

export const isAccessFeature = (name: unknown): name is AccessFeature => name === 'around' || name === 'social' || name === 'chat'

/** Unknown values count as enabled. Null if the server has sent none, so that the known preferences stay. */
export function parseAccess(value: unknown): AccessPrefs | null {
  const sent = fieldsOf(value)
  if (!Object.keys(sent).some(isAccessFeature)) return null
  const { around, social, chat } = sent
  return {
    around: around === 'off' ? 'off' : 'on',
    social: social === 'off' ? 'off' : 'on',
    chat: chat === 'off' || chat === 'friends' ? chat : 'open',
  }
}

interface AccessState {
  /** This device's preferences, sent at every start. */
  phone: AccessPrefs | null
  /** A signed-in account's own preferences, and its id. */
  person: AccessPrefs | null
  personId: string | null
  setPhone: (prefs: AccessPrefs | null) => void
  setPerson: (userId: string, prefs: AccessPrefs | null) => void
  /** The server has refused a request of this feature. */
  refused: (feature: AccessFeature) => void
}

export const useAccessStore = create<AccessState>()(
  persisted(
    (set) => ({
      phone: null,
      person: null,
      personId: null,
      setPhone: (phone) => set({ phone }),
      setPerson: (personId, person) => set({ personId, person }),
      refused: (feature) =>
        set(({ person, phone }) => {
          const prefs = { ...(person ?? phone ?? ACCESS_OPEN), [feature]: 'off' }
          return person ? { person: prefs } : { phone: prefs }
        }),
    }),
    {
      name: 'kv.access',
      version: 1,
      scope: 'phone',
      read: fields({ phone: parseAccess, person: parseAccess, personId: nullable(string) }),
    },
  ),
)

/** The account's preferences if they belong to this user, else the device's. */
export function effectiveAccess({ phone, person, personId }: Pick<AccessState, 'phone' | 'person' | 'personId'>, userId: string | null) {
  return (userId !== null && userId === personId && person) || phone || ACCESS_OPEN
}
