import { useEffect } from 'react'
import { isAtPath, Redirect } from '#/ui/navigation/navigation'
import { useBoostLiveStore } from './boostLiveStore'

/** The address of the user's boost. Opens its sheet above the cards. */
export function BoostRedirect() {
  // Runs after the redirect, because navigation closes the sheet. A newer link may have led elsewhere.
  useEffect(
    () => () => {
      if (isAtPath('/')) useBoostLiveStore.getState().show()
    },
    [],
  )
  return <Redirect to="/" />
}
