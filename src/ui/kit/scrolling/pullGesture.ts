/*
 * Turns a downward drag at the top of a scrolling container into a refresh. A touch starts as
 * undecided and becomes a pull once it has clearly moved down; from then on each move repaints the
 * indicator, and lifting the finger either starts the refresh or hides it. `head`, `armed` and
 * `busy` are shared by these steps, and `busy` keeps new touches out until the refresh has ended.
 * Two abort controllers divide the listeners: `ended` for the whole lifetime, `moves` for one
 * touch.
 */
import { haptic } from '#/core/device/haptics'

/** In px. */
const ARM_AT = 68
const LIMIT = 130
const REST = -52
const SLOP = 8
/** In ms. */
const BUSY_AT_LEAST = 620
const BUSY_AT_MOST = 12_000
const DONE = 260

export interface PullOptions {
  onRefresh: () => unknown
  enabled?: boolean
  offset?: number
}

/**
 * An abort during the wait clears the timer and leaves the promise pending, so code that awaits it
 * alone doesn't go on.
 */
const waitFor = (ms: number, signal: AbortSignal) =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, ms)
    signal.addEventListener('abort', () => clearTimeout(timer))
  })

/** Whether the touched element scrolls by itself, or covers the page like a sheet. */
function isItsOwn(target: EventTarget | null, container: Element): boolean {
  for (let element = target as Element | null; element && element !== container; element = element.parentElement) {
    const { position, overflowY } = getComputedStyle(element)
    if (position === 'fixed' || (/auto|scroll/.test(overflowY) && element.scrollHeight - element.clientHeight > 1)) return true
  }
  return false
}

/** The height of a sticky header at the top of the container. The indicator hangs below it. */
function measureHeader(indicator: HTMLElement, container: Element): number {
  const top = container.getBoundingClientRect().top
  for (const sibling of indicator.parentElement!.children) {
    if (sibling === indicator || getComputedStyle(sibling).position !== 'sticky') continue
    const { height, bottom } = sibling.getBoundingClientRect()
    // A header whose bottom is at 156 in a container that starts at 100 gives 56. One without
    // height is passed over.
    if (height > 0) return Math.max(0, bottom - top)
  }
  return 0
}

/** Moves the indicator only through CSS variables. `getOptions` is called at each event. Returns a function that stops this. */
export function followPull(indicator: HTMLElement, container: HTMLElement, getOptions: () => PullOptions): () => void {
  const ended = new AbortController()
  const { signal } = ended
  let gesture: 'none' | 'undecided' | 'pull' = 'none'
  let moves = new AbortController()
  let start = { x: 0, y: 0 }
  let head = 0
  let armed = false
  let busy = false

  function paintIndicator(progress: number, eased: boolean): void {
    // Relative to `head`, the indicator goes from -52 at progress 0 to 14 at progress 1, and then
    // only 14 px more per unit.
    const down = head + REST + Math.min(progress, 1) * 66 + Math.max(0, progress - 1) * 14
    indicator.classList.toggle('is-eased', eased)
    indicator.style.setProperty('--kv-pull-p', progress.toFixed(3))
    indicator.style.setProperty('--kv-pull-y', `${down.toFixed(1)}px`)
    indicator.style.setProperty('--kv-pull-o', String(Math.min(1, progress * 1.6)))
    indicator.style.setProperty('--kv-pull-head', `${head}px`)
  }

  function setArmed(next: boolean): void {
    // Only the change to armed is felt, not each move beyond it. Pulling back disarms.
    if (next && !armed) haptic('select')
    armed = next
    indicator.classList.toggle('is-armed', next)
  }

  function endGesture(): void {
    gesture = 'none'
    moves.abort()
  }

  function hideIndicator(eased: boolean): void {
    endGesture()
    armed = false
    indicator.classList.remove('is-armed', 'is-busy', 'is-done')
    paintIndicator(0, eased)
  }

  function touchStart(event: TouchEvent): void {
    const { enabled = true, offset } = getOptions()
    // A second finger doesn't end a running gesture here; the next `touchMove` does.
    if (busy || !enabled || event.touches.length > 1 || container.scrollTop > 0 || isItsOwn(event.target, container)) return
    const { clientX: x, clientY: y } = event.touches[0]!
    start = { x, y }
    const above = container.getBoundingClientRect().top - indicator.getBoundingClientRect().top
    head = above + (offset ?? measureHeader(indicator, container))
    gesture = 'undecided'
    // With the old listener still there, adding the same function again would be ignored, and the
    // new signal couldn't remove it.
    moves.abort()
    moves = new AbortController()
    // Only during a touch, because a listener that may prevent scrolling slows it down.
    container.addEventListener('touchmove', touchMove, { passive: false, signal: moves.signal })
  }

  function touchMove(event: TouchEvent): void {
    const across = Math.abs(event.touches[0]!.clientX - start.x)
    const down = event.touches[0]!.clientY - start.y
    // Before the decision, 12 px across and 5 down ends the gesture, while 12 across and 20 down
    // goes on. A pull ends only when the container has scrolled.
    const another = gesture === 'pull' ? container.scrollTop > 0 : down < -2 || (across > SLOP && across > Math.abs(down))
    if (another || event.touches.length > 1) {
      if (gesture === 'pull') hideIndicator(true)
      else endGesture()
      return
    }
    if (gesture === 'undecided' && down <= SLOP) return
    gesture = 'pull'
    if (down > 0 && event.cancelable) event.preventDefault()
    // The indicator lags more and more and never reaches `LIMIT`: about 96 px of finger travel
    // give the 68 that arm it.
    const progress = (LIMIT * (1 - Math.exp(-Math.max(0, down) / LIMIT))) / ARM_AT
    setArmed(progress >= 1)
    paintIndicator(progress, false)
  }

  async function runRefresh(): Promise<void> {
    busy = true
    endGesture()
    indicator.classList.add('is-busy')
    paintIndicator(1, true)
    haptic('light')
    // Starts before the refresh, so both run side by side: one of 200 ms looks busy for 620, one
    // of 900 for 900.
    const least = waitFor(BUSY_AT_LEAST, signal)
    // The promise also catches what `onRefresh` throws at once. A failure ends the busy state just
    // as success does.
    const refreshed = new Promise((resolve) => resolve(getOptions().onRefresh())).catch(() => {})
    await Promise.race([refreshed, waitFor(BUSY_AT_MOST, signal)])
    await least
    indicator.classList.add('is-done')
    await waitFor(DONE, signal)
    busy = false
    hideIndicator(true)
  }

  function touchEnd(): void {
    if (gesture !== 'pull') endGesture()
    else if (armed) runRefresh()
    else hideIndicator(true)
  }

  container.addEventListener('touchstart', touchStart, { passive: true, signal })
  container.addEventListener('touchend', touchEnd, { signal })
  container.addEventListener('touchcancel', touchEnd, { signal })
  paintIndicator(0, false)
  return () => {
    // This doesn't reach the `touchmove` listener, which hangs on `moves`; `hideIndicator` removes
    // it.
    ended.abort()
    hideIndicator(false)
  }
}
