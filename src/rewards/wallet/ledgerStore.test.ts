/*
 * Adds two entries with the same time to check their exact ids, then 120 more to check that the
 * list stops at a hundred.
 */
import { expect, test } from 'vitest'
import { useLedgerStore } from './ledgerStore'

test('ledger entries have unique ids and are limited to a hundred', () => {
  const add = () => useLedgerStore.getState().add({ kind: 'game', amount: 1, currency: 'gem', at: 1_700_000_000_000 })
  add()
  add()
  expect(useLedgerStore.getState().entries.map(({ id }) => id)).toEqual(['loyw3v28-1--0-0', 'loyw3v28-0-0'])
  for (let k = 0; k < 120; k++) add()
  expect(useLedgerStore.getState().entries).toHaveLength(100)
})
