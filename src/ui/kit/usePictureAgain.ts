import type { RefObject } from 'react'
import { useWhenBack } from '#/core/net/useWhenBack'

/** Setting the same address again starts a new request. */
function ask(image: HTMLImageElement | null, src: string): void {
  if (image) image.src = src
}

/** Loads a missing picture again when the connection or the user returns. */
export function usePictureAgain(image: RefObject<HTMLImageElement | null>, src: string | null | undefined, isMissing: boolean): void {
  useWhenBack(isMissing && !!src, () => ask(image.current, src!))
}
