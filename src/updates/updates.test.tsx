import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type Bootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'
import type { UpdateProgress } from '#/core/device/updater'
import { setLocale } from '#/core/i18n/locale'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { onBackground } from '#/lib/foreground'
import { setUserActivity, useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import '#/ui/theme.css'
import { BundleUpdateSheet } from './BundleUpdateSheet'
import { isBundleBlocked } from './blockedBundles'
import { useBundleStore } from './bundleStore'
import { useDownloadStore } from './downloadStore'
import { UpdateDownloadPill } from './UpdateDownloadPill'
import { UpdateSheet } from './UpdateSheet'
import { useUpdateStore } from './updateStore'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phonePlugins } = await import('../../dev/shell/plugins')
  return installShell(phonePlugins({ KvUpdater: { start: {}, cancel: {}, install: {}, openInstallSettings: {} } }))
})

const restartApp = vi.hoisted(() => vi.fn())
vi.mock('#/core/session/restartApp', () => ({ restartApp }))

const version = { latest: '2.4.0', build: 4_500_000, download_url: 'https://cdn.example/kivora.apk' }
const serverSays = (word: Bootstrap) => useBootstrapStore.getState().set(word)
const reportProgress = (progress: UpdateProgress) => shell.emit('KvUpdater', 'progress', progress)
const calls = (plugin: string) => shell.calls.filter((call) => call.plugin === plugin).map(({ method }) => method)

const sheet = page.getByRole('dialog')
const button = (name: string) => page.getByRole('button', { name, exact: true })
const status = page.getByRole('status')
const closed = () => expect.element(sheet).not.toBeInTheDocument()
/** Skips the pause between two offers. */
const aMinuteLater = () => useSheetQueue.setState({ hasRecentlyInterrupted: false })
/** Waits, so that delayed effects of a change count, too. */
async function staysClosed() {
  await new Promise((resolve) => setTimeout(resolve, 100))
  await closed()
}

beforeEach(async () => {
  setLocale('en')
  restartApp.mockClear()
  useSheetQueue.setState(useSheetQueue.getInitialState(), true)
  shell.calls.length = 0
  useSessionStore.setState(SIGNED_OUT)
  serverSays({})
  useDownloadStore.getState().clear()
  useUpdateStore.setState({ snoozedUntil: null, snoozedFor: null })
  useBundleStore.setState({ pending: null, retired: false, snoozedUntil: null, snoozedFor: null })
  await render(
    <>
      <UpdateSheet />
      <BundleUpdateSheet />
      <UpdateDownloadPill />
    </>,
  )
})

test('a new version is offered once, downloads in the background, and installs after the permission was granted', async () => {
  serverSays({ version: { ...version, changelog: { en: '- One\n\n• Two\n3\n4\n5\n6\n7' } } })
  await staysClosed()
  useSessionStore.setState({ userId: '7' })
  await expect.element(page.getByText('Two', { exact: true })).toBeVisible()
  expect(page.getByRole('listitem').elements()).toHaveLength(6)

  await button('Update').click()
  expect(shell.calls.find(({ method }) => method === 'start')?.options).toEqual({ url: version.download_url, version: '2.4.0' })
  reportProgress({ state: 'downloading', pct: 40 })
  await expect.element(status).toHaveTextContent('Downloading · 40%')
  reportProgress({ state: 'paused', pct: 40 })
  await expect.element(status).toHaveTextContent('Paused · 40%')

  await button('Run in background').click()
  await closed()
  reportProgress({ state: 'ready', pct: 100 })
  await button('Ready to install').click()

  shell.reply('KvUpdater', 'install', { error: 'not permitted' })
  await button('Install').click()
  await button('Open settings').click()
  expect(calls('KvUpdater').at(-1)).toBe('openInstallSettings')
  shell.reply('KvUpdater', 'install', {})
  await button('Install').click()
  expect(calls('KvUpdater').filter((method) => method === 'install')).toHaveLength(2)

  shell.reply('KvUpdater', 'install', { error: 'broken' })
  await button('Install').click()
  await expect.element(status).toHaveTextContent('That didn’t open')
  await expect.element(button('Update')).toBeEnabled()
  reportProgress({ state: 'failed' })
  await button('Later').click()
  await closed()
  await expect.element(page.getByText('The download failed')).not.toBeInTheDocument()
  serverSays({ version: { ...version, build: version.build + 1 } })
  await staysClosed()
})

test('a download that still runs after a restart shows as a pill, which opens the sheet', async () => {
  useDownloadStore.setState(useDownloadStore.getInitialState(), true)
  useUpdateStore.getState().snooze(1, version.build)
  useSessionStore.setState({ userId: '7' })
  serverSays({ version })
  reportProgress({ state: 'downloading', pct: 40 })
  const pill = page.getByRole('button', { name: 'Downloading' })
  await expect.element(pill).toBeVisible()
  await staysClosed()
  await pill.click()
  await expect.element(status).toHaveTextContent('Downloading · 40%')
})

test('the sheet of an unsupported version can’t be closed', async () => {
  serverSays({ version, must_update: true })
  await expect.element(button('Update')).toBeVisible()
  await expect.element(button('Later')).not.toBeInTheDocument()
  await userEvent.keyboard('{Escape}')
  expect(document.elementFromPoint(10, 10)?.parentElement?.contains(sheet.element())).toBe(true)

  await button('Update').click()
  reportProgress({ state: 'bad-signature' })
  await expect.element(status).toHaveTextContent('The file was damaged')
  await button('Update').click()
  expect(calls('KvUpdater')).toEqual(['start', 'start'])

  shell.reply('KvUpdater', 'start', { error: 'no room' })
  reportProgress({ state: 'idle' })
  await button('Update').click()
  await expect.element(status).toHaveTextContent('That didn’t open')
})

test('three quick taps start one download, even before the shell reports it', async () => {
  shell.reply('KvUpdater', 'start', { delay: 50 })
  serverSays({ version, must_update: true })
  await expect.element(button('Update')).toBeVisible()
  const update = button('Update').element() as HTMLButtonElement
  for (let tap = 0; tap < 3; tap++) update.click()
  await expect.element(status).toHaveTextContent('Downloading')
  expect(calls('KvUpdater')).toEqual(['start'])
})

test('a staged bundle can be postponed for the server’s duration, and its sheet closes if the shell has lost the bundle', async () => {
  useSessionStore.setState({ guestAt: 1 })
  serverSays({ bundle: { mode: 'soft' }, levers: { 'update.bundle_prompt': 'forced', 'update.nag_hours': '12' } })
  useBundleStore.getState().stage('b7')
  await button('Later').click()
  await closed()
  expect(useBundleStore.getState().snoozedUntil).toBeGreaterThan(Date.now() + 11.9 * 3_600_000)

  aMinuteLater()
  useBundleStore.getState().stage('b8')
  await button('Update now').click()
  await closed()
  expect(calls('BundleUpdater')).toEqual(['list'])
  expect(useBundleStore.getState()).toMatchObject({ snoozedFor: 'b8' })

  aMinuteLater()
  shell.reply('BundleUpdater', 'list', { answer: { bundles: [{ id: 'b9', version: '', status: 'pending' }] } })
  useBundleStore.getState().stage('b9')
  await button('Update now').click()
  await expect.element(page.getByRole('button', { name: 'Updating…' })).toBeDisabled()
  expect(calls('BundleUpdater').at(-1)).toBe('reload')
})

test.each([
  ['a new bundle', [{ id: 'b9', version: '2.1.0+9', status: 'success' }]],
  ['the built-in one', []],
])('the user’s unfinished text is saved before %s starts', async (_, bundles) => {
  const hasRestarted = () => calls('BundleUpdater').includes('reload') || restartApp.mock.calls.length > 0
  const order: string[] = []
  const stop = onBackground(async () => {
    await new Promise((resolve) => setTimeout(resolve, 100))
    order.push(hasRestarted() ? 'too late' : 'saved')
  })
  shell.reply('BundleUpdater', 'list', { answer: { bundles } })
  useSessionStore.setState({ userId: '7' })
  serverSays({ bundle: { mode: 'forced' } })
  useBundleStore.getState().stage('b9')
  await button('Update now').click()
  await expect.poll(hasRestarted).toBe(true)
  expect(order).toEqual(['saved'])
  stop()
})

test('a forced bundle that fails to start isn’t offered again', async () => {
  shell.reply('BundleUpdater', 'list', { answer: { bundles: [{ id: 'b9', version: '2.1.0+9', status: 'success' }] } })
  shell.reply('BundleUpdater', 'reload', { error: 'no such bundle' })
  useSessionStore.setState({ userId: '7' })
  serverSays({ bundle: { mode: 'forced' } })
  useBundleStore.getState().stage('b9')
  await button('Update now').click()
  await expect.poll(() => restartApp.mock.calls.length).toBe(1)
  expect(isBundleBlocked('2.1.0+9')).toBe(true)
})

test('a withdrawn bundle must be replaced, by the built-in one if no other is staged', async () => {
  useBundleStore.getState().retire(true)
  await staysClosed()
  useSessionStore.setState({ userId: '7' })
  await expect.element(button('Later')).not.toBeInTheDocument()
  await button('Update now').click()
  await expect.poll(() => restartApp.mock.calls.length).toBe(1)
  expect(calls('BundleUpdater')).toEqual(['reset'])
})

test('a forced bundle waits until the user has finished writing', async () => {
  const field = document.body.appendChild(document.createElement('textarea'))
  field.focus()
  useSessionStore.setState({ userId: '7' })
  serverSays({ bundle: { mode: 'forced' } })
  useBundleStore.getState().stage('b9')
  await staysClosed()
  field.remove()
  document.body.dispatchEvent(new Event('focusout', { bubbles: true }))
  await expect.element(button('Update now')).toBeVisible()
})

test.each([
  ['bundle', () => useBundleStore.setState({ retired: true })],
  ['app', () => serverSays({ version, must_update: true })],
])('a forced update of the %s doesn’t cover a running match', async (_, force) => {
  useSessionStore.setState({ userId: '7' })
  setUserActivity('play')
  force()
  await staysClosed()
  setUserActivity('browse')
  await expect.element(sheet).toBeVisible()
})
