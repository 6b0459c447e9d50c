import { type RefObject, useLayoutEffect } from 'react'
import { whenBack } from '#/core/net/whenBack'

/** A picture that didn't come is asked for again when the network or the person returns. */
export function usePictureAgain(image: RefObject<HTMLImageElement | null>, src: string | null | undefined, isMissing: boolean): void {
  // With what shows that it is missing: the network may return in the next moment.
  useLayoutEffect(() => {
    if (!isMissing || !src) return
    return whenBack(() => {
      // The same address once more is a new question.
      if (image.current) image.current.src = src
    })
  }, [image, src, isMissing])
}
