import { useEffect, useState } from 'react'
import { firstPaint, isPainted } from '#/lib/firstPaint'

/** Whether the first paint is done. The app's frame renders before, its content after it. */
export function usePainted(): boolean {
  const [painted, setPainted] = useState(isPainted)
  useEffect(() => {
    let isUnmounted = false
    void firstPaint().then(() => isUnmounted || setPainted(true))
    return () => {
      isUnmounted = true
    }
  }, [])
  return painted
}
