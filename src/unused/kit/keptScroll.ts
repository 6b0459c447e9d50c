const SCROLL_KEPT_MS = 3000
const scrolls = new Map<string, { top: number; at: number }>()

/** Remembers a scroll position for a few seconds, while the user opens another screen and returns. */
export function rememberScroll(key: string, top: number): void {
  scrolls.set(key, { top, at: performance.now() })
}

export function recallScroll(key: string): number | null {
  const kept = scrolls.get(key)
  if (kept && performance.now() - kept.at <= SCROLL_KEPT_MS) return kept.top
  scrolls.delete(key)
  return null
}
