import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest'
import { giveLocalStorage } from '../localStorage'
import { startStandIn } from './standIn'

/** A server and a phone's storage for the tests of one file in Node. Each test finds the storage empty and the server untroubled. */
export function standInForTests() {
  let running: Awaited<ReturnType<typeof startStandIn>>
  beforeAll(async () => {
    running = await startStandIn()
  })
  afterAll(() => running.stop())
  const entries = giveLocalStorage()
  beforeEach(() => {
    entries.clear()
    running.standIn.calm()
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
