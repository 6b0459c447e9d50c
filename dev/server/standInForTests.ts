import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest'
import { giveLocalStorage } from '../localStorage'
import { startStandIn } from './standIn'

/** Requests whose responses the app hasn't read yet. */
const calls = new Set<Promise<unknown>>()
const { fetch, setTimeout } = globalThis
globalThis.fetch = (...call) => {
  const answer = fetch(...call)
  const read = answer.then((reply) => reply.clone().arrayBuffer())
  const end = () => calls.delete(read)
  calls.add(read)
  read.then(end, end)
  return answer
}
const turn = () => new Promise((resolve) => setTimeout(resolve))
async function answered(): Promise<void> {
  // A response may lead to another request a moment later.
  for (await turn(); calls.size; await turn()) await Promise.allSettled(calls)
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
  beforeEach(async () => {
    running.standIn.calm()
    await answered()
    // The app of an earlier test may still retry its failed requests.
    running.standIn.forgetPhones()
    entries.clear()
    running.standIn.calls.length = 0
  })
  // A real server may refuse fields that no route accepts, so these fail the test.
  afterEach(() => expect(running.standIn.world.strange.splice(0)).toEqual([]))
  return {
    get standIn() {
      return running.standIn
    },
    get origin() {
      return running.origin
    },
    signIn: (...who: Parameters<typeof running.signIn>) => running.signIn(...who),
  }
}
