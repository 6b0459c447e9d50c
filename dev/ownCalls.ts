import { beforeEach } from 'vitest'
import { cleanup } from 'vitest-browser-react/pure'

/** Timeout after which a request no longer delays the next test. */
const MAX_MS = 20_000

/** Responses can be late on a busy machine, or when a test holds them, so timeouts don't abort requests here. Only signing out does. */
function withoutTimeout(signal: AbortSignal): AbortSignal {
  const left = new AbortController()
  const abortCall = () => {
    if (signal.reason?.name !== 'TimeoutError') left.abort(signal.reason)
  }
  if (signal.aborted) abortCall()
  signal.addEventListener('abort', abortCall)
  return left.signal
}

/** The app gives up waiting for a lock after 20 seconds, which may be too early on a busy machine. */
AbortSignal.timeout = () => new AbortController().signal

/** The tests of a file share one page. Each waits until the previous test's screen is gone and its requests are answered. */
const calls = new Set<Promise<unknown>>()
const { fetch, setTimeout } = window
window.fetch = (address, options) => {
  const answer = fetch(address, options?.signal ? { ...options, signal: withoutTimeout(options.signal) } : options)
  const read = answer.then((reply) => reply.clone().blob())
  const endCall = () => calls.delete(read)
  calls.add(read)
  read.then(endCall, endCall)
  return answer
}
const nextTurn = (ms = 0) => new Promise((resolve) => setTimeout.call(window, resolve, ms))
async function waitForResponses() {
  // A response may lead to another request a moment later.
  for (await nextTurn(); calls.size; await nextTurn()) await Promise.allSettled(calls)
}

beforeEach(async () => {
  await cleanup()
  await Promise.race([waitForResponses(), nextTurn(MAX_MS)])
  calls.clear()
})
