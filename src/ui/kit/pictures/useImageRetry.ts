import type { RefObject } from 'react'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'

/** Setting the same address again starts a new request. */
function requestImage(image: HTMLImageElement | null, src: string): void {
  if (image) image.src = src
}

/** Loads a missing picture again when the connection or the user returns. */
export function useImageRetry(image: RefObject<HTMLImageElement | null>, src: string | null | undefined, isMissing: boolean): void {
  useReturnOrReconnect(isMissing && !!src, () => requestImage(image.current, src!))
}
