import { type RefObject, useLayoutEffect } from 'react'
import { whenBack } from '#/core/net/whenBack'

/** Loads a missing picture again when the connection or the user returns. */
export function usePictureAgain(image: RefObject<HTMLImageElement | null>, src: string | null | undefined, isMissing: boolean): void {
  // A layout effect, so that it starts together with the placeholder. The connection may return in the next moment.
  useLayoutEffect(() => {
    if (!isMissing || !src) return
    return whenBack(() => {
      // Setting the same address again starts a new request.
      if (image.current) image.current.src = src
    })
  }, [image, src, isMissing])
}
