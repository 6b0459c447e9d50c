import { useState } from 'react'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'

/**
 * Whether a picture couldn't be loaded, and a function that reports this. When the connection or the user returns, the picture replaces its
 * placeholder for another try.
 */
export function useImageError(src: string | null | undefined): [isMissing: boolean, miss: () => void] {
  const [missing, setMissing] = useState<string | null>(null)
  const isMissing = !!src && missing === src
  useReturnOrReconnect(isMissing, () => setMissing(null))
  return [isMissing, () => setMissing(src ?? null)]
}

/** The same for several pictures: those that could be loaded or are still loading, and a function that reports a missing one. */
export function useFoundPictures(all: readonly (string | null | undefined)[]): [found: string[], miss: (src: string) => void] {
  const [missing, setMissing] = useState<readonly string[]>([])
  useReturnOrReconnect(missing.length > 0, () => setMissing([]))
  return [all.filter((src): src is string => !!src && !missing.includes(src)), (src) => setMissing((before) => [...before, src])]
}
