/*
 * Checks that stores still understand entries that older versions of the app left in local
 * storage. Each case writes one stored entry, imports the store's module afresh, and compares the
 * resulting state. The order matters: the entry must be in place before the import, because the
 * test takes the state right after loading and triggers no other read.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { sampleId } from '#/core/net/request/sampleIds'
import { giveLocalStorage } from '../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => {
  entries.clear()
  // Without this, a second import would return the module already loaded, with the state of an
  // earlier case. The two `kv.wheel` cases depend on it.
  vi.resetModules()
})

const search = { kind: 'tag', value: 'tea', label: 'tea' }
const spin = { at: 1, level: 1, socket: 2 }
const message = { clientId: 'me-1', threadId: 7, at: 1, body: 'Yes', replyId: 3 }
const quoted = { id: '3', text: { fa: 'چای؟', en: 'Tea?' }, mine: false }

/**
 * The imports are inside functions so that no store loads before its case has written the entry. A
 * static import would run ahead of all tests.
 */
const blocks = async () => (await import('#/people/blocksStore')).useBlocksStore
const likes = async () => (await import('#/people/likesStore')).useLikesStore
const filters = async () => (await import('#/discovery/deck/deckFiltersStore')).useDeckFiltersStore
const searches = async () => (await import('#/posts/feed/search/searchHistory')).useSearchHistory
const style = async () => (await import('#/rewards/style/styleStore')).useStyleStore
const wheel = async () => (await import('#/rewards/wheel/wheelStore')).useWheelStore
const outbox = async () => (await import('#/messages/store/send/outboxStore')).useOutbox

// Columns: storage key, stored value, store loader, expected part of the state. The entries differ
// in form: some are wrapped in `state`, with or without a version, and others are bare arrays.
// Numeric ids come out as `sampleId` values, and a wheel entry of version 1 yields defaults, so
// its `muted: true` reads as false.
test.each<[string, unknown, () => Promise<{ getState: () => object }>, object]>([
  ['kv.blocks', { state: { ids: [7] } }, blocks, { ids: [sampleId(7)], muted: [] }],
  ['kv.likes', { state: { ids: [5] }, version: 1 }, likes, { ids: [sampleId(5)] }],
  [
    'kv.deckFilters',
    { state: { filters: { maxKm: 9, interests: ['فیلم و سریال'] } }, version: 2 },
    filters,
    { filters: { maxKm: 9, interests: ['فیلم'] } },
  ],
  ['kv.search.history', [search], searches, { entries: [search] }],
  [
    'kv.style',
    { state: { grants: { 'aura.glow': 9, gone: 9 }, worn: { aura: 'aura.glow' } }, version: 1 },
    style,
    { grants: { 'aura.glow': 9 }, worn: { aura: 'aura.glow' } },
  ],
  [
    'kv.wheel',
    { state: { day: 'x', muted: true, history: [spin], pending: { level: 1, socket: 2 } }, version: 2 },
    wheel,
    { muted: true, history: [spin], pending: { level: 1, socket: 2 }, live: false },
  ],
  ['kv.wheel', { state: { muted: true, tier: 3, owed: 2 }, version: 1 }, wheel, { muted: false, stake: 0, history: [], pending: null }],
  ['kv.outbox', [{ ...message, extra: { replyTo: quoted } }], outbox, { entries: [{ ...message, extra: { replyTo: { text: 'چای؟' } } }] }],
])('%s is read in the form in which earlier versions stored it', async (name, stored, load, state) => {
  entries.set(name, JSON.stringify(stored))
  // `toMatchObject` ignores additional object properties, such as the store's actions, but arrays
  // must match in length.
  expect((await load()).getState()).toMatchObject(state)
})
