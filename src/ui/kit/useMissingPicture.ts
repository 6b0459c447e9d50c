import { useLayoutEffect, useState } from 'react'
import { whenBack } from '#/core/net/whenBack'

/** Whether a picture didn't come, and what says so. What stands in for it makes way again when the network or the person returns. */
export function useMissingPicture(src: string | null | undefined): [isMissing: boolean, miss: () => void] {
  const [missing, setMissing] = useState<string | null>(null)
  const isMissing = !!src && missing === src
  // With what stands in for it: the network may return in the next moment.
  useLayoutEffect(() => (isMissing ? whenBack(() => setMissing(null)) : undefined), [isMissing])
  return [isMissing, () => setMissing(src ?? null)]
}
