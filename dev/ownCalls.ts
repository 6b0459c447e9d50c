import { beforeEach } from 'vitest'
import { cleanup } from 'vitest-browser-react/pure'

/** Of an answer that never comes, nobody waits for the end. */
const LONGEST_MS = 20_000

/** On a busy machine, or where its test holds it, an answer comes late: no call is given up for that, but for whoever has left. */
function patient(signal: AbortSignal): AbortSignal {
  const left = new AbortController()
  const leave = () => {
    if (signal.reason?.name !== 'TimeoutError') left.abort(signal.reason)
  }
  if (signal.aborted) leave()
  signal.addEventListener('abort', leave)
  return left.signal
}

/** Tests of a file share one page: none begins before the last one's screen is gone, and what it has asked for has been answered. */
const calls = new Set<Promise<unknown>>()
const { fetch, setTimeout } = window
window.fetch = (address, options) => {
  const answer = fetch(address, options?.signal ? { ...options, signal: patient(options.signal) } : options)
  const read = answer.then((reply) => reply.clone().blob())
  const end = () => calls.delete(read)
  calls.add(read)
  read.then(end, end)
  return answer
}
const turn = (ms = 0) => new Promise((resolve) => setTimeout.call(window, resolve, ms))
async function answered() {
  // What one answer leads to is asked for a moment later.
  for (await turn(); calls.size; await turn()) await Promise.allSettled(calls)
}

beforeEach(async () => {
  await cleanup()
  await Promise.race([answered(), turn(LONGEST_MS)])
  calls.clear()
})
