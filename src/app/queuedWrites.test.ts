import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { QUEUED_WRITES, SYNCED_VALUES } from './queuedWrites'

/** The names of all writes whose code is loaded. */
const declared = vi.hoisted(() => new Set<string>())
vi.mock('#/core/net/writing/writeQueue', async (load) => {
  const queue = await load<typeof import('#/core/net/writing/writeQueue')>()
  const queuedWrite: typeof queue.queuedWrite = (name, options) => {
    declared.add(name)
    return queue.queuedWrite(name, options)
  }
  return { ...queue, queuedWrite }
})

const ROWS = { ...QUEUED_WRITES, ...SYNCED_VALUES }

test('the rows load the code of every write that they name', async () => {
  for (const { load } of Object.values(ROWS)) await load()
  expect([...declared]).toEqual(expect.arrayContaining(Object.keys(ROWS)))
})

test('every store with settings has a row, or a guest’s values would wait until the user opens that feature', async () => {
  const files = Object.entries(import.meta.glob(['/src/**/*.ts', '!/src/**/*.{test,bench,testing}.ts']))
  for (const [file, load] of files) if (/^sync(Settings|Rows)\b/m.test(readFileSync(`.${file}`, 'utf8'))) await load()
  expect(Object.keys(ROWS)).toEqual(expect.arrayContaining([...declared]))
})
