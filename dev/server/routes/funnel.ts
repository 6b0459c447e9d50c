import { route } from '../route'

const MOST_KEPT = 500

export const funnel = [
  /** The app's steps through its own flows, as many as somebody may want to look at. */
  route('POST /app/events', ({ world, body }) => {
    const seen = world.bag<unknown[]>('appEvents', () => [])
    seen.push(...((body.events as unknown[] | undefined) ?? []))
    seen.splice(0, seen.length - MOST_KEPT)
  }),
]
