import { paysForBytes } from '#/core/device/connection'
import { isNative } from '#/core/device/nativeShell'
import { whenStill } from '#/lib/whenStill'
import { screens, tabCode } from './routes'

/**
 * Brings the code of what people open most, one after the other and while nobody touches the screen: whoever opens it then waits for nothing.
 * The tabs come in any case; the screens where their code lies on the phone, or bytes cost nothing. Gives what ends it.
 */
export function fetchCodeAhead(): () => void {
  const often = isNative || !paysForBytes() ? screens.filter((line) => line.often) : []
  const waiting = [...Object.values(tabCode), ...often.map(({ load }) => load)]
  let callOff = () => {}
  const next = () => {
    const load = waiting.shift()
    if (load)
      callOff = whenStill(() => {
        // What doesn't arrive is asked for when it is opened.
        load().then(next, () => {})
      })
  }
  next()
  return () => {
    waiting.length = 0
    callOff()
  }
}
