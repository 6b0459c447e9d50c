/*
 * Runs persisted stores against a fake local storage, a map that refuses certain texts. The first
 * cases put a raw entry in the map and look at the state a store starts with. The later ones check
 * that errors and refused writes leave the store usable, and what survives a change of owner. The
 * map is emptied before each test, but the module's owner, marks and open stores aren't.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { create } from 'zustand'
import { array, fields, nullable, string } from '#/lib/schema'
import { persisted } from './persistedStore'

const entries = new Map<string, string>()
beforeEach(() => {
  entries.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => {
      // Acts as a full storage for chosen texts only. `writeText` catches the error, and its
      // second attempt fails too, so the store doesn't notice.
      if (value.includes('too much')) throw new DOMException('full', 'QuotaExceededError')
      entries.set(key, value)
    },
    removeItem: (key: string) => entries.delete(key),
  })
})

interface Box {
  coins: number
  names: string[]
  last: string | null
  add: (coins: number) => void
}
const read = fields({ names: array(string), last: nullable(string) })
const openBox = () =>
  create<Box>()(
    persisted((set) => ({ coins: 1, names: [], last: null, add: (coins) => set({ coins }) }), {
      name: 'kv.box',
      scope: 'user',
      version: 2,
      read,
      // Runs only for entries older than version 2: `money` 9 of version 1 becomes 9 coins.
      migrate: (stored) => ({ coins: Number(stored.money) }),
    }),
  ).getState()

test.each([
  ['no entry', undefined, 1, []],
  ['not JSON', '{', 1, []],
  ['no state', '{"version":2}', 1, []],
  ['a field of the wrong type gets its default', '{"state":{"coins":5,"names":7},"version":2}', 5, []],
  ['a number that was stored as null gets its default', '{"state":{"coins":null,"names":["a"]},"version":2}', 1, ['a']],
  ['list items of the wrong type are dropped', '{"state":{"names":["a",null,7],"last":[]},"version":2}', 1, ['a']],
  ['an older version is migrated', '{"state":{"money":9},"version":1}', 9, []],
  ['a newer version stays, as far as it is readable', '{"state":{"coins":3,"names":7,"more":1},"version":3}', 3, []],
  ['as written', '{"state":{"coins":3,"names":["a"]},"version":2}', 3, ['a']],
])('%s', (_, entry, coins, names) => {
  if (entry) entries.set('kv.box', entry)
  // Extra fields are tolerated: `more` from version 3 gets into the state, as it has no default to
  // be compared with.
  expect(openBox()).toMatchObject({ coins, names })
})

const throwFault = (): never => {
  throw new ReferenceError('declared further down')
}
// The last column shows how far reading got: 1 is the default, and 5 the stored value, because the
// callback runs after the merge.
test.each([
  ['a reader', { read: throwFault }, 1],
  ['a shape', { read: fields({ coins: throwFault }) }, 1],
  ['a migration', { version: 3, migrate: throwFault }, 1],
  ['the callback after reading', { onRehydrate: throwFault }, 5],
])('an error in %s is reported, and the store starts all the same', (_, options, coins) => {
  const apart: (() => void)[] = []
  // Holds back what is queued, so that the reported error can be caught below instead of failing
  // the run.
  vi.stubGlobal('queueMicrotask', (run: () => void) => apart.push(run))
  entries.set('kv.purse', '{"state":{"coins":5},"version":2}')
  const store = create<{ coins: number }>()(persisted(() => ({ coins: 1 }), { name: 'kv.purse', scope: 'user', version: 2, ...options }))
  vi.unstubAllGlobals()
  expect(store.getState().coins).toBe(coins)
  expect(() => apart.forEach((run) => void run())).toThrow('further down')
})

test('a refused write keeps the value in memory, and the next write succeeds', () => {
  const store = create<Box>()(
    persisted((set) => ({ coins: 1, names: [], last: null, add: (coins) => set({ coins }) }), { name: 'kv.box', scope: 'user', read }),
  )
  store.setState({ last: 'too much' })
  expect(store.getState().last).toBe('too much')
  // Each write holds the whole state, so the coins couldn't be saved while `last` has the refused
  // text.
  store.setState({ last: null })
  store.getState().add(4)
  expect(entries.get('kv.box')).toContain('"coins":4')
})

test('a user’s data in memory and storage is removed for the next user, and the phone’s entries stay', async () => {
  const { changeOwner, dropCaches, perUserMemory, phoneKey } = await import('./persistedStore')
  // `storedNames` lists the storage's own properties, and the map provides none, so the names are
  // added here.
  vi.stubGlobal('localStorage', Object.assign(localStorage, { 'kv.text': '', 'kv.phone': '', 'kv.odd': '' }))
  for (const name of ['kv.text', 'kv.odd', phoneKey('kv.phone')]) entries.set(name, 'x')
  const memory = perUserMemory(() => ({ asked: 0 }))
  const list = create(
    persisted(() => ({ names: [] as string[] }), { name: 'kv.list', scope: 'user', isCache: true, read: fields({ names: array(string) }) }),
  )
  // There was no owner before, so account 1 takes over what is there, and nothing is reset.
  changeOwner('1')
  memory().asked = 5
  list.setState({ names: ['a'] })
  dropCaches()
  expect([list.getState().names, memory().asked]).toEqual([[], 5])
  changeOwner('2')
  expect([memory().asked, entries.has('kv.text'), entries.has('kv.odd'), entries.has('kv.phone')]).toEqual([0, false, false, true])
})
