import { useLayoutEffect, useState } from 'react'
import { whenBack } from '#/core/net/whenBack'

/**
 * Whether a picture couldn't be loaded, and a function that reports this. When the connection or the user returns, the picture replaces its
 * placeholder for another try.
 */
export function useMissingPicture(src: string | null | undefined): [isMissing: boolean, miss: () => void] {
  const [missing, setMissing] = useState<string | null>(null)
  const isMissing = !!src && missing === src
  // A layout effect, so that it starts together with the placeholder. The connection may return in the next moment.
  useLayoutEffect(() => (isMissing ? whenBack(() => setMissing(null)) : undefined), [isMissing])
  return [isMissing, () => setMissing(src ?? null)]
}
