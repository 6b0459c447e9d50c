import { startTransition, useEffect, useState } from 'react'
import { onceDrawn } from '#/lib/onceDrawn'

/**
 * False until the component was painted for the first time. A screen opens sooner if it renders only what fits on the phone until then.
 */
export function useHasOpened(): boolean {
  const [hasOpened, setHasOpened] = useState(false)
  useEffect(() => onceDrawn(() => startTransition(() => setHasOpened(true))), [])
  return hasOpened
}
