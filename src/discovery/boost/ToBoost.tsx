import { useEffect } from 'react'
import { Navigate } from 'react-router'
import { useBoostLiveStore } from './boostLiveStore'

/** The address of the own boost: its sheet, over the cards. */
export function ToBoost() {
  // When it has led on: going to an address closes the sheet.
  useEffect(() => useBoostLiveStore.getState().show, [])
  return <Navigate replace to="/" />
}
