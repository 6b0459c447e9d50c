import { route } from '../route'

const STEP = { name: 'text', 'key?': 'text', 'props?': 'object', at: 'number' } as const

const MOST_KEPT = 500

export const funnel = [
  /** The app's steps through its own flows, as many as somebody may want to look at. */
  route('POST /app/events', { 'channel?': 'text', bundle: 'text', events: [STEP] }, ({ world, body }) => {
    const seen = world.bag<unknown[]>('appEvents', () => [])
    seen.push(...body.events)
    seen.splice(0, seen.length - MOST_KEPT)
  }),
  /** A new installation, and who has entered it. The stamp may know who had invited them. */
  route('POST /app/install', { stamp: 'text' }, () => ({ data: {} })),
  route('POST /me/install', { stamp: 'text' }, ({ user: _ }) => {}),
]
