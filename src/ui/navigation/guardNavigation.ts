import { currentOverlays } from './backStack'

const pathNow = () => globalThis.location?.pathname

let isInterrupted = () => false
/**
 * Registers the function that tells whether a sheet has opened by itself. The code for interruptions calls this, because it loads after the
 * first paint.
 */
export const provideInterruptionCheck = (given: typeof isInterrupted): void => {
  isInterrupted = given
}

/** Whether a sheet or notice is open that the user hasn't asked for. */
export const hasOpenedByItself = (): boolean => isInterrupted()

let taps = 0
let isSameTap = false
// A user who types has moved on too.
globalThis.addEventListener?.('input', () => void taps++, { capture: true })

/**
 * For a tap that opens a screen only after a response: call `const isStillHere = guardNavigation()`, and after the response
 * `if (isStillHere()) navigate(…)`. It returns false if the user has moved on: opened another screen or a sheet over this one, left the sheet
 * with the tapped button, made a newer tap of this kind, or started to type. Sheets that have opened by themselves don't count. Several calls
 * during one tap don't end each other. `path`: where the user waits, if it isn't the current page.
 */
export function guardNavigation(path = pathNow()): () => boolean {
  if (!isSameTap) taps++
  isSameTap = true
  queueMicrotask(() => {
    isSameTap = false
  })
  const tap = taps
  const tops = [currentOverlays().at(-1)]
  let isSettled = false
  // By then, the tap has closed the menu that contained its button, and opened its own sheet.
  setTimeout(() => {
    tops.push(currentOverlays().at(-1))
    isSettled = true
  })
  return () => {
    if (tap !== taps || (pathNow() ?? path) !== path) return false
    const open = currentOverlays()
    const cameByItself = isInterrupted() && tops.some((top) => !top || open.includes(top))
    return !isSettled || cameByItself || tops.includes(open.at(-1))
  }
}
