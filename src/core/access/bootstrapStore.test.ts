import { expect, test } from 'vitest'
import { getLever, useBootstrapStore } from './bootstrapStore'

test.each([
  [undefined, 10],
  [null, 10],
  [' ', 10],
  [2.5, 10],
  ['many', 10],
  [-1, 10],
  [true, 10],
  ['7', 7],
  [0, 0],
])('a remote flag of %s counts as %s', (value, whole) => {
  useBootstrapStore.getState().set({ levers: { 'deck.cards': value } })
  expect(getLever('deck.cards', 10)).toBe(whole)
})
