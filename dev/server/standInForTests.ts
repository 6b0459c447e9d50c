import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest'
import { giveLocalStorage } from '../localStorage'
import { startStandIn } from './standIn'

/** What the app has asked for, and hasn't read yet. */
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
  // What one answer leads to is asked for a moment later.
  for (await turn(); calls.size; await turn()) await Promise.allSettled(calls)
}

/**
 * A server and a phone's storage for the tests of one file in Node. Each test finds the storage empty and the server untroubled, and begins
 * when what the one before it has asked for has been answered.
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
    // An app that started in an earlier test may try again later what didn't work then.
    running.standIn.forgetPhones()
    entries.clear()
    running.standIn.calls.length = 0
  })
  // A real server may refuse what no route takes.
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
