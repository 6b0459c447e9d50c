import { useState } from 'react'
import { isSameFile } from '#/lib/fileAddress'

/**
 * The address of a picture or video, until another file or a failure asks for a new one. Otherwise, each response that signs the address
 * anew would load the file again: the picture would disappear for a moment, and the video start over.
 */
export function useSteadyAddress<T extends string | null | undefined>(newest: T, hasFailed: boolean): T {
  const [kept, setKept] = useState(newest)
  const address = hasFailed || !isSameFile(kept, newest) ? newest : kept
  if (address !== kept) setKept(address)
  return address
}
