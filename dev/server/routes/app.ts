/*
 * Stores reported crash events in the world's data and authorizes users for realtime channels,
 * answering 403 if that is refused; two socket actions echo their data or fail with a fixed error.
 */
import { action, Failure, route } from '../route'

export const app = [
  route('POST /crash', { events: 'object[]' }, ({ world, body }) => {
    world.dataOf<unknown[]>('crashes', () => []).push(...body.events)
  }),
  route('POST /broadcasting/auth', { socket_id: 'text', channel_name: 'text' }, ({ user, realtime, body }) => {
    const auth = realtime.authorize(user, '0123456789abcdef0123', body.socket_id, body.channel_name)
    if (!auth) throw new Failure(403, 'forbidden')
    return { auth }
  }),
]

/** For tests of the socket itself. */
export const appActions = [
  action('echo', { 'roll?': 'number' }, ({ data }) => data),
  action('refuse', {}, () => {
    throw new Failure(409, 'not_your_turn')
  }),
]
