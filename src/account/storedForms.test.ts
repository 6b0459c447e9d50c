/*
 * Puts JSON of older, current or damaged forms into a local storage for tests, then imports a
 * store and checks the state that it starts with. The order matters throughout: the entries are
 * written first and the import follows, because the stored form is read while a store loads. The
 * table covers one store at a time, while the later tests cover names in two languages, a renamed
 * key and ids that have changed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sampleId } from '#/core/net/request/sampleIds'
import { fnv1a } from '#/lib/fnv1a'
import { giveLocalStorage } from '../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => {
  entries.clear()
  // Without this, an import in a later test would return the module that an earlier test loaded,
  // with its state, and the new entries would go unread.
  vi.resetModules()
})

/**
 * Each import waits inside a function until a test calls it. A static import would load the stores
 * before any entry is written. The property names are the storage keys, so the first column of the
 * table picks both the entry and the store.
 */
const stores = {
  'kv.profile': async () => (await import('./profileStore')).useProfileStore,
  'kv.privacy': async () => (await import('./privacyStore')).usePrivacyStore,
  'kv.settings': async () => (await import('./settingsStore')).useSettingsStore,
  'kv.update': async () => (await import('#/updates/updateStore')).useUpdateStore,
  'kv.bundle': async () => (await import('#/updates/bundleStore')).useBundleStore,
  'kv.bootstrap': async () => (await import('#/core/access/bootstrapStore')).useBootstrapStore,
  'kv.counts': async () => (await import('./countsStore')).useCountsStore,
  'kv.progress': async () => (await import('#/rewards/level/progressStore')).useProgressStore,
  'kv.ledger': async () => (await import('#/rewards/wallet/ledgerStore')).useLedgerStore,
  'kv.passes': async () => (await import('#/people/passesStore')).usePassesStore,
  'kv.mirror': async () => (await import('#/discovery/mirrorStore')).useMirrorStore,
  'kv.pending': async () => (await import('#/discovery/pendingActionStore')).usePendingActionStore,
  'kv.notifications': async () => (await import('#/notifications/notificationsStore')).useNotificationsStore,
}

const counts = { views: 1, likes: 2, friends: 3, posts: 4, followers: 5, following: 6 }
/**
 * Spread into a second entry with another currency, so the two ledger entries differ in nothing
 * else.
 */
const gem = { id: '1', kind: 'game', amount: 1, currency: 'gem', at: 1 }
// A row holds the storage key, a name for the form, the stored JSON and the fields expected after
// loading. Fields that a form lacks are expected with defaults, such as `step: 'intro'` for the
// version 4 profile. In the version 5 row, the hash of `data:,b` stands under `/old.jpg`, so that
// slot becomes `replaced` and the new picture `uploading`. `/gone.jpg` has no replacement and
// becomes `removing`. `/c.jpg` is listed in `brought` and is still `uploading`, while `/a.jpg` is
// `sent`.
test.each<[keyof typeof stores, string, { state: object; version?: number }, object]>([
  [
    'kv.profile',
    'a built-in avatar of version 1',
    { state: { photo: 'kv:av:fox', name: 'Sara' }, version: 1 },
    { avatar: 'fox', photos: [], name: '' },
  ],
  [
    'kv.profile',
    'a picture of version 3',
    { state: { photo: 'data:image/jpeg,x', name: 'Sara' }, version: 3 },
    { photos: ['data:image/jpeg,x'], name: 'Sara' },
  ],
  [
    'kv.profile',
    'a drawn placeholder instead of a photo',
    { state: { photo: 'data:image/svg+xml,x', photos: ['/a.jpg'] }, version: 3 },
    { photos: ['/a.jpg'] },
  ],
  ['kv.profile', 'version 4', { state: { name: 'Sara', done: true }, version: 4 }, { name: 'Sara', done: true, step: 'intro' }],
  [
    'kv.profile',
    'unsent photos of version 5',
    {
      state: {
        photos: ['/a.jpg', 'data:,b', '/c.jpg'],
        synced: {
          removed: ['/old.jpg', '/gone.jpg'],
          replaced: { '/old.jpg': String(fnv1a('data:,b')) },
          arranged: true,
          brought: ['/c.jpg'],
        },
      },
      version: 5,
    },
    {
      photos: ['/a.jpg', 'data:,b', '/c.jpg'],
      slots: [
        { picture: '/old.jpg', state: 'replaced' },
        { picture: '/gone.jpg', state: 'removing' },
        { picture: '/a.jpg', state: 'sent' },
        { picture: 'data:,b', state: 'uploading' },
        { picture: '/c.jpg', state: 'uploading' },
      ],
      arranged: true,
    },
  ],
  [
    'kv.profile',
    'a replaced photo of version 6',
    { state: { photos: ['data:,b'], slots: [{ picture: 'data:,b', state: 'replacing', old: '/a.jpg', key: 'k', sentAt: 1 }] }, version: 6 },
    {
      photos: ['data:,b'],
      slots: [
        { picture: '/a.jpg', state: 'replaced' },
        { picture: 'data:,b', state: 'uploading', key: 'k', sentAt: 1 },
      ],
    },
  ],
  ['kv.privacy', 'no version', { state: { showAge: false } }, { showAge: false, messageFrom: 'all' }],
  [
    'kv.settings',
    'version 1',
    { state: { theme: 'dark', locale: 'en', sound: false, haptics: false }, version: 1 },
    { theme: 'dark', locale: 'en', sound: false, haptics: false, soundVolume: 1, soundChannels: { ui: true, social: true, game: true } },
  ],
  ['kv.update', 'version 1', { state: { snoozedUntil: 9, snoozedFor: 8 }, version: 1 }, { snoozedUntil: null, snoozedFor: null }],
  ['kv.bundle', 'this version', { state: { snoozedUntil: 9, snoozedFor: 'b' }, version: 1 }, { snoozedUntil: 9, pending: null }],
  ['kv.bootstrap', 'this version', { state: { data: { levers: {} }, mustUpdate: true }, version: 1 }, { mustUpdate: true }],
  ['kv.bootstrap', 'another version', { state: { data: {}, mustUpdate: true }, version: 0 }, { data: null, mustUpdate: false }],
  ['kv.counts', 'this version', { state: { counts }, version: 2 }, { counts }],
  ['kv.counts', 'another version', { state: { counts }, version: 1 }, { counts: null }],
  ['kv.progress', 'version 1', { state: { xp: 900, seenLevel: 3 }, version: 1 }, { xp: 0, seenLevel: 3 }],
  [
    'kv.ledger',
    'a currency that no longer exists',
    { state: { entries: [gem, { ...gem, currency: 'star' }], source: 'server' }, version: 1 },
    { entries: [gem], source: 'device' },
  ],
  ['kv.passes', 'a damaged list', { state: { people: 'x' }, version: 1 }, { people: [] }],
  ['kv.mirror', 'no version', { state: { day: '2026-1-2', gift: null } }, { day: '2026-1-2' }],
  ['kv.pending', 'no version', { state: { route: '/post/5' } }, { route: '/post/5', action: null }],
  [
    'kv.notifications',
    'a list with a type that no longer exists',
    { state: { feed: [{ type: 'wheel.ready' }, { type: 'gone' }], channels: { turns: false } }, version: 0 },
    { feed: [{ type: 'wheel.ready', params: {} }], channels: { turns: false, people: true } },
  ],
])('%s reads %s', async (key, _, stored, state) => {
  entries.set(key, JSON.stringify(stored))
  // Broken JSON under a foreign key mustn't keep the store from reading its own entry.
  entries.set('kv.another', '{')
  // Only the listed fields are compared, but arrays must match in length, so a ledger entry or
  // notification that should be dropped would be noticed if it stayed.
  expect((await stores[key]()).getState()).toMatchObject(state)
})

test('names that an earlier version stored in both languages are read in the user’s language', async () => {
  const name = { fa: 'رضا', en: 'Reza' }
  const [reza, game] = [
    { id: 7, name, bio: name, photos: [''] },
    { id: 'a', game: 'quiz', at: 1, outcome: 'win', opponent: name },
  ]
  // The language comes from storage too, so it has to be there before anything that picks a name
  // by it is imported.
  entries.set('kv.settings', JSON.stringify({ state: { locale: 'en' }, version: 2 }))
  entries.set('kv.passes', JSON.stringify({ state: { people: [{ ...reza, id: 8 }] }, version: 1 }))
  entries.set('kv.history', JSON.stringify({ state: { entries: [{ ...game, photo: '', fallback: '', coins: 1, xp: 1 }] }, version: 1 }))
  entries.set('kv.deck', JSON.stringify({ state: { key: 'all', people: [reza], at: Date.now() }, version: 0 }))
  const { useHistoryStore } = await import('#/games/platform/historyStore')
  const { restoreCards } = await import('#/discovery/deck/restoreCards')
  expect((await stores['kv.passes']()).getState()).toMatchObject({ people: [{ name: 'Reza' }] })
  expect(useHistoryStore.getState().entries).toMatchObject([{ opponent: 'Reza' }])
  expect(restoreCards('all')).toMatchObject([{ name: 'Reza', bio: 'Reza' }])
})

test('writes that an earlier version stored under another name are still sent', async () => {
  const write = { kind: 'block', about: '7', key: 'k', data: { id: 7, kind: 'block', on: true }, at: 1, path: '/blocks', json: {} }
  entries.set('kv.deeds', JSON.stringify({ state: { entries: [write] }, version: 0 }))
  const { blockNews } = await import('#/people/blocksStore')
  expect(blockNews.pending()).toMatchObject([{ data: { id: 7 } }])
  // The old entry is gone once its writes were taken over, so a later start can't take them over a
  // second time.
  expect([...entries.keys()]).not.toContain('kv.deeds')
  // The result isn't awaited, because the list is checked while the write is still pending. The
  // later choice for id 7 takes the place of the earlier one: a single entry with `on: false`
  // remains.
  void blockNews.enqueue({ id: 7, kind: 'block', on: false })
  expect(blockNews.pending()).toMatchObject([{ data: { on: false } }])
})

test('samples that a guest liked or blocked in an earlier version are found by their new ids, also after a restart', async () => {
  entries.set('kv.likes', JSON.stringify({ state: { ids: [5] }, version: 2 }))
  entries.set('kv.blocks', JSON.stringify({ state: { ids: [7], muted: [], unmuted: [], alone: [] }, version: 1 }))
  const { useLikesStore: likes } = await import('#/people/likesStore')
  const { useBlocksStore: blocks } = await import('#/people/blocksStore')
  // The expected ids are computed from the old 5 and 7, so the test holds no copy of the new ones.
  expect([likes.getState().ids, blocks.getState().ids]).toEqual([[sampleId(5)], [sampleId(7)]])
  // The account may arrive before the next start.
  expect(JSON.parse(entries.get('kv.blocks')!).state.ids).toEqual([sampleId(7)])
})
