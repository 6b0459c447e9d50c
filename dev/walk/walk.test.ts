import { expect, test } from 'vitest'
import { SECOND } from '#/lib/time'
import { giveDatabases } from '../phones'
import { giveWholeApps } from '../wholeApp'
import { shorten } from './shorten'
import { createWay, type Step } from './steps'
import { KINDS, type Kind } from './town'
import { titleOf, walk } from './walk'

giveWholeApps()
giveDatabases()

const LENGTH = 50
const { KIVORA_WALK, KIVORA_SEED, KIVORA_TROUBLE } = process.env
const askedKind = KINDS.find((kind) => kind === KIVORA_TROUBLE)
const kindFor = (seed: number) => askedKind ?? KINDS[seed % KINDS.length]!

/** Prints the shortest way to the first fault. */
async function printShortestWay(way: readonly Step[], kind: Kind, [fault]: string[]): Promise<void> {
  const isThere = async (some: readonly Step[]) => (await walk(some, kind)).some((found) => titleOf(found) === titleOf(fault))
  const shortest = await shorten(way, isThere)
  console.log(['The shortest way there:', ...shortest.map((step) => JSON.stringify(step))].join('\n'))
}

async function walkSteps(steps: number, firstSeed: number): Promise<void> {
  let spent = 0
  for (let k = 0; k * LENGTH < steps; k++) {
    const way = createWay(firstSeed + k, LENGTH, askedKind ? undefined : KIVORA_TROUBLE)
    const kind = kindFor(firstSeed + k)
    // Other clocks stand still during a walk.
    const begun = process.uptime()
    const faults = await walk(way, kind)
    spent += process.uptime() - begun
    console.log(`Seed ${firstSeed + k} (${kind}): ${faults.join('\n') || 'fine'}`)
    if (faults.length) await printShortestWay(way, kind, faults)
  }
  console.log(`${Math.round((steps * 60) / spent)} steps per minute`)
}

if (KIVORA_WALK) test('a long walk', { timeout: 0 }, () => walkSteps(Number(KIVORA_WALK), Number(KIVORA_SEED) || Date.now() % 1_000_000))
else {
  test.each([1, 2, 3])('after a random walk with three phones, everything is as people wanted it (seed %s)', async (seed) => {
    expect(await walk(createWay(seed, LENGTH), kindFor(seed))).toEqual([])
  })
  test.each(['endsInBackground', 'hostFails', 'uploadsBreak', 'switchesVpn', 'hurries'])(
    'posts and messages arrive once, despite the trouble %s',
    async (trouble) => {
      const way = ['publishes', 'writes', trouble, 'publishes', 'writes', trouble, 'arrives']
      // With this number, the API's host never responds.
      expect(await walk(way.map((what) => ({ who: 0, what, n: 12, wait: SECOND / 4 })))).toEqual([])
    },
  )
}
