import { route } from '../route'

const STEP = { name: 'text', 'key?': 'text', 'props?': 'object', at: 'number' } as const

const MAX_KEPT = 500

export const funnel = [
  /** Steps of users through the app's flows, limited to the newest ones. */
  route('POST /app/events', { 'channel?': 'text', bundle: 'text', events: [STEP] }, ({ world, body }) => {
    const seen = world.dataOf<unknown[]>('appEvents', () => [])
    seen.push(...body.events)
    seen.splice(0, seen.length - MAX_KEPT)
  }),
  /** A new installation, and the account that signed in on it. The stamp may contain the inviter. */
  route('POST /app/install', { stamp: 'text' }, () => ({ data: {} })),
  route('POST /me/install', { stamp: 'text' }, ({ user: _ }) => {}),
]
