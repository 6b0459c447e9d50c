import { useReportQueue } from '#/safety/reports/reportQueue'

const keyOf = (id: number) => `comment:${id}`

/** One that isn't on the server yet can't be reported there. */
export function reportComment(id: number, reasons: readonly string[], note: string): void {
  if (id <= 0) return
  useReportQueue.getState().add({ key: keyOf(id), reasons: reasons.length ? [...new Set(reasons)] : ['other'], note: note.trim() })
}

/** Whether the person has reported a comment: they don't see it again. */
export function useReportedComments(): (id: number) => boolean {
  const queue = useReportQueue((reports) => reports.queue)
  const keys = new Set(queue.map(({ key }) => key))
  return (id) => keys.has(keyOf(id))
}
