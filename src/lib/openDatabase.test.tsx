import { expect, test, vi } from 'vitest'
import { openDatabase } from './openDatabase'

test('a database that never answers holds nothing up, and is asked again', async () => {
  vi.useFakeTimers()
  const silent = vi.spyOn(IDBFactory.prototype, 'open').mockReturnValue({} as IDBOpenDBRequest)
  const notes = openDatabase('kv-notes', 'notes')
  const read = notes.read()
  await vi.runAllTimersAsync()
  expect(await read).toEqual([])
  silent.mockRestore()
  vi.useRealTimers()
  expect(await notes.write([['a', 1]])).toBe(true)
  expect(await notes.read()).toEqual([['a', 1]])
})
