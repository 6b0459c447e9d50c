import { action, Failure, route } from '../route'

export const app = [
  route('POST /crash', ({ world, body }) => {
    world.bag<unknown[]>('crashes', () => []).push(...((body.events as unknown[]) ?? []))
  }),
  route('POST /broadcasting/auth', ({ user, realtime, body }) => {
    const auth = realtime.authorize(user, '0123456789abcdef0123', String(body.socket_id), String(body.channel_name))
    if (!auth) throw new Failure(403, 'forbidden')
    return { auth }
  }),
]

/** For tests of the socket itself. */
export const appActions = [
  action('echo', ({ data }) => data),
  action('refuse', () => {
    throw new Failure(409, 'not_your_turn')
  }),
]
