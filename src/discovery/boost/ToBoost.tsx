import { useEffect } from 'react'
import { isAtPath, LeadOn } from '#/ui/kit/navigation'
import { useBoostLiveStore } from './boostLiveStore'

/** The address of the own boost: its sheet, over the cards. */
export function ToBoost() {
  // When it has led on: going to an address closes the sheet. A newer link may have led elsewhere.
  useEffect(
    () => () => {
      if (isAtPath('/')) useBoostLiveStore.getState().show()
    },
    [],
  )
  return <LeadOn to="/" />
}
