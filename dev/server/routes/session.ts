import { pageOf, route } from '../route'
import type { User } from '../world'

interface Holdings {
  coins: number
  diamonds: number
  gold_until: number | null
  settings: Record<string, unknown>
}

/** What a person holds and has set, as /me tells it. */
export const holdingsOf = ({ me }: User): Holdings =>
  Object.assign(me, { coins: 1240, diamonds: 135, gold_until: null, settings: {}, ...me }) as unknown as Holdings

export const session = [
  route('GET /app/bootstrap', ({ world }) => ({
    levers: {},
    cities: [{ id: 1, slug: 'tehran' }],
    must_update: false,
    access: { around: 'on', social: 'on', chat: 'open' },
    bundles_retired: [],
    ...world.bag<object>('bootstrap', () => ({})),
  })),

  route('PATCH /me/settings', ({ user, body }) => {
    const { settings } = holdingsOf(user)
    for (const [name, value] of Object.entries(body))
      settings[name] = value && typeof value === 'object' ? { ...(settings[name] as object), ...value } : value
    return { settings }
  }),

  route('GET /me/wallet', ({ user }) => {
    const { coins, diamonds, gold_until } = holdingsOf(user)
    return { coins, diamonds, gold_until }
  }),
  route('GET /me/wallet/history', ({ user, query }) =>
    pageOf(
      [{ id: 37, at: Date.now() - 60_000, kind: 'welcome', amount: holdingsOf(user).coins, currency: 'coins' }].filter(
        ({ currency }) => currency === query.get('currency'),
      ),
      query,
    ),
  ),
]
