/*
 * Runs the bundle guard, the stager and their stores against a scripted shell, and checks which
 * updater calls they make and what they leave in storage. The launch helper plays one run of the
 * app by loading the modules anew, and start plays a run of a downloaded bundle up to a chosen
 * ending. The storage map, the page and the fake clock live on between the launches of one test,
 * so a record left by one run is what the next one finds. The setup before each test puts them
 * back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installShell, type Plugins } from '../../dev/shell/installShell'
import { phonePlugins } from '../../dev/shell/plugins'

const MINUTE = 60_000
const SHA = 'ab'.repeat(32)
const offered = { id: '2.1.0+7', url: 'https://cdn.example/7.zip', sha256: SHA, size: 5, min_native: 1 }
const onDevice = { id: 'b7', version: '2.1.0+7', status: 'success' }
const running = (id: string, version: string) => ({ current: { answer: { bundle: { id, version, status: 'success' } } } })
const BUILT_IN = running('builtin', 'builtin')
const DOWNLOADED = running('b5', '2.1.0+5')

/**
 * Vitest moves vi.mock above the imports, so the function its factory uses must be hoisted too.
 * Module resets don't replace it, so its call count covers all launches of a test.
 */
const restartApp = vi.hoisted(() => vi.fn())
vi.mock('#/core/session/restartApp', () => ({ restartApp }))

/** Stands in for both `document` and `window`. */
let page: EventTarget & { hidden: boolean }

const stored = new Map<string, string>()
/** Capacity of the storage in characters. */
let room = Number.POSITIVE_INFINITY
/**
 * Gives a number of characters. Each pair joins as "key,value", so an entry a with the text bc
 * counts as 4, comma included. The limit and the check both use this count, so the comma does no
 * harm.
 */
const getUsedNames = () => [...stored].join('').length
const read = (key: string) => JSON.parse(stored.get(key) ?? 'null')

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  restartApp.mockClear()
  page = Object.assign(new EventTarget(), { hidden: false, documentElement: { lang: 'en', dataset: {} } })
  vi.stubGlobal('document', page)
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  stored.clear()
  room = Number.POSITIVE_INFINITY
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => {
      // Only growth can fail: replacing 10 characters with 8 gives -2 and passes even when the
      // storage is full.
      const more = text.length - (stored.get(key) ?? '').length
      if (more > 0 && getUsedNames() + more > room) throw new DOMException('full', 'QuotaExceededError')
      stored.set(key, text)
    },
    removeItem: (key: string) => stored.delete(key),
  })
  // Vitest runs a function returned from beforeEach after the test, so the real clock comes back
  // even if the test fails.
  return () => vi.useRealTimers()
})

/** Loads the app's modules anew, as a launch does, in a shell with these updater responses. */
async function launch(updater: Plugins[string], app: Plugins[string] = {}) {
  // The given responses are merged method by method, so an updater method that a test doesn't
  // mention keeps its ordinary phone response.
  const base = phonePlugins()
  const shell = installShell(phonePlugins({ BundleUpdater: { ...base.BundleUpdater, ...updater }, App: { ...base.App, ...app } }))
  // Clears state held in modules, such as the id of the staged bundle and the versions read once
  // per run. The imports must come after this, and after the shell is installed, or they would
  // work with the previous run.
  vi.resetModules()
  const [guard, staging, blocks, store, { useRunningApp }] = await Promise.all([
    import('./bundleGuard'),
    import('./stageBundle'),
    import('./blockedBundles'),
    import('./bundleStore'),
    import('./runningApp'),
  ])
  const getCallsOf = (method: string) => shell.calls.filter((call) => call.plugin === 'BundleUpdater' && call.method === method)
  return { shell, getCallsOf, ...guard, ...staging, ...blocks, bundles: store.useBundleStore.getState, useRunningApp }
}

/**
 * The wording matters, because start searches these texts for words such as "draws" and "crashes".
 * "dies" matches none of them: the bundle may render, but reports neither a paint nor a failure.
 */
type Ending = 'dies' | 'freezes' | 'crashes' | 'draws and freezes' | 'draws and reloads' | 'draws and crashes' | 'is put away' | 'lasts'

/** Starts a downloaded bundle as the app does, and ends it, including its timers. `drew`: whether it was allowed to render. */
async function start(ending: Ending) {
  const app = await launch(DOWNLOADED)
  let drew = false
  const draw = () => {
    drew = true
    if (/draws|put away|lasts/.test(ending)) app.noteGoodPaint()
  }
  // The guard either lets the app render at once or returns a promise to wait for. That promise
  // isn't awaited here, since one that stays pending would hang the test; drew then simply stays
  // false.
  const drawn = app.guardBundleBoot()
  if (drawn) void drawn.then(draw)
  else draw()
  // A page that freezes while rendering receives no more responses from the shell.
  if (ending === 'freezes' && drew) app.shell.reply('BundleUpdater', 'current', { error: 'frozen' })
  else await vi.advanceTimersByTimeAsync(0)
  if (ending.includes('crashes')) app.noteFailedBoot()
  // A reload and a move to the background both hide the page. Only the pagehide event sent
  // beforehand tells them apart, and the tests expect the first to count as a bad start and the
  // second as a good one.
  if (ending === 'draws and reloads') page.dispatchEvent(new Event('pagehide'))
  if (ending === 'draws and reloads' || ending === 'is put away') {
    // The page must be hidden while the event is sent, and visible again afterwards because the
    // next launch shares it.
    page.hidden = true
    page.dispatchEvent(new Event('visibilitychange'))
    page.hidden = false
  }
  // "lasts" and "draws and freezes" differ only in this time, so the tests need the guard to
  // accept a painted start after more than 5 and at most 10 seconds.
  await vi.advanceTimersByTimeAsync(ending === 'lasts' ? 10_000 : 5000)
  // Without this, timers of the ended run would fire while the next one advances the clock.
  vi.clearAllTimers()
  return { ...app, drew }
}

test.each(['dies', 'freezes', 'crashes', 'draws and freezes', 'draws and reloads', 'draws and crashes'] as const)(
  'a bundle that %s three times in a row is replaced by the built-in one without rendering again, and is blocked for a day',
  async (ending) => {
    await start(ending)
    // A lasting start wipes the record. Otherwise the bad start before it would count, and the
    // second of the following three would already trigger the replacement.
    await start('lasts')
    expect(read('kv.ota.boots')).toBeNull()

    await start(ending)
    await start(ending)
    // Two bad starts are on record by now, so the guard resets to the built-in bundle instead of
    // letting this one render.
    const third = await start(ending)
    expect(third.drew).toBe(false)
    expect(third.getCallsOf('reset')).toHaveLength(1)
    expect(restartApp).toHaveBeenCalledTimes(1)
    expect(third.getCallsOf('notifyAppReady')).toEqual([])
    expect(read('kv.ota.boots')).toBeNull()
    expect(third.isBundleBlocked('2.1.0+5')).toBe(true)

    const next = await launch(BUILT_IN)
    await next.stageBundle({ bundle: { ...offered, id: '2.1.0+5' } })
    expect(next.getCallsOf('download')).toEqual([])
    vi.advanceTimersByTime(24 * 60 * MINUTE)
    expect(next.isBundleBlocked('2.1.0+5')).toBe(false)
  },
)

test('an app that goes into the background soon after it has rendered counts as a good start, and the shell is told', async () => {
  // Four rounds are more than the three starts that trigger a replacement, so a start wrongly
  // counted as bad would show up here.
  for (let k = 0; k < 4; k++) {
    const app = await start('is put away')
    expect(app.drew).toBe(true)
    expect(app.getCallsOf('notifyAppReady')).toHaveLength(1)
    expect(app.getCallsOf('reset')).toEqual([])
  }
})

test('a faulty bundle is blocked even if the storage is full', async () => {
  await (await launch(BUILT_IN)).guardBundleBoot()
  await vi.advanceTimersByTimeAsync(0)
  // Whatever the first start stored stays, but from here a write that needs even one more
  // character throws.
  room = getUsedNames()
  await start('dies')
  await start('dies')
  const third = await start('dies')
  expect(third.getCallsOf('reset')).toHaveLength(1)
  expect(third.isBundleBlocked('2.1.0+5')).toBe(true)
})

test.each([
  ['of another bundle', '2.1.0+4', 1, 1],
  ['from three minutes ago', '2.1.0+5', 3 * MINUTE, 2],
])('earlier starts %s do not count', async (_, id, ago, left) => {
  // The guard adds the current start to these two. For the same bundle, the one from three minutes
  // ago is dropped, which leaves 2; for another bundle both are dropped, which leaves 1. If they
  // counted, this would be the third start and cause a reset.
  stored.set('kv.ota.boots', JSON.stringify({ id, at: [Date.now() - ago, Date.now() - 1] }))
  const app = await start('dies')
  expect(app.getCallsOf('reset')).toEqual([])
  expect(read('kv.ota.boots')).toMatchObject({ id: '2.1.0+5', at: { length: left } })
})

test('a bundle that the shell has rolled back is blocked', async () => {
  const app = await launch(BUILT_IN)
  await app.guardBundleBoot()
  await vi.advanceTimersByTimeAsync(0)
  // The block goes by the version label, 2.1.0+7, and not by the shell's own id, b7.
  app.shell.emit('BundleUpdater', 'updateFailed', { bundle: onDevice })
  expect(app.isBundleBlocked('2.1.0+7')).toBe(true)
})

test('a rollback that the shell reports at each start is recorded only once a day', async () => {
  const blocks: unknown[] = []
  // The starts are at 0, 20 and 25 hours. The second finds the block still valid and leaves it
  // alone, the third finds it expired and writes a new one, hence two different values. Renewing
  // it at each start would give three, and the block would never end.
  for (const hours of [0, 20, 5]) {
    vi.advanceTimersByTime(hours * 60 * MINUTE)
    const app = await launch({ ...BUILT_IN, getFailedUpdate: { answer: { bundle: onDevice } } })
    await app.guardBundleBoot()
    await vi.advanceTimersByTimeAsync(0)
    blocks.push(read('kv.ota.blocked')[onDevice.version])
  }
  expect(new Set(blocks).size).toBe(2)
})

test('a development build keeps no downloaded bundle', async () => {
  const app = await launch({ ...DOWNLOADED, list: { answer: { bundles: [onDevice] } } }, { getInfo: { answer: { id: 'app.kivora.dev' } } })
  await app.guardBundleBoot()
  await vi.advanceTimersByTimeAsync(0)
  // Staging returns early in a development build, before it deletes anything, so the delete and
  // the reset below come from the guard.
  await app.stageBundle({ bundle: offered })
  expect(app.getCallsOf('delete').map(({ options }) => options)).toEqual([{ id: 'b7' }])
  expect(app.getCallsOf('reset')).toHaveLength(1)
  expect(app.getCallsOf('download')).toEqual([])
})

test.each([
  ['4300000', 4_300_000],
  [0, 4_201_000],
  [-5, 4_201_000],
  ['new', 4_201_000],
])('a shell of build %j counts as %i', async (build, counts) => {
  const app = await launch(DOWNLOADED, { getInfo: { answer: { id: 'app.kivora', version: '2.2.0', build } } })
  await app.guardBundleBoot()
  await vi.advanceTimersByTimeAsync(0)
  expect(app.useRunningApp.getState()).toEqual({ version: '2.2.0', build: counts, bundle: '2.1.0+5', dev: false })
})

/**
 * A well-formed checksum that differs from the offered one. The plain record has none, which
 * counts as genuine.
 */
const altered = { ...onDevice, checksum: 'cd'.repeat(32) }
test.each<[string, Plugins[string], { deleted: string[]; pending: string | null }]>([
  ['downloaded intact', { download: { answer: onDevice } }, { deleted: [], pending: 'b7' }],
  [
    'downloaded intact, with its checksum in capital letters',
    { download: { answer: { ...onDevice, checksum: SHA.toUpperCase() } } },
    { deleted: [], pending: 'b7' },
  ],
  ['altered during the download', { download: { answer: altered } }, { deleted: ['b7'], pending: null }],
  ['refused by the shell because of its checksum', { download: { error: 'checksum' } }, { deleted: [], pending: null }],
  ['already on the device', { list: { answer: { bundles: [onDevice] } }, download: { error: 'no need' } }, { deleted: [], pending: 'b7' }],
  [
    'already on the device, but altered, and downloaded again',
    { list: { answer: { bundles: [altered] } }, download: { answer: { ...onDevice, id: 'b8' } } },
    { deleted: ['b7'], pending: 'b8' },
  ],
  [
    'already on the device, but marked as failed, and downloaded again',
    { list: { answer: { bundles: [{ ...onDevice, status: 'error' }] } }, download: { answer: { ...onDevice, id: 'b8' } } },
    { deleted: ['b7'], pending: 'b8' },
  ],
])('a bundle that is %s', async (_, updater, { deleted, pending }) => {
  const app = await launch({ ...BUILT_IN, ...updater })
  await app.stageBundle({ bundle: offered })
  expect(app.getCallsOf('delete').map(({ options }) => (options as { id: string }).id)).toEqual(deleted)
  expect(app.getCallsOf('next').map(({ options }) => options)).toEqual(pending ? [{ id: pending }] : [])
  expect(app.bundles().pending).toBe(pending)
})

test('a failed download is retried with the next payload, a staged bundle isn’t downloaded again', async () => {
  const app = await launch({ ...BUILT_IN, download: { error: 'no network' } })
  await app.stageBundle({ bundle: offered })
  app.shell.reply('BundleUpdater', 'download', { answer: onDevice })
  // The first call marks the stager as busy before it waits for anything, so the second returns at
  // once. The later call finds the bundle already staged. That leaves two downloads: the failed
  // one and this one.
  await Promise.all([app.stageBundle({ bundle: offered }), app.stageBundle({ bundle: offered })])
  await app.stageBundle({ bundle: offered })
  expect(app.getCallsOf('download')).toHaveLength(2)
  expect(app.bundles().pending).toBe('b7')
})

test.each([
  ['downloaded one: the built-in one replaces it', DOWNLOADED, '2.1.0+5', {}, true],
  ['built-in one: it stays if there is no other', BUILT_IN, '2.1.0+2', {}, false],
  ['built-in one: it stays if its replacement can’t be downloaded', BUILT_IN, '2.1.0+2', { bundle: offered }, false],
  [
    'built-in one: its downloaded replacement takes over',
    { ...BUILT_IN, download: { answer: onDevice } },
    '2.1.0+2',
    { bundle: offered },
    true,
  ],
])('the server withdraws the running bundle, the %s', async (_, updater, id, more, leaves) => {
  // The failing download comes first so that a case can override it with its own answer.
  const app = await launch({ download: { error: 'no network' }, ...updater })
  await app.guardBundleBoot()
  await app.stageBundle({ bundles_retired: [id], ...more })
  expect(app.bundles().retired).toBe(leaves)
})

test.each([
  ['the built-in one', BUILT_IN, 'reset', {}],
  ['the running one', DOWNLOADED, 'next', { id: 'b5' }],
])('a staged bundle that is withdrawn before it starts is replaced by %s', async (_, updater, method, options) => {
  const app = await launch({ ...updater, list: { answer: { bundles: [onDevice] } } })
  await app.stageBundle({ bundle: offered })
  expect(app.bundles().pending).toBe('b7')
  await app.stageBundle({ bundles_retired: ['2.1.0+7'] })
  // Staging has already called next with b7, so only the last call shows what took its place.
  expect(app.getCallsOf(method).at(-1)?.options ?? {}).toEqual(options)
  expect(app.getCallsOf('delete')).toHaveLength(1)
  expect(app.bundles().pending).toBeNull()
})

test('withdrawn bundles are never staged, and are deleted unless running', async () => {
  const app = await launch({ ...DOWNLOADED, list: { answer: { bundles: [{ ...onDevice, id: 'b5', version: '2.1.0+5' }, onDevice] } } })
  // The running b5 is withdrawn too but can't be deleted under the app, and the offer is dropped
  // because its id is in the same list.
  await app.stageBundle({ bundles_retired: ['2.1.0+5', '2.1.0+7'], bundle: offered })
  expect(app.getCallsOf('delete').map(({ options }) => options)).toEqual([{ id: 'b7' }])
  expect(app.getCallsOf('next')).toEqual([])
})
