import { afterAll, expect, test } from 'vitest'
import { apiRequest } from '#/core/net/request/apiClient'
import { publishPost } from '../../../dev/server/routes/posts'
import { openSanctions } from '../../../dev/server/routes/standing'
import { startStandIn } from '../../../dev/server/standIn'
import { normalizeShortcutCard, parseShortcut } from './shortcut'

/**
 * Awaited at the top level, so the server is running before any test begins.
 */
const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)

// The limits show in pairs: a code of 6 characters passes and 5 doesn't, 48 pass and 49 don't. It
// must begin with a capital letter. Spaces around the parts and the `@` are dropped, while a
// target of one letter, a hyphen in it or a third word makes the whole text no command.
test.for([
  ['QuietDay', ['QuietDay', null]],
  ['  QuietDay   @reza.m_1 ', ['QuietDay', 'reza.m_1']],
  ['QuietDay reza', ['QuietDay', 'reza']],
  ['Abcdef', ['Abcdef', null]],
  ['Abcde', null],
  [`A${'b'.repeat(47)}`, [`A${'b'.repeat(47)}`, null]],
  [`A${'b'.repeat(48)}`, null],
  ['quietday', null],
  ['1QuietDay', null],
  ['QuietDay r', null],
  ['QuietDay re-za', null],
  ['QuietDay reza now', null],
  ['', null],
] as const)('“%s” is parsed as the command %j', ([text, expected]) => {
  const shortcut = parseShortcut(text)
  expect(shortcut && [shortcut.code, shortcut.target]).toEqual(expected)
})

// Without `confirm`, the server only describes the action, so the list of sanctions is still empty
// after the first card. The same request with `confirm` carries it out.
test('the card describes what the server would do, and only staff get one', async () => {
  const user = standIn.world.addUser()
  const reza = standIn.world.addUser({ name: 'Reza', username: 'reza' })
  const post = publishPost(standIn.world, reza, { media: [], caption: 'sea' })
  await signIn(user)
  const postShortcut = (json: object) => apiRequest('/me/shortcut', { method: 'POST', json, fireAndForget: true })
  // Sent before the user becomes staff: a normal user gets a 404 instead of a card.
  await expect(postShortcut({ code: 'QuietDay', target: 'reza' })).rejects.toThrow('404')

  // Changes the signed-in user directly in the server's world, so the same session counts as staff
  // from the next request on.
  user.me.flags = { is_admin: true }
  expect(normalizeShortcutCard(await postShortcut({ code: 'MyCodes', target: null })).items.length).toBeGreaterThan(3)
  const card = normalizeShortcutCard(await postShortcut({ code: 'QuietDay', target: 'reza' }))
  expect(card).toMatchObject({ mode: 'act', action: 'mute', hours: 24, target: { username: 'reza', banned: false }, picks: [] })
  expect(openSanctions(standIn.world, reza)).toEqual([])
  expect(await postShortcut({ code: 'QuietDay', target: 'reza', confirm: true })).toMatchObject({ done: true })
  expect(openSanctions(standIn.world, reza)).toMatchObject([{ scope: 'message' }])
  const choice = normalizeShortcutCard(await postShortcut({ code: 'DropPost', target: 'reza' }))
  expect([choice.mode, choice.picks.map(({ id }) => id), choice.items]).toEqual(['pick', [post.id], []])
})
