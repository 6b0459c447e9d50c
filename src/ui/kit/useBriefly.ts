import { useEffect, useState } from 'react'

const MOMENT_MS = 1800

/** Remembers for a moment what the user has just done. Doing it again restarts the time. */
export function useBriefly<What>(ms = MOMENT_MS): [what: What | null, say: (what: What) => void] {
  const [said, setSaid] = useState<{ what: What } | null>(null)
  useEffect(() => {
    if (!said) return
    const timer = setTimeout(setSaid, ms, null)
    return () => clearTimeout(timer)
  }, [said, ms])
  return [said?.what ?? null, (what) => setSaid({ what })]
}
