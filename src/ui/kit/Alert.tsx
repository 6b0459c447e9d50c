import { useSyncExternalStore } from 'react'
import { AlertCard } from './AlertCard'
import { currentAlert, subscribeAlert } from './alertStore'

/** Shows what `pushAlert` is given. Mounted once, over everything. */
export function Alert() {
  const spec = useSyncExternalStore(subscribeAlert, currentAlert)
  return spec && <AlertCard key={spec.id} spec={spec} />
}
