/** TypeScript doesn't know these entries yet. */
interface LayoutShift extends PerformanceEntry {
  /** A tap or key shortly before may have caused it. */
  hadRecentInput: boolean
  sources: readonly { node: Node | null; previousRect: DOMRectReadOnly; currentRect: DOMRectReadOnly }[]
}

/** An element that has moved within the page, in px. Scrolling and animations don't count. */
interface Moved {
  node: Node
  right: number
  down: number
  /** The browser names only the five largest elements, so those after this one may have moved too. */
  isOneOfMany: boolean
}
const MAX_SOURCES = 5
/** More than a page has in the time that counts. */
const MAX_SHIFTS = 20

let shifts: readonly LayoutShift[] = []
function keepShifts(entries: PerformanceEntryList): void {
  shifts = [...shifts, ...(entries as LayoutShift[])].slice(-MAX_SHIFTS)
}
const observer = typeof document === 'undefined' ? null : new PerformanceObserver((list) => keepShifts(list.getEntries()))
observer?.observe({ type: 'layout-shift' })

/** What has moved since then by itself, or also because of the user's own taps. */
export function movedSince(time: number, isOwn: boolean): Moved[] {
  keepShifts(observer?.takeRecords() ?? [])
  return shifts
    .filter(({ startTime, hadRecentInput }) => startTime > time && (isOwn || !hadRecentInput))
    .flatMap(({ sources }) =>
      sources.flatMap(({ node, previousRect: from, currentRect: to }) =>
        node ? { node, right: to.x - from.x, down: to.y - from.y, isOneOfMany: sources.length === MAX_SOURCES } : [],
      ),
    )
}
