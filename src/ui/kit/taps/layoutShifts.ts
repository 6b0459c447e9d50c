/** TypeScript doesn't know these entries yet. */
interface LayoutShift extends PerformanceEntry {
  /** A tap or key shortly before may have caused it. */
  hadRecentInput: boolean
  sources: readonly { node: Node | null; previousRect: DOMRectReadOnly; currentRect: DOMRectReadOnly }[]
}

/** An element that has moved within the page. Scrolling and animations don't count. */
interface Moved {
  node: Node
  /** Where it was. */
  from: DOMRectReadOnly
  /** How far it has moved since then, in px. */
  right: number
  down: number
  /** The browser names only the five largest elements, so those after the last of them may have moved too. */
  isLastOfMany: boolean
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

/** What has moved since then by itself, or also because of the user's own taps. What is back in its place doesn't count. */
export function movedSince(time: number, isOwn: boolean): Moved[] {
  keepShifts(observer?.takeRecords() ?? [])
  const moved = new Map<Node, Moved>()
  for (const { startTime, hadRecentInput, sources } of shifts) {
    if (startTime <= time || (hadRecentInput && !isOwn)) continue
    for (const { node, previousRect, currentRect } of sources) {
      if (!node) continue
      const { from = previousRect, right = 0, down = 0 } = moved.get(node) ?? {}
      const isLast = sources.every((other) => !other.node || !(node.compareDocumentPosition(other.node) & Node.DOCUMENT_POSITION_FOLLOWING))
      moved.set(node, {
        node,
        from,
        right: right + currentRect.x - previousRect.x,
        down: down + currentRect.y - previousRect.y,
        isLastOfMany: isLast && sources.length === MAX_SOURCES,
      })
    }
  }
  return [...moved.values()].filter(({ right, down }) => right || down)
}
