import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest'
import type { useTokenStore } from '#/core/session/tokens'
import { giveLocalStorage } from '../localStorage'
import { startStandIn } from './standIn'

/** Requests whose responses the app hasn't read yet. */
const calls = new Set<Promise<unknown>>()
const { fetch, setTimeout } = globalThis
globalThis.fetch = (...call) => {
  // After a restart, an app doesn't know the server's address until it signs in.
  const answer = String(call[0]).startsWith('/') ? Promise.reject<Response>(new TypeError('Failed to fetch')) : fetch(...call)
  const read = answer.then((reply) => reply.clone().arrayBuffer())
  const endCall = () => calls.delete(read)
  calls.add(read)
  read.then(endCall, endCall)
  return answer
}
const nextTurn = () => new Promise((resolve) => setTimeout(resolve))
async function waitForResponses(): Promise<void> {
  // A response may lead to another request a moment later.
  for (await nextTurn(); calls.size; await nextTurn()) await Promise.allSettled(calls)
}

/**
 * A server and phone storage for the tests of one file in Node. Each test starts with empty storage and no planned failures, after the
 * previous test's requests were answered.
 */
export function standInForTests() {
  let running: Awaited<ReturnType<typeof startStandIn>>
  beforeAll(async () => {
    running = await startStandIn()
  })
  afterAll(() => running.stop())
  const entries = giveLocalStorage()
  /** The sessions of the running apps. After `vi.resetModules()`, another app starts, and the earlier one goes on. */
  const sessions = new Set<typeof useTokenStore>()
  /** Ends the sessions without a sign-out, so the storage stays. Otherwise, the apps would retry their failed requests and store them again. */
  function stopApps(): void {
    for (const session of sessions) session.setState(({ sessionId }) => ({ has: false, sessionId: sessionId + 1 }))
    sessions.clear()
  }
  beforeEach(async () => {
    stopApps()
    running.standIn.endTroubles()
    await waitForResponses()
    // An app that has signed in by itself may still retry its failed requests.
    running.standIn.forgetPhones()
    entries.clear()
    running.standIn.calls.length = 0
  })
  // A real server may refuse fields that no route accepts, so these fail the test.
  afterEach(() => expect(running.standIn.world.invalidRequests.splice(0)).toEqual([]))
  return {
    get standIn() {
      return running.standIn
    },
    get origin() {
      return running.origin
    },
    signIn: async (...who: Parameters<typeof running.signIn>) => {
      sessions.add((await import('#/core/session/tokens')).useTokenStore)
      return running.signIn(...who)
    },
    stopApps,
    /** Whether a response is on its way, and neither a test nor a delay holds it back. For `startClock`. */
    isAnswering: () => calls.size > running.standIn.delayed,
  }
}
