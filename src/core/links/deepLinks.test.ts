/*
 * Runs table-driven checks of the link parsers: routes and invite codes from raw links, then the
 * guards on paths that other sources supply. `routeForLink` and `inviteCodeFromLink` read the same
 * links for different results, so a link can have a route and an invite code. The later tests
 * start from app paths instead and check which ones need a question and which lose their `room`.
 */
import { expect, test } from 'vitest'
import { inviteCodeFromLink, inviteCodeFromReferrer, routeForLink, safeRoute } from './deepLinks'
import { isReadOnlyLink, withoutSeat } from './isReadOnlyLink'

// Only parameters that the matched pattern allows get through. `ludo/duel` keeps its own `seats=2`
// and drops the link's `seats=4`; `period=all%2Fx` decodes to `all/x`, which fails the `word`
// format.
test.each([
  ['kivora://chat/5', '/messages/5'],
  ['https://kivora.app/fa/chat/5', '/messages/5'],
  ['https://www.kivora.app/p/9', '/post/9'],
  // Copied with the end of its sentence.
  ['https://kivora.app/p/9؟', '/post/9'],
  ['https://kivora.app/fa', null],
  ['kivora://', '/'],
  ['kivora://post/new', '/post/new'],
  ['kivora://post/9/comments?x=1', '/post/9?c=1'],
  ['kivora://post/9/comments/4/2', '/post/9?c=1&comment=4&by=2'],
  ['https://kivora.app/g/AB12?ref=XY99&room=1', '/game?room=AB12'],
  ['https://kivora.app/ludo/duel?room=7&seats=4', '/ludo/lobby?seats=2'],
  ['kivora://ranking?game=chess&period=all%2Fx&again=1', '/ranking?game=chess'],
  ['kivora://u/a%2Fb', '/u/a%2Fb'],
  ['kivora://u/%E0%A4%A', null],
  ['kivora://Chat/5', null],
  ['kivora://settings/security', '/settings/security'],
  ['https://kivora.app.evil.example/chat/5', null],
  ['javascript:alert(1)', null],
  ['no link', null],
])('%s opens %s', (link, route) => expect(routeForLink(link)).toBe(route))

// The path counts only after `i` or `invite`, so `AB12` after `g` is passed over for `ref`. `abc`
// is one character too short.
test.each([
  ['kivora://i/ab-12c?ref=ZZ99', 'AB12C'],
  ['https://kivora.app/g/AB12?ref=XY99', 'XY99'],
  ['https://kivora.app/i/abc', null],
  ['https://elsewhere.example/i/AB12', null],
])('the invite code of %s is %s', (link, code) => expect(inviteCodeFromLink(link)).toBe(code))

// `ab12` doesn't parse as a URL, so it is retried as the path of an invite link.
test('a referrer without a link is a code', () => expect(inviteCodeFromReferrer('ab12')).toBe('AB12'))

test.each([
  ['/messages/5?x=1', '/messages/5?x=1'],
  ['//evil.example', '/'],
  ['/\\evil.example', '/'],
  ['/.//evil.example', '/'],
  ['https://evil.example', '/'],
  [undefined, '/'],
])('%s leads to %s', (wanted, route) => expect(safeRoute(wanted)).toBe(route))

test('a link that does more than show something needs a confirmation, however its address is written', () => {
  const acting = ['/ludo/lobby', '/Ludo/Lobby/?x=1', '/ludo/%6Cobby', '/yahtzee?play=1', '/game?quick=1', '/chess/lobby?cup=3&again=1']
  // Comparing lists instead of booleans makes a failure name the routes that slipped through.
  expect(acting.filter(isReadOnlyLink)).toEqual([])
  expect(
    ['/', '/chess/lobby', '/game?room=AB12', '/game?match=7', '/ludo?match=7&watch=1'].filter((route) => !isReadOnlyLink(route)),
  ).toEqual([])
})

test.each([
  ['/chess/lobby?room=7&cup=3', '/chess/lobby?cup=3'],
  ['/yahtzee?room=7', '/yahtzee'],
  ['/game?room=AB12', '/game?room=AB12'],
])('opened from outside, %s leads to %s', (route, place) => expect(withoutSeat(route)).toBe(place))
