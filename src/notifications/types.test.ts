/*
 * Checks every type in the notification registry from raw server shape to what the user gets: a
 * route that leads to a screen, and a complete text in both languages. Most cases build an item
 * with itemOf, which runs the real normalizer, and hand it to routeOf or notificationText. Tables
 * then pin the text keys chosen for particular params and the fallback to a plain notice. Access
 * flavour and locale are global state, so tests set them before they build or translate anything.
 */
import { afterEach, expect, test } from 'vitest'
import { findScreen } from '#/app/frame/screen'
import { screens } from '#/app/routes'
import { tabsFor } from '#/app/tabs'
import { type AccessPrefs, useAccessStore } from '#/core/access/accessStore'
import { flavorHome, getFlavor, routeAllowed } from '#/core/access/flavor'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { routeOf } from './destination'
import { normalizeNotification } from './notificationItem'
import { notificationText, splitLine, translateLine } from './notificationText'
import { hiddenByFlavour, NOTIFICATION_REGISTRY, type NotificationType } from './registry'

/**
 * Taken from the registry itself, so a type added there is covered by the route and text tests
 * without a change here.
 */
const TYPES = Object.keys(NOTIFICATION_REGISTRY) as NotificationType[]
/**
 * One set that serves all types, so a new type that needs another param for its route or text must
 * have it added here. Single cases override entries by spreading over it.
 */
const PARAMS = {
  actor: { id: 7, name: 'Sara', username: 'sara', avatar: null },
  threadId: 5,
  matchId: 6,
  inviteId: 8,
  game: 'quiz',
  challengeId: 9,
  cupId: 'c1',
  postId: 11,
  soundId: 12,
  boostId: 13,
  campaignId: 14,
  missionId: 'm1',
  ticketId: 15,
  when: 'today',
  count: 3,
  preview: 'hello',
  affinity: 80,
  emoji: '🌹',
  rank: 2,
  paid: true,
  prize: 9,
  gems: 4,
  goldDays: 2,
  tier: 'III',
  note: 'for you',
  giftId: 'rose',
  device: 'Phone',
  number: 4,
}
/**
 * The very early time matters: it makes a birthday with "when: 'today'" get the past text in the
 * table below.
 */
const itemOf = (type: NotificationType, params: object = PARAMS) => normalizeNotification({ id: 1, type, params, at: 1, seen: false })

// The store outlives a test, so without this the last flavour would decide the routes of the tests
// that follow.
afterEach(() => useAccessStore.getState().setPhone(null))

/**
 * All 2 × 2 × 3 = 12 combinations of the access settings.
 */
const FLAVOURS = (['on', 'off'] as const).flatMap((around) =>
  (['on', 'off'] as const).flatMap((social) =>
    (['open', 'friends', 'off'] as const).map((chat): AccessPrefs => ({ around, social, chat })),
  ),
)

/** The screen that a route opens in the current flavour. Parts that the flavour lacks lead to its home screen. */
function arrival(route: string): string {
  // Screens and tabs are matched by path alone, so a query must go first.
  const path = route.split('?')[0]!
  const flavor = getFlavor()
  return routeAllowed(path, flavor) ? path : flavorHome(flavor)
}
/** A route that catches all paths of an area only redirects. */
const hasScreen = (path: string) => findScreen(screens, path)?.screen.path.endsWith('*') === false
const exists = (path: string) => tabsFor(getFlavor()).some((tab) => tab.path === path) || hasScreen(path)

test.each(FLAVOURS)('with around $around, social $social and chat $chat, every type leads to a screen', (flavor) => {
  useAccessStore.getState().setPhone(flavor)
  // A type that arrives adds an empty array, which flatMap drops. The others add a sentence, so
  // one failure names all lost types, not just the first. Types that the flavour hides need no
  // destination.
  const lost = TYPES.filter((type) => !hiddenByFlavour(type)).flatMap((type) => {
    const route = routeOf(itemOf(type))
    if (!route) return `${type} leads nowhere`
    const place = arrival(route)
    return exists(place) ? [] : `${type} leads to ${place}`
  })
  expect(lost).toEqual([])
})

test('params can’t change the path of a link', () => {
  const actor = { ...PARAMS.actor, id: undefined, username: '../../settings?x=1#y' }
  // Without an id, the route is built from the username. Its slashes, "?", "=" and "#" must come
  // out encoded, so that the whole name stays one path segment.
  expect(routeOf(itemOf('people.follow', { actor }))).toBe('/u/..%2F..%2Fsettings%3Fx%3D1%23y')
  // None of these may be turned into a string: ['5'] would become "5" and pass for a real thread.
  for (const threadId of ['..', '', null, {}, ['5'], undefined]) expect(routeOf(itemOf('message.new', { ...PARAMS, threadId }))).toBeNull()
})

test.each(['fa', 'en'] as const)('every type has a complete text in %s, with all its params and with none', async (locale) => {
  setLocale(locale)
  await loadTexts()
  for (const type of TYPES)
    for (const params of [PARAMS, {}]) {
      // The name exists only in PARAMS, so for empty params a title without {name} has to be
      // chosen, or the last check of this loop fails.
      const { title, body, vars } = notificationText(itemOf(type, params), locale)
      // A body is optional. The word "none" stands in for a missing one and passes both checks.
      const lines = [translateLine(locale, title, vars), body ? translateLine(locale, body, vars) : 'none']
      for (const line of lines) {
        // \p{L} accepts letters of any script, so Persian lines count too, while an empty line or
        // bare punctuation fails.
        expect(line, type).toMatch(/\p{L}/u)
        expect(line, type).not.toMatch(/[{}]|undefined|NaN/)
      }
      // If the sentence has a place for a name, the person must be named.
      if (translate(locale, title).includes('{name}')) expect(lines[0], type).toContain('Sara')
    }
})

test.each([
  ['message.new', { count: 2 }, 'notif.message.newMany', 'notif.raw'],
  ['post.like', { count: 1 }, 'notif.post.like', undefined],
  ['game.result', { won: false }, 'notif.game.lost', undefined],
  ['game.result', { won: null }, 'notif.game.over', undefined],
  ['game.accepted', {}, 'notif.game.accepted', 'notif.game.begun'],
  ['game.accepted', { matchId: undefined }, 'notif.game.accepted', 'notif.game.acceptedBody'],
  // They were sent long ago.
  ['people.birthday', { when: 'today' }, 'notif.people.birthday.past', undefined],
  ['post.like', { count: 3 }, 'notif.post.likeMany', undefined],
  ['rank.result', { rank: 0, gems: 0, goldDays: 0, coins: 50 }, 'notif.rank.played', 'notif.rank.prize.c'],
  ['rank.result', {}, 'notif.rank.inGame', 'notif.rank.prize.both'],
  ['rank.result', { game: 'all' }, 'notif.rank.result', 'notif.rank.prize.both'],
  ['post.mention', { commentId: undefined }, 'notif.post.mention', undefined],
  ['post.mention', { commentId: 12, preview: '@sara come' }, 'notif.comment.mention', 'notif.raw'],
  ['gift.received', { giftId: 'no such gift', note: '' }, 'notif.gift.some', undefined],
  ['mission.approved', { reward: { kind: 'diamond', amount: 3 } }, 'notif.mission.approvedDiamond', undefined],
  ['mission.rejected', { reason: { fa: 'تار است', en: 'Blurred' } }, 'notif.mission.rejected', 'notif.raw'],
] as const)('the texts of %s with %j', (type, params, title, body) => {
  // An override of undefined also wins over PARAMS and so removes that param: game.accepted has
  // matchId 6 with {} and gets the "begun" body, but without it gets "acceptedBody".
  const text = notificationText(itemOf(type, { ...PARAMS, ...params }), 'fa')
  expect([text.title, text.body]).toEqual([title, body])
})

test.each([
  ['love', '❤️'],
  ['🌹', '🌹'],
])('the reaction "%s" is shown as %s', (emoji, shown) =>
  expect(notificationText(itemOf('message.reaction', { ...PARAMS, emoji }), 'en').vars).toMatchObject({ emoji: shown }),
)

// The right-to-left mark comes first and sets the direction of the line. The left-to-right mark
// after it keeps the "@" on the left of the username. A text in Latin letters gets neither.
test.each([
  ['@sara سلام @ali', '\u200f\u200e@sara سلام @ali'],
  ['@sara hello', '@sara hello'],
])('a Persian reply runs from right to left, although it begins with a username: %s', (preview, text) =>
  expect(notificationText(itemOf('comment.reply', { ...PARAMS, preview }), 'fa').vars).toMatchObject({ text }),
)

test('numbers use the digits of the user’s language, and a name keeps its own writing direction', () => {
  const { title, vars } = notificationText(itemOf('post.like'), 'fa')
  // The count of 3 includes the person named, so 2 others remain.
  expect(vars).toMatchObject({ name: 'Sara', n: '۲' })
  expect(notificationText(itemOf('support.reply', { number: '40123' }), 'fa').vars).toMatchObject({ n: '۴۰۱۲۳' })
  const pieces = splitLine(translateLine('fa', title, vars))
  expect(pieces[0]).toEqual({ text: 'Sara', own: true })
  // The joined pieces must equal the plain sentence exactly, so splitLine may neither lose text
  // nor leave invisible direction marks in it.
  expect(pieces.map(({ text }) => text).join('')).toBe('Sara و ۲ نفر دیگر پست شما را لایک کردند')
})

test.each([
  [{ type: 'people.follow', params: {}, data: { title: { fa: 'خبر', en: 'News' } } }, { title: 'News' }],
  [{ type: 'people.follow', params: { actor: null }, kind: 'follow' }, { title: 'follow' }],
  [
    { type: 'of.tomorrow', params: {}, data: { title: 'New', body: 'Soon' } },
    { title: 'New', body: 'Soon' },
  ],
  [{ type: 'people.follow', params: null }, { title: '' }],
  [{ type: 'system.notice', params: null, data: { title: { fa: 'خبر', en: 'News' } } }, { title: 'News' }],
  [{ type: 'system.notice', params: { title: 'News' }, data: { title: null } }, { title: 'News' }],
  [
    { type: 'system.notice', kind: 'admin_notice', params: { body: { fa: 'به‌زودی', en: 'Soon' } } },
    { title: '', body: 'Soon' },
  ],
])('%j is shown as a notice', (raw, params) => {
  // The normalizer itself picks the language of a { fa, en } title, so the locale must be set
  // before it runs.
  setLocale('en')
  // Extra keys such as kind or data would fail toEqual, so they must be gone. The number 3 becomes
  // the string '3', and a missing seen becomes false.
  expect(normalizeNotification({ id: 3, at: 1, ...raw })).toEqual({ id: '3', at: 1, seen: false, type: 'system.notice', params })
})
