import { isMeteredConnection } from '#/core/device/connection'
import { isNative } from '#/core/device/nativeShell'
import { whenUserIdle } from '#/lib/whenUserIdle'
import { screens, tabCode } from '../routes'

/**
 * Loads the code of the most used screens one by one while the user is idle, so that they open at once. On metered connections, screens are
 * skipped unless their code is on the phone. Returns a function that stops this.
 */
export function prefetchScreens(): () => void {
  const preloaded = isNative || !isMeteredConnection() ? screens.filter(({ preload }) => preload) : []
  const waiting = [...Object.values(tabCode), ...preloaded.map(({ load }) => load)]
  let cancel = () => {}
  const loadNextScreen = () => {
    const load = waiting.shift()
    if (load)
      cancel = whenUserIdle(() => {
        // Code that fails to load is requested again when it is needed.
        load().then(loadNextScreen, () => {})
      })
  }
  loadNextScreen()
  return () => {
    waiting.length = 0
    cancel()
  }
}
