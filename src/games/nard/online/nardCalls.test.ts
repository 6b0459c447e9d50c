/*
 * Makes the server answer the settings call with an error: after 404 the chosen length is still
 * returned, after 403 null.
 */
import { expect, test } from 'vitest'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { saveNardLength } from './nardCalls'

const server = standInForTests()

test.each([
  [404, '5'],
  [403, null],
])('the match length counts as saved if the server has no call for it (%i)', async (status, saved) => {
  await server.signIn()
  server.standIn.trouble({ on: 'PUT /games/nard/settings', status })
  expect(await saveNardLength('5')).toBe(saved)
})
