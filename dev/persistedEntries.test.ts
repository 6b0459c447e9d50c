import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { DAMAGES } from './damages'
import { giveLocalStorage } from './localStorage'
import { KEPT_ENTRIES, WRITTEN_AT } from './persistedEntries'

const SRC = join(import.meta.dirname, '../src')
/** Modules with a persisted store. */
const KEEPERS = readdirSync(SRC, { recursive: true, encoding: 'utf8' }).filter(
  (file) =>
    /\.tsx?$/.test(file) &&
    !/\.(test|testing|bench|d)\.tsx?$/.test(file) &&
    /\bpersisted\b[^']*'#\/core\/storage\/persistedStore'/.test(readFileSync(join(SRC, file), 'utf8')),
)

/** Errors that were thrown outside of all error handlers. */
let faults: unknown[]
beforeEach(() => {
  faults = []
  vi.setSystemTime(WRITTEN_AT)
  const soon = queueMicrotask
  vi.stubGlobal('queueMicrotask', (run: () => void) =>
    soon(() => {
      try {
        run()
      } catch (error) {
        faults.push(error)
      }
    }),
  )
  return () => vi.unstubAllGlobals()
})

/** Starts every store with its sample entry. */
async function startStores(change = (entry: string) => entry) {
  vi.resetModules()
  const storage = giveLocalStorage()
  for (const [name, entry] of Object.entries(KEPT_ENTRIES)) storage.set(name, change(entry))
  for (const file of KEEPERS) await import(join(SRC, file))
  const { openStores } = await import('#/core/storage/persistedStore')
  return { storage, openStores }
}

const isMap = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)
/** Fields of an entry that equal their defaults. The test couldn't tell if they were lost. */
function unchanged(kept: object, first: object): string[] {
  return Object.entries(kept).flatMap(([name, value]) => {
    const usual = first[name as keyof typeof first]
    if (isMap(value) && isMap(usual)) return unchanged(value, usual).map((place) => `${name}.${place}`)
    return JSON.stringify(value) === JSON.stringify(usual) ? [name] : []
  })
}

test('every stored field is restored at the next start', async () => {
  const { openStores: first } = await startStores(() => '')
  const { storage, openStores } = await startStores()
  expect([...openStores.keys()].sort(), 'KEPT_ENTRIES has one of each store').toEqual(Object.keys(KEPT_ENTRIES).sort())
  for (const [name, store] of openStores) {
    const kept = JSON.parse(KEPT_ENTRIES[name]!)
    expect.soft(unchanged(kept.state, first.get(name)!.getInitialState() as object), name).toEqual([])
    store.setState({})
    expect.soft(JSON.parse(storage.get(name)!), name).toMatchObject(kept)
  }
  expect(faults).toEqual([])
})

test.each(Object.entries(DAMAGES))('an entry %s is read without an error', async (_, damage) => {
  await startStores(damage)
  expect(faults).toEqual([])
})
