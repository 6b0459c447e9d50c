import { setMaxListeners } from 'node:events'
import { afterAll } from 'vitest'

// Browsers don't limit the number of listeners.
setMaxListeners(0)

/** Test files run one after another in the same process. Cancels the timers that a file leaves behind. */
const waiting = new Set<NodeJS.Timeout>()
let isOver = false

/** Test files may share globals, as with a single worker. An earlier file has then wrapped the function, and would cancel new timers. */
const unwrapped = <Start extends object>(start: Start & { bare?: Start }): Start => {
  start.bare ??= start
  return start.bare
}

const known = <Start extends typeof setTimeout | typeof setInterval>(start: Start): Start =>
  new Proxy(unwrapped(start), {
    apply(bare, self, args) {
      const timer: NodeJS.Timeout = Reflect.apply(bare, self, args)
      if (isOver) clearTimeout(timer)
      else waiting.add(timer)
      return timer
    },
  })

// Node creates some globals on first use, which fails once a late response runs after the test environment is gone. Reading them all now
// creates them.
for (const name of Object.getOwnPropertyNames(globalThis)) Reflect.get(globalThis, name)

globalThis.setTimeout = known(setTimeout)
globalThis.setInterval = known(setInterval)

afterAll(() => {
  isOver = true
  for (const timer of waiting) clearTimeout(timer)
})
