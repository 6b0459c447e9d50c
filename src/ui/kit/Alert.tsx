import { useEffect, useState, useSyncExternalStore } from 'react'
import { AlertCard } from './AlertCard'
import { currentAlert, subscribeAlert } from './alertStore'

/** Screen readers take notice of a live region first, and tell only what comes into it later. */
const NOTICED_MS = 60

/** Shows what `pushAlert` is given. Mounted once, over everything. */
export function Alert() {
  const spec = useSyncExternalStore(subscribeAlert, currentAlert)
  const [noticed, setNoticed] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setNoticed, NOTICED_MS, true)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div role="status" data-heard>
      {noticed && spec && <AlertCard key={spec.id} spec={spec} />}
    </div>
  )
}
