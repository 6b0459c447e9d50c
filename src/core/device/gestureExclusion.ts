import { isNative, nativePlugin } from './nativeShell'

interface GestureExclusionPlugin {
  set: (options: { on: boolean }) => Promise<unknown>
}

let holds = 0
let suspensions = 0
let sent: boolean | null = null
let calls: Promise<unknown> = Promise.resolve()

/** Calls to the shell run one after another, so that it ends in the latest state. */
function sendGestureExclusion(): void {
  const on = holds > 0 && suspensions === 0
  if (on === sent) return
  sent = on
  calls = calls.then(() => nativePlugin<GestureExclusionPlugin>('GestureExclusion')?.set({ on })).catch(() => {})
}

function countHold(change: (by: 1 | -1) => void): () => void {
  if (!isNative) return () => {}
  let isActive = true
  change(1)
  sendGestureExclusion()
  return () => {
    if (!isActive) return
    isActive = false
    change(-1)
    sendGestureExclusion()
  }
}

/** Gives swipes from the screen's edge to the app instead of the system's back gesture. Returns a function that ends this. */
export function holdGestureExclusion(active: boolean): () => void {
  if (!active) return () => {}
  return countHold((by) => {
    holds += by
  })
}

/** Restores the back gesture while something covers the component that disabled it. */
export function suspendGestureExclusion(): () => void {
  return countHold((by) => {
    suspensions += by
  })
}
