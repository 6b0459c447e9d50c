import type { Taken } from '../fields'
import { invalidField, route } from '../route'
import type { World } from '../world'

const REPORT = { target_kind: 'text', target_id: 'text', reason: 'text', note: 'text:1000|null' } as const
type Report = Taken<typeof REPORT> & { by: number }

export const reportsOf = (world: World) => world.dataOf<Report[]>('reports', () => [])

export const reports = [
  route('POST /reports', REPORT, ({ world, user, body }) => {
    if (!body.target_kind || !body.target_id) throw invalidField('target_id', 'empty')
    reportsOf(world).push({ by: user.id, ...body })
  }),
]
