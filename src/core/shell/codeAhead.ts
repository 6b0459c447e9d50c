import { paysForBytes } from '#/core/device/connection'
import { isNative } from '#/core/device/nativeShell'
import { whenStill } from '#/lib/whenStill'
import { screens, tabCode } from './routes'

/**
 * Loads the code of the most used screens one by one while the user is idle, so that they open at once. On metered connections, screens are
 * skipped unless their code is on the phone. Returns a function that stops this.
 */
export function fetchCodeAhead(): () => void {
  const often = isNative || !paysForBytes() ? screens.filter((line) => line.often) : []
  const waiting = [...Object.values(tabCode), ...often.map(({ load }) => load)]
  let callOff = () => {}
  const next = () => {
    const load = waiting.shift()
    if (load)
      callOff = whenStill(() => {
        // Code that fails to load is requested again when it is needed.
        load().then(next, () => {})
      })
  }
  next()
  return () => {
    waiting.length = 0
    callOff()
  }
}
