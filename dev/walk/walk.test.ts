import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { PATIENCE_MS } from '../patienceMs'
import { giveWholeApps } from '../wholeApp'
import { shorten } from './shorten'
import { type Step, wayOf } from './steps'
import { walk } from './walk'

giveWholeApps()

const LENGTH = 100
const titleOf = (fault = '') => fault.split('\n')[0]!

/** Prints the shortest way to the first fault. */
async function explain(way: readonly Step[], [fault]: string[]): Promise<void> {
  const isThere = async (some: readonly Step[]) => (await walk(some, 3 * SECOND)).some((one) => titleOf(one) === titleOf(fault))
  // The network's timing varies, so each way gets a second chance to fail.
  const shortest = await shorten(way, async (some) => (await isThere(some)) || isThere(some))
  console.log(['The shortest way there:', ...shortest.map((step) => JSON.stringify(step))].join('\n'))
}

async function walkFar(steps: number, firstSeed: number): Promise<void> {
  let spent = 0
  for (let k = 0; k * LENGTH < steps; k++) {
    const begun = performance.now()
    const way = wayOf(firstSeed + k, LENGTH)
    const faults = await walk(way, 5 * SECOND)
    spent += performance.now() - begun
    console.log(`Seed ${firstSeed + k}: ${faults.join('\n') || 'fine'}`)
    if (faults.length) await explain(way, faults)
  }
  console.log(`${Math.round((steps * MINUTE) / spent)} steps per minute`)
}

const { KIVORA_WALK, KIVORA_SEED } = process.env
if (KIVORA_WALK) test('a long walk', { timeout: 0 }, () => walkFar(Number(KIVORA_WALK), Number(KIVORA_SEED) || Date.now() % 1_000_000))
else
  test.each([1, 2, 3])('after a random walk with three phones, all of them show what the server holds (seed %s)', async (seed) => {
    expect(await walk(wayOf(seed, LENGTH), PATIENCE_MS)).toEqual([])
  })
