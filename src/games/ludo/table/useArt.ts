import { useEffect, useState } from 'react'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { ensureAssets } from '#/updates/assetWorker'

/**
 * The address of a picture that is downloaded on first use. If that fails, the free item's picture takes its place until the network or the
 * user returns.
 */
export function useArt<Path extends string | null>(path: Path): Path | string {
  const [late, setLate] = useState<string | null>(null)
  useEffect(() => {
    let isShown = true
    let stop = () => {}
    async function loadArt(isLate: boolean): Promise<void> {
      stop()
      const isThere = await ensureAssets(path ? [path] : [])
      if (!isShown) return
      if (!isThere) stop = onReturnOrReconnect(() => loadArt(true))
      else if (isLate) setLate(path)
    }
    void loadArt(false)
    return () => {
      isShown = false
      stop()
    }
  }, [path])
  // The browser would show the earlier response again.
  return path !== null && late === path ? `${path}?late` : path
}
