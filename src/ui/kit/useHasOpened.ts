import { startTransition, useEffect, useState } from 'react'
import { onceDrawn } from '#/lib/onceDrawn'

/**
 * False until the component was painted for the first time. A screen that renders only what fits on the phone until then opens sooner.
 * `Below` does this for its children.
 */
export function useHasOpened(): boolean {
  const [hasOpened, setHasOpened] = useState(false)
  useEffect(() => onceDrawn(() => startTransition(() => setHasOpened(true))), [])
  return hasOpened
}
