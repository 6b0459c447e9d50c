import { useEffect, useState } from 'react'

const MOMENT_MS = 1800

/** Remembers for a moment what the user has just done. Doing it again restarts the time. */
export function useBriefly<What>(ms = MOMENT_MS): [what: What | null, say: (what: What) => void] {
  const [current, setCurrent] = useState<{ what: What } | null>(null)
  useEffect(() => {
    if (!current) return
    const timer = setTimeout(setCurrent, ms, null)
    return () => clearTimeout(timer)
  }, [current, ms])
  return [current?.what ?? null, (what) => setCurrent({ what })]
}
