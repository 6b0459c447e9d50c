import { readdirSync, readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { sendBeforeLeaving } from '#/core/net/leaving'
import { WHAT_WAITS } from './whatWaits'

/** Entries of a person in which nothing waits: the server has it too, its deed is told by itself, or it matters on this phone alone. */
const NOTHING_WAITS = [
  ...[
    'account',
    'activity',
    'asked',
    'ad.gaps',
    'attention',
    'badges',
    'birthday',
    'blocks',
    'challenges',
    'chat',
    'chat.deleted',
    'chat.matches',
    'chess',
    'chests',
    'coupons',
  ],
  ...['cup', 'deckFilters', 'discovery', 'explore.settings', 'football', 'gameInvites', 'gifts', 'history', 'lastCall', 'lastlight.lobby'],
  ...['league', 'likes', 'ludo.match', 'mirror', 'missions', 'myLocation', 'myTable', 'notifications', 'passes', 'pending', 'photo.keys'],
  ...['postViews', 'posts.hidden', 'privacy', 'progress', 'promote', 'quickstart', 'quiz', 'rating', 'reactions', 'referral'],
  ...['search.history', 'takenback', 'voice', 'waitedAt', 'wallet', 'wheel'],
].map((name) => `kv.${name}`)
const DATABASES_WITHOUT = ['kv-chat']

test('whatever is kept of a person is sent or named before they leave, or nothing waits in it', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!\.(test|testing))\.tsx?$/.test(file))
  const kept = files.flatMap((file) => {
    const source = readFileSync(`src/${file}`, 'utf8')
    const entries = [...source.matchAll(/\bname: '(kv\.[\w.]+)'([^}]*)/g)]
    const databases = [...source.matchAll(/openDatabase\('(kv-[\w-]+)'/g)]
    // What stays on the phone, and what the server can tell again, is no loss.
    return [...entries.filter(([, , more]) => !/whose: 'phone'|spare: true/.test(more!)), ...databases].map(([, name]) => name!)
  })
  const sorted = [...WHAT_WAITS.flatMap(({ keeps }) => keeps), ...NOTHING_WAITS, ...DATABASES_WITHOUT]
  expect(kept.length).toBeGreaterThan(40)
  expect(
    kept.filter((name) => !sorted.includes(name)),
    'a line in WHAT_WAITS, or here',
  ).toEqual([])
})

test('where the code that knows what waits can’t be loaded, it is said that there may be more', async () => {
  const loads = WHAT_WAITS.map((line) => vi.spyOn(line, 'load').mockResolvedValue({ called: 'leave.drafts', count: () => 0 }))
  expect(await sendBeforeLeaving()).toEqual([])
  loads[0]!.mockRejectedValue(new TypeError('Failed to fetch dynamically imported module'))
  loads[1]!.mockResolvedValue({ called: 'leave.blocks', count: () => 2 })
  expect(await sendBeforeLeaving()).toEqual([
    { called: 'leave.blocks', n: 2 },
    { called: 'leave.unseen', n: 1 },
  ])
})
