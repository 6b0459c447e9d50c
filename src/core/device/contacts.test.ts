/*
 * Checks that both address books, the phone's plugin and the browser's contact picker, lead to the
 * same set of outcomes. Each test simulates one surrounding, imports the module after that, and
 * compares the whole result.
 */
import { expect, test } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

// An empty name becomes null and the contact still counts, but without a number it is of no use.
// An error of the plugin becomes a status, not an exception.
test.each([
  [{ answer: { name: '', phone: '0912' } }, { status: 'picked', name: null, phone: '0912' }],
  [{ answer: { cancelled: true } }, { status: 'cancelled' }],
  [{ answer: { name: 'Sara' } }, { status: 'noNumber' }],
  [{ error: 'no address book' }, { status: 'failed' }],
])('the phone’s result %j becomes %j', async (pick, outcome) => {
  startOnPhone({ ContactPick: { pick } })
  const { pickContact } = await import('./contacts')
  expect(await pickContact()).toEqual(outcome)
})

// The browser gives lists: empty entries are skipped, and an empty choice means that the user
// cancelled.
test.each([
  [[{ name: ['', 'Sara'], tel: ['', '0912'] }], { status: 'picked', name: 'Sara', phone: '0912' }],
  [[], { status: 'cancelled' }],
  [[{ name: ['Sara'], tel: [] }], { status: 'noNumber' }],
])('the browser’s result %j becomes %j', async (chosen, outcome) => {
  startInBrowser({ contacts: { select: async () => chosen } })
  const { pickContact } = await import('./contacts')
  expect(await pickContact()).toEqual(outcome)
})

test('without an address book, picking is unsupported', async () => {
  startInBrowser()
  const { canPickContact, pickContact } = await import('./contacts')
  expect(canPickContact()).toBe(false)
  expect(await pickContact()).toEqual({ status: 'unsupported' })
})
