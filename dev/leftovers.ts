import { afterAll } from 'vitest'

/** Files of tests follow each other in one process: what one of them still waits for at its end never comes. */
const waiting = new Set<NodeJS.Timeout>()
let isOver = false

const known = <Start extends typeof setTimeout | typeof setInterval>(start: Start): Start =>
  new Proxy(start, {
    apply(_, self, args) {
      const timer: NodeJS.Timeout = Reflect.apply(start, self, args)
      if (isOver) clearTimeout(timer)
      else waiting.add(timer)
      return timer
    },
  })

// What Node makes only when it is first used can't be made any more by an answer that comes later.
for (const name of Object.getOwnPropertyNames(globalThis)) Reflect.get(globalThis, name)

globalThis.setTimeout = known(setTimeout)
globalThis.setInterval = known(setInterval)

afterAll(() => {
  isOver = true
  for (const timer of waiting) clearTimeout(timer)
})
