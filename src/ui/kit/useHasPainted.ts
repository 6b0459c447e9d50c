import { startTransition, useEffect, useState } from 'react'
import { afterPaint } from '#/lib/afterPaint'

/**
 * False until the component was painted for the first time. A screen opens sooner if it renders only what fits on the phone until then.
 */
export function useHasPainted(): boolean {
  const [hasOpened, setHasOpened] = useState(false)
  useEffect(() => afterPaint(() => startTransition(() => setHasOpened(true))), [])
  return hasOpened
}
