import { useEffect, useState, useSyncExternalStore } from 'react'
import { AlertCard } from './AlertCard'
import { currentAlert, subscribeAlert } from './alertStore'

/** Screen readers must register a live region first. They announce only content that is added later. */
const NOTICED_MS = 60

/** Shows the notices passed to `pushAlert`. Mounted once, above everything else. */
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
