import type { Takes } from '../fields'
import { route } from '../route'
import type { User } from '../world'

interface Holdings {
  coins: number
  diamonds: number
  gold_until: number | null
  settings: Record<string, unknown>
}

/** A user's balances and settings, as in /me. */
export const holdingsOf = ({ me }: User): Holdings =>
  Object.assign(me, { coins: 1240, diamonds: 135, gold_until: null, settings: {}, ...me }) as unknown as Holdings

const flagFields = (...names: string[]): Takes => Object.fromEntries(names.map((name) => [`${name}?`, 'flag']))
const SETTINGS: Takes = {
  'locale?': 'text',
  'theme?': 'text',
  'privacy?': {
    ...flagFields('hidden', 'ageHidden', 'distanceHidden', 'birthdayHidden', 'invisible', 'web', 'readReceipts'),
    'lastSeen?': 'text',
    'messageFrom?': 'text',
  },
  'notify?': flagFields('messages', 'matches', 'turns', 'people', 'content', 'rewards', 'billing', 'system', 'promos'),
  'discovery?': {
    ...flagFields('verifiedOnly'),
    'gender?': 'text',
    'presence?': 'text',
    'interests?': 'text[]',
    'ageMin?': 'number',
    'ageMax?': 'number',
    'radiusKm?': 'number|null',
  },
  'games?': { 'dice?': 'text|null', 'ludoPawns?': 'text|null', 'ludoBoard?': 'text|null' },
  'chat?': { ...flagFields('enterSends', 'autoPlayVoice'), 'skin?': 'text|null', 'pattern?': 'text|null', 'voiceRate?': 'number' },
}

export const session = [
  route('GET /app/bootstrap?platform&version&channel', ({ world }) => ({
    levers: {},
    cities: [{ id: 1, slug: 'tehran' }],
    must_update: false,
    access: { around: 'on', social: 'on', chat: 'open' },
    bundles_retired: [],
    ...world.dataOf<object>('bootstrap', () => ({})),
  })),

  route('PATCH /me/settings', SETTINGS, ({ user, body }) => {
    const { settings } = holdingsOf(user)
    for (const [name, value] of Object.entries(body))
      settings[name] = value && typeof value === 'object' ? { ...(settings[name] as object), ...value } : value
    return { settings }
  }),
]
