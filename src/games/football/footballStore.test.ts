import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'
import { kitLabelKey, normalizeCrowd, ownsKitItem } from './kit'
import { BALL_SHEETS, FOOTBALL_CATALOGUE, FOOTBALL_DEFAULTS, FOOTBALL_KINDS, FOOTBALL_PRICES } from './kitCatalogue'

const entries = giveLocalStorage()
/** Loads the store as after an app start. */
async function loadStore() {
  vi.resetModules()
  return (await import('./footballStore')).useFootballStore
}
beforeEach(() => entries.clear())

test('choices survive a restart', async () => {
  const store = await loadStore()
  store.getState().setMinutes(5)
  store.getState().setFormation('attack')
  store.getState().markPractice()
  expect((await loadStore()).getState()).toMatchObject({
    minutes: 5,
    formation: 'attack',
    hintSeen: true,
    practiceDone: true,
    practiceOffered: true,
  })
})

test('the kit contains only existing items', async () => {
  const store = await loadStore()
  store.getState().setKit({ club: 'nowhere', ball: 'jade' })
  expect(store.getState().kit).toEqual({ ...FOOTBALL_DEFAULTS, ball: 'jade' })
  store.getState().setKit({ disc: 'wood' })
  expect(store.getState().kit).toEqual({ ...FOOTBALL_DEFAULTS, ball: 'jade', disc: 'wood' })

  entries.set('kv.football', JSON.stringify({ version: 1, state: { kit: { ball: 'gone', disc: 'gold' } } }))
  expect((await loadStore()).getState().kit).toEqual({ ...FOOTBALL_DEFAULTS, disc: 'gold' })
})

test('lists of owned items are updated by kind', async () => {
  const store = await loadStore()
  store.getState().setOwned({ ball: ['gold'] })
  store.getState().setOwned({ disc: ['neon'] })
  const { owned } = store.getState()
  expect(owned).toEqual({ club: [], stadium: [], ball: ['gold'], disc: ['neon'], crowd: [] })
  expect(ownsKitItem(owned, 'ball', 'gold', false)).toBe(true)
  expect(ownsKitItem(owned, 'disc', 'gold', false)).toBe(false)
  expect(ownsKitItem(owned, 'disc', 'classic', true)).toBe(true)
})

test('the match duration accepts strings and numbers, and defaults to two minutes', async () => {
  await loadStore()
  const { normalizeMinutes } = await import('./footballStore')
  expect(['5', 5, 3, null].map(normalizeMinutes)).toEqual([5, 5, 2, 2])
})

test('the first item of each kind is free, and every other one has a price in one currency', () => {
  expect(FOOTBALL_KINDS.map((kind) => FOOTBALL_CATALOGUE[kind].length)).toEqual([21, 30, 103, 5, 4])
  expect(BALL_SHEETS.flat()).toEqual(FOOTBALL_CATALOGUE.ball)
  expect(FOOTBALL_DEFAULTS).toEqual({ club: 'kivora', stadium: 'home', ball: 'classic', disc: 'classic', crowd: 'home' })
  for (const kind of FOOTBALL_KINDS)
    for (const [id, { coins, gems, free }] of Object.entries(FOOTBALL_PRICES[kind])) {
      expect(free).toBe(id === FOOTBALL_DEFAULTS[kind])
      expect([coins, gems].filter((price) => price > 0)).toHaveLength(free ? 0 : 1)
    }
  expect(normalizeCrowd('drums')).toBe('home')
  expect(kitLabelKey('ball', 'jade')).toBe('football.kit.ball.jade')
})
