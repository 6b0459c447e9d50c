import { expect, test } from 'vitest'
import { giveLocalStorage } from '../../dev/localStorage'

const entries = giveLocalStorage()

test('the position isn’t restored after a restart, but the app remembers that it has asked for it', async () => {
  entries.set('kv.myLocation', JSON.stringify({ state: { at: [51.4, 35.7], asked: true }, version: 0 }))
  const { useMyLocation } = await import('./myLocation')
  expect(useMyLocation.getState()).toMatchObject({ at: null, asked: true, state: 'idle' })
  expect(entries.get('kv.myLocation')).not.toContain('51.4')
})
