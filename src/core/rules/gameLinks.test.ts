/*
 * Checks that links to tables and invitations are parsed, built and found inside running text. The
 * host comes from the build settings, as in the tested code, so the tests hold for whichever host
 * is configured. Positions are checked by cutting the found range out of the text.
 */
import { expect, test } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { findGameLinks, inviteLink, parseGameLink, roomLink } from './gameLinks'

const HOST = buildSettings.publicWebHost

test.each([
  ['g/012345', { kind: 'room', code: '012345' }],
  ['/G/012345/?ref=AB12', { kind: 'room', code: '012345' }],
  ['game//room/012345#top', { kind: 'room', code: '012345' }],
  ['game/invite/42/ludo', { kind: 'invite', from: 42, game: 'ludo' }],
  ['g/12345', null],
  ['g/1234567', null],
  ['g/12345a', null],
  ['g/۱۲۳۴۵۶', null],
  ['Game/room/123456', null],
  ['game/invite/42/chess', { kind: 'invite', from: 42, game: 'chess' }],
  ['game/invite/42/nard', null],
  ['game/invite/x/ludo', null],
  ['post/123456', null],
  ['', null],
])('reads the path %s', (path, link) => expect(parseGameLink(path)).toEqual(link))

test('finds the links that it builds', () => {
  // The code must stay a string, because a number would lose the leading zeros.
  expect(findGameLinks(roomLink('004200'))[0]?.link).toEqual({ kind: 'room', code: '004200' })
  expect(findGameLinks(inviteLink(7, 'quiz'))[0]?.link).toEqual({ kind: 'invite', from: 7, game: 'quiz' })
})

// Punctuation after a link is left out of its range, but a query stays in. The host with a dash
// must not match, which proves that its dots are escaped in the pattern.
test.each([
  [`«${HOST}/g/123456» میای؟`, [`${HOST}/g/123456`]],
  [`بیا https://www.${HOST}/g/123456؟`, [`https://www.${HOST}/g/123456`]],
  [`HTTP://${HOST.toUpperCase()}/g/123456!!`, [`HTTP://${HOST.toUpperCase()}/g/123456`]],
  [`kivora://${HOST}/g/111111, ${HOST}/u/sara ${HOST}/g/222222?x=1.`, [`kivora://${HOST}/g/111111`, `${HOST}/g/222222?x=1`]],
  [`${HOST.replace('.', '-')}/g/123456`, []],
  [null, []],
])('in %s it finds %o', (text, links) => expect(findGameLinks(text).map(({ start, end }) => text!.slice(start, end))).toEqual(links))
