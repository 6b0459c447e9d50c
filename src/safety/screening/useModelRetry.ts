import { useEffect, useEffectEvent } from 'react'
import { retryLater } from '#/core/net/connection/retry'
import { retryScreeningModel } from './classifier'
import { isScreeningImpossible } from './skipReason'

/** While `waits`, tries to load the classifier again, and calls `run` once it is there. */
export function useModelRetry(waits: boolean, run: () => unknown): void {
  const repeatCheck = useEffectEvent(run)
  useEffect(() => {
    if (!waits) return
    let isOver = false
    const hasLoaded = async () => isOver || (await retryScreeningModel()) || isScreeningImpossible()
    void retryLater(hasLoaded).then(() => isOver || repeatCheck())
    return () => {
      isOver = true
    }
  }, [waits])
}
