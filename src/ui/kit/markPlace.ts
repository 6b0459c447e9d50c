import { overlaysHere } from '#/core/device/backStack'

const pathNow = () => globalThis.location?.pathname

let hasSpeaker = () => false
/** For who gives the floor, whose code comes after the first paint: tells whether a sheet has come up by itself. */
export const provideSpeaker = (given: typeof hasSpeaker): void => {
  hasSpeaker = given
}

let taps = 0
// Whoever writes has gone on, too.
globalThis.addEventListener?.('input', () => void taps++, { capture: true })

/**
 * For a tap that leads on only after an answer: `const isHere = markPlace()`, and once that has come, `if (isHere()) navigate(…)`. False when
 * the person has gone on: to another screen, to a sheet over this one, out of the sheet in which they tapped, after a newer answer, or to
 * write. What has come up by itself meanwhile doesn't count. `path`: where they wait, unless that is where they are.
 */
export function markPlace(path = pathNow()): () => boolean {
  const tap = ++taps
  const tops = [overlaysHere().at(-1)]
  let isSettled = false
  // By then the tap itself has closed the menu in which it was made, and opened what it opens.
  setTimeout(() => {
    tops.push(overlaysHere().at(-1))
    isSettled = true
  })
  return () => {
    if (tap !== taps || (pathNow() ?? path) !== path) return false
    const open = overlaysHere()
    const cameByItself = hasSpeaker() && tops.some((top) => !top || open.includes(top))
    return !isSettled || cameByItself || tops.includes(open.at(-1))
  }
}
