import { readdirSync, readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { sendBeforeLeaving } from '#/core/session/leaving'
import { UNSENT_DATA } from './unsentData'

/**
 * Entries of a user without unsent data: the server has it too, its queued write is listed separately, or it matters only on this phone.
 */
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
    'chat.cap',
    'chat.deleted',
    'chat.endedInvites',
    'chat.matches',
    'chat.writers',
    'chess',
    'chests',
    'coupons',
  ],
  ...[
    'cup',
    'deckFilters',
    'discovery',
    'explore.settings',
    'football',
    'gameInvites',
    'gifts',
    'history',
    'invisible',
    'lastCall',
    'lastlight.lobby',
  ],
  ...['league', 'likes', 'ludo.match', 'mirror', 'missions', 'myLocation', 'myTable', 'notifications', 'passes', 'pending', 'photo.keys'],
  ...['postViews', 'posts.hidden', 'privacy', 'progress', 'promote', 'quickstart', 'quiz', 'rating', 'reactions', 'referral', 'reports'],
  ...['search.history', 'takenback', 'totp', 'voice', 'waitedAt', 'wallet', 'wheel'],
].map((name) => `kv.${name}`)
const DATABASES_WITHOUT = ['kv-chat']

test('every stored entry of a user is sent or listed before they sign out, or has no unsent data', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!\.(test|testing))\.tsx?$/.test(file))
  const kept = files.flatMap((file) => {
    const source = readFileSync(`src/${file}`, 'utf8')
    const entries = [...source.matchAll(/\bname: '(kv\.[\w.]+)'([^}]*)/g)]
    const databases = [...source.matchAll(/openDatabase\('(kv-[\w-]+)'/g)]
    // Entries that stay on the phone, or that the server can restore, aren't lost.
    return [...entries.filter(([, , more]) => !/scope: 'phone'|isCache: true/.test(more!)), ...databases].map(([, name]) => name!)
  })
  const sorted = [...UNSENT_DATA.flatMap(({ keeps }) => keeps), ...NOTHING_WAITS, ...DATABASES_WITHOUT]
  expect(kept.length).toBeGreaterThan(40)
  expect(
    kept.filter((name) => !sorted.includes(name)),
    'a line in UNSENT_DATA, or here',
  ).toEqual([])
})

test('if the code that counts unsent data fails to load, the user is told that there may be more', async () => {
  const loads = UNSENT_DATA.map((line) => vi.spyOn(line, 'load').mockResolvedValue({ called: 'leave.drafts', count: () => 0 }))
  expect(await sendBeforeLeaving()).toEqual([])
  loads[0]!.mockRejectedValue(new TypeError('Failed to fetch dynamically imported module'))
  loads[1]!.mockResolvedValue({ called: 'leave.blocks', count: () => 2 })
  expect(await sendBeforeLeaving()).toEqual([
    { called: 'leave.blocks', n: 2 },
    { called: 'leave.unseen', n: 1 },
  ])
})
