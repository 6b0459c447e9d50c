import { useEffect, useState } from 'react'
import { firstPaint, isPainted } from '#/lib/firstPaint'

/** Whether the frame of the app can be seen. What is within comes after it. */
export function usePainted(): boolean {
  const [painted, setPainted] = useState(isPainted)
  useEffect(() => {
    let gone = false
    void firstPaint().then(() => gone || setPainted(true))
    return () => {
      gone = true
    }
  }, [])
  return painted
}
