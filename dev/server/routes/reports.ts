import { invalid, route } from '../route'
import type { World } from '../world'

interface Report {
  by: number
  target_kind: string
  target_id: string
  reason: string
  note: string | null
}

export const reportsOf = (world: World) => world.bag<Report[]>('reports', () => [])

export const reports = [
  route('POST /reports', ({ world, user, body }) => {
    const { target_kind, target_id, reason, note } = body as unknown as Report
    if (!target_kind || !target_id) throw invalid('target_id', 'empty')
    reportsOf(world).push({ by: user.id, target_kind, target_id, reason, note })
  }),
]
