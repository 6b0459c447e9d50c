import { beforeEach, expect, test, vi } from 'vitest'
import { create } from 'zustand'
import { fieldsOf } from '#/lib/readFields'
import { HOUR } from '#/lib/time'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import type { SettingsPart } from './settingsSync'

const server = standInForTests()
let user: User
beforeEach(() => {
  user = server.standIn.world.addUser()
})

/** Starts the app. Storage survives from the previous start, whose app no longer sends anything. */
async function start() {
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { useSessionStore } = await import('#/core/session/sessionStore')
  const signInAs = (id: number) => useSessionStore.setState({ userId: String(id) })
  const privacy = (await import('./privacyStore')).usePrivacyStore
  const settings = (await import('./settingsStore')).useSettingsStore
  const sync = await import('./settingsSync')
  const applyServerSettings = (account: Parameters<typeof sync.applyServerSettings>[0], requestedAt = performance.now()) =>
    sync.applyServerSettings(account, requestedAt)
  return { ...sync, applyServerSettings, privacy, settings, signInAs }
}
const saves = () => server.standIn.calls.filter(({ path }) => path === '/me/settings').map(({ body }) => body)
const known = { privacy: { hidden: false, ageHidden: false, lastSeen: 'everyone', messageFrom: 'all' }, theme: 'light', locale: 'fa' }

test('only changed settings are sent, also after changing back, because another phone may have changed them', async () => {
  const { applyServerSettings, flushSettingsSave, privacy, settings } = await start()
  applyServerSettings({
    ...known,
    privacy: { ...known.privacy, distanceHidden: false, birthdayHidden: false, invisible: false, web: true },
  })
  privacy.getState().setShowAge(false)
  await flushSettingsSave()
  settings.getState().setTheme('dark')
  settings.getState().setTheme('light')
  await flushSettingsSave()
  expect(saves()).toEqual([{ privacy: { ageHidden: true } }, { theme: 'light' }])
})

test('every privacy setting reaches the server, and from there another phone', async () => {
  const { PRIVACY } = await import('./privacyStore')
  const others = Object.entries(PRIVACY).map(([field, row]) => [
    field,
    'choices' in row && row.choices ? row.choices.at(-1) : !row.defaultValue,
  ])
  const chosen = Object.fromEntries(others)
  const first = await start()
  first.applyServerSettings(known)
  first.privacy.setState(chosen)
  await first.flushSettingsSave()
  const saved = Object.entries(fieldsOf(holdingsOf(user).settings.privacy))
  expect(saved.filter(([name, value]) => /hidden$/i.test(name) && value !== true)).toEqual([])

  for (const name of ['kv.privacy', 'kv.shared']) localStorage.removeItem(name)
  const second = await start()
  second.applyServerSettings(holdingsOf(user).settings)
  expect(second.privacy.getState()).toMatchObject(chosen)
})

test('a change during a save is kept and sent next', async () => {
  const { applyServerSettings, flushSettingsSave, privacy } = await start()
  applyServerSettings(known)
  await flushSettingsSave()
  server.standIn.calls.length = 0
  const letGo = server.standIn.hold('PATCH /me/settings')
  privacy.getState().setPaused(true)
  const first = flushSettingsSave()
  await letGo.reached
  privacy.getState().setPaused(false)
  applyServerSettings({ ...known, privacy: { ...known.privacy, hidden: true } })
  expect(privacy.getState().paused).toBe(false)
  letGo()
  await first
  expect(privacy.getState().paused).toBe(false)
  await flushSettingsSave()
  expect(saves()).toEqual([{ privacy: { hidden: true } }, { privacy: { hidden: false } }])
})

test('an unsent change survives a restart and the server’s response', async () => {
  const first = await start()
  first.applyServerSettings(known)
  server.standIn.trouble({ on: 'PATCH /me/settings', status: 503, times: 99 })
  first.privacy.getState().setMessageFrom('mutual')
  await first.flushSettingsSave()

  server.standIn.endTroubles()
  const next = await start()
  next.applyServerSettings({ ...known, theme: 'dark', privacy: { ...known.privacy, ageHidden: true } })
  expect(next.privacy.getState()).toMatchObject({ messageFrom: 'mutual', showAge: false })
  expect(next.settings.getState().theme).toBe('dark')
  server.standIn.calls.length = 0
  await next.flushSettingsSave()
  expect(saves()[0]).toMatchObject({ privacy: { messageFrom: 'mutual' } })
})

test('a refused privacy setting goes back, and changes made meanwhile are sent', async () => {
  const { applyServerSettings, flushSettingsSave, privacy } = await start()
  applyServerSettings(known)
  await flushSettingsSave()
  server.standIn.calls.length = 0
  const letGo = server.standIn.hold('PATCH /me/settings', { status: 422 })
  privacy.getState().setInvisible(true)
  const refused = flushSettingsSave()
  await letGo.reached
  privacy.getState().setShowOnWeb(false)
  letGo()
  await refused
  await flushSettingsSave()
  expect(saves()).toEqual([{ privacy: { invisible: true } }, { privacy: { web: false } }])
  expect(privacy.getState()).toMatchObject({ invisible: false, showOnWeb: false })
})

test('choices from before the first response stay, and the rest follows the server', async () => {
  const { applyServerSettings, privacy, settings } = await start()
  settings.getState().setTheme('dark')
  applyServerSettings({ ...known, privacy: { ...known.privacy, ageHidden: true } })
  expect(settings.getState().theme).toBe('dark')
  expect(privacy.getState().showAge).toBe(false)
})

test('a guest who signs in brings only the changes that they make from then on', async () => {
  const { applyServerSettings, flushSettingsSave, privacy, settings, signInAs } = await start()
  applyServerSettings({ ...known, theme: 'dark', privacy: { ...known.privacy, hidden: true } })
  await flushSettingsSave()
  server.standIn.calls.length = 0

  signInAs(user.id + 1)
  await flushSettingsSave()
  privacy.getState().setMessageFrom('mutual')
  await flushSettingsSave()
  expect(saves()).toEqual([{ privacy: { messageFrom: 'mutual' } }])
  applyServerSettings(known)
  expect(settings.getState().theme).toBe('light')
  expect(privacy.getState().paused).toBe(false)
})

test('a guest’s settings move to their new account without a question, and one that it refuses keeps a valid value', async () => {
  const { flushSettingsSave, privacy, signInAs } = await start()
  signInAs(user.id)
  const { useSessionStore } = await import('#/core/session/sessionStore')
  useSessionStore.setState({ guestAt: 1 })
  await import('#/app/unsentData')
  const { sendBeforeLeaving } = await import('#/core/session/leaving')
  server.standIn.trouble({ on: 'PATCH /me/settings', status: 503, times: 99 })
  privacy.getState().setInvisible(true)
  expect(await sendBeforeLeaving({ isGuest: true })).toEqual([])

  server.standIn.endTroubles()
  server.standIn.trouble({ on: 'PATCH /me/settings', saying: 'invisible', status: 422 })
  useSessionStore.getState().signIn(String(user.id + 1), null, null, null, true)
  await flushSettingsSave()
  expect(saves()).toContainEqual({ privacy: { invisible: true } })
  expect(privacy.getState().invisible).toBe(true)
})

test('a guest’s settings move to their new account even if the app closes before their code is loaded', async () => {
  const first = await start()
  first.signInAs(user.id)
  const { useSessionStore } = await import('#/core/session/sessionStore')
  useSessionStore.setState({ guestAt: 1 })
  user = server.standIn.world.addUser()
  useSessionStore.getState().signIn(String(user.id), null, null, null, true)

  const chat = create(() => ({ enterSends: false }))
  const { applyServerSettings, flushSettingsSave, syncSettings } = await start()
  applyServerSettings({ ...known, chat: { enterSends: true } })
  syncSettings({ name: 'settings/chat/skin', group: 'chat', read: chat.getState, apply: chat.setState, subscribe: chat.subscribe })
  await flushSettingsSave()
  expect(chat.getState().enterSends).toBe(false)
  expect(saves()).toContainEqual({ chat: { enterSends: false } })
})

test('a setting that came with an update takes the server’s value instead of sending its own', async () => {
  const settings = { ...known, chat: { enterSends: false } }
  const before = await start()
  before.applyServerSettings(settings)
  const { applyServerSettings, syncSettings } = await start()
  let enterSends = true
  syncSettings({
    name: 'settings/chat/skin',
    group: 'chat',
    read: () => ({ enterSends }),
    apply: (fields) => {
      enterSends = fields.enterSends as boolean
    },
    subscribe: () => () => {},
  })
  applyServerSettings(settings)
  expect(enterSends).toBe(false)
})

test('a feature whose code loads after the account was read loses nothing', async () => {
  const chat = create(() => ({ enterSends: true, sounds: true }))
  const part: SettingsPart = {
    name: 'settings/chat/skin',
    group: 'chat',
    read: chat.getState,
    apply: chat.setState,
    subscribe: chat.subscribe,
  }
  const before = await start()
  before.syncSettings(part)
  before.applyServerSettings({ ...known, chat: chat.getState() })
  chat.setState({ enterSends: false })

  const { applyServerSettings, flushSettingsSave, syncSettings } = await start()
  applyServerSettings({ ...known, chat: { enterSends: true, sounds: false } })
  await flushSettingsSave()
  server.standIn.calls.length = 0
  syncSettings(part)
  expect(chat.getState()).toEqual({ enterSends: false, sounds: false })
  await flushSettingsSave()
  expect(saves()).toEqual([{ chat: { enterSends: false } }])
})

test('a feature whose code loads after another setting was changed shows the account’s settings', async () => {
  const { applyServerSettings, flushSettingsSave, settings, syncSettings } = await start()
  const chat = create(() => ({ sounds: true }))
  applyServerSettings({ ...known, chat: { sounds: false } })
  settings.getState().setTheme('dark')
  await flushSettingsSave()
  syncSettings({ name: 'settings/chat/skin', group: 'chat', read: chat.getState, apply: chat.setState, subscribe: chat.subscribe })
  expect(chat.getState()).toEqual({ sounds: false })
})

test('a response to a request from before a save doesn’t revert the setting, however late it is applied', async () => {
  const { applyServerSettings, flushSettingsSave, privacy } = await start()
  applyServerSettings(known)
  const requestedAt = performance.now()
  privacy.getState().setPaused(true)
  await flushSettingsSave()
  const later = vi.spyOn(performance, 'now').mockReturnValue(requestedAt + HOUR)
  applyServerSettings(known, requestedAt)
  expect(privacy.getState().paused).toBe(true)
  later.mockRestore()
  applyServerSettings(known)
  expect(privacy.getState().paused).toBe(false)
})

test('two simultaneous requests to save share one save', async () => {
  const { flushSettingsSave, privacy } = await start()
  privacy.getState().setPaused(true)
  await flushSettingsSave()
  privacy.getState().setPaused(false)
  await Promise.all([flushSettingsSave(), flushSettingsSave(), flushSettingsSave()])
  expect(saves()).toEqual([{ privacy: { hidden: true } }, { privacy: { hidden: false } }])
})

test.each([
  ['a setting without a value', { hidden: null }],
  ['a missing group of settings', null],
  ['a value that this version doesn’t know', { messageFrom: 'friends' }],
])('%s changes no privacy setting, here or on the server', async (_, privacy) => {
  const { applyServerSettings, flushSettingsSave, privacy: privacyStore } = await start()
  privacyStore.getState().setPaused(true)
  privacyStore.getState().setMessageFrom('mutual')
  await flushSettingsSave()
  applyServerSettings({ ...known, privacy })
  await flushSettingsSave()
  expect(privacyStore.getState()).toMatchObject({ paused: true, messageFrom: 'mutual' })

  // A phone with default settings only.
  localStorage.removeItem('kv.privacy')
  const fresh = await start()
  fresh.applyServerSettings({ ...known, privacy })
  await fresh.flushSettingsSave()
  expect(user.me.settings).toMatchObject({ privacy: { hidden: true, messageFrom: 'mutual' } })
})

test('a hidden age stays hidden after the server has lost the setting, and nothing else is sent', async () => {
  const first = await start()
  first.privacy.getState().setShowAge(false)
  await first.flushSettingsSave()
  // The server was restored from an older backup.
  user.me.settings = { theme: 'light', locale: 'fa' }
  for (const _ of ['the first start', 'the next one']) {
    const { applyServerSettings, flushSettingsSave, privacy } = await start()
    applyServerSettings(holdingsOf(user).settings)
    await flushSettingsSave()
    expect(privacy.getState().showAge).toBe(false)
  }
  expect(saves().slice(1)).toEqual([{ privacy: { ageHidden: true } }])
})

test('if the server has lost a setting and refuses it, the phone shows what others see, and doesn’t try at each start', async () => {
  const first = await start()
  first.privacy.getState().setShowAge(false)
  await first.flushSettingsSave()
  server.standIn.trouble({ on: 'PATCH /me/settings', status: 422, times: 9 })
  for (const _ of ['the first start', 'the next one']) {
    const { applyServerSettings, flushSettingsSave, privacy } = await start()
    applyServerSettings({ theme: 'light', locale: 'fa' })
    await flushSettingsSave()
    expect(privacy.getState().showAge).toBe(true)
  }
  expect(saves()).toHaveLength(2)
})

test('the response to a save brings the changes of another phone', async () => {
  const { applyServerSettings, flushSettingsSave, privacy } = await start()
  applyServerSettings(known)
  await flushSettingsSave()
  user.me.settings = { privacy: { hidden: true } }
  privacy.getState().setShowAge(false)
  await flushSettingsSave()
  expect(privacy.getState()).toMatchObject({ paused: true, showAge: false })
  await flushSettingsSave()
  expect(user.me.settings).toMatchObject({ privacy: { hidden: true, ageHidden: true } })
})

test('a refused setting doesn’t prevent others from being saved', async () => {
  const { applyServerSettings, flushSettingsSave, privacy, settings } = await start()
  applyServerSettings(known)
  await flushSettingsSave()
  server.standIn.trouble({ on: 'PATCH /me/settings', saying: 'invisible', status: 422, times: 99 })
  settings.getState().setTheme('dark')
  privacy.getState().setInvisible(true)
  privacy.getState().setShowAge(false)
  await flushSettingsSave()
  expect(holdingsOf(user).settings).toEqual({ theme: 'dark', privacy: { ageHidden: true } })
  expect(privacy.getState().invisible).toBe(false)
  server.standIn.calls.length = 0
  await flushSettingsSave()
  expect(saves()).toEqual([])
})

test('a privacy switch that a restriction refuses goes back, and isn’t sent again and again', async () => {
  const { applyServerSettings, flushSettingsSave, privacy, settings } = await start()
  applyServerSettings(known)
  await flushSettingsSave()
  const body = { error: 'sanctioned', sanction_id: 5, scope: 'all' }
  server.standIn.trouble({ on: 'PATCH /me/settings', status: 403, body, times: 9 })
  privacy.getState().setShowOnline(false)
  settings.getState().setTheme('dark')
  await flushSettingsSave()
  expect([privacy.getState().showOnline, settings.getState().theme]).toEqual([true, 'dark'])
  const { ensureSettingSent } = await import('./settingsSync')
  const { PRIVACY } = await import('./privacyStore')
  server.standIn.calls.length = 0
  await ensureSettingSent(PRIVACY.showOnline)
  expect(saves()).toEqual([])
})

test('a theme that a restriction refuses is sent when it has ended, and one that is refused otherwise at the next start', async () => {
  const { applyServerSettings, flushSettingsSave, settings } = await start()
  const { useAccountStore } = await import('#/core/access/accountStore')
  applyServerSettings(known)
  const body = { error: 'sanctioned', sanction_id: 5, scope: 'all' }
  server.standIn.trouble({ on: 'PATCH /me/settings', status: 403, body })
  settings.getState().setTheme('dark')
  await flushSettingsSave()
  await vi.waitFor(() => expect(useAccountStore.getState().sanctions).toHaveLength(1))
  await flushSettingsSave()
  expect(user.me.settings).toBeUndefined()
  useAccountStore.getState().hydrate({ sanctions: [] })
  await flushSettingsSave()
  expect(user.me.settings).toEqual({ theme: 'dark' })

  server.standIn.trouble({ on: 'PATCH /me/settings', status: 422 })
  settings.getState().setTheme('system')
  await flushSettingsSave()
  expect([user.me.settings, settings.getState().theme]).toEqual([{ theme: 'dark' }, 'system'])
  const next = await start()
  await next.flushSettingsSave()
  expect(user.me.settings).toEqual({ theme: 'system' })
})

test('a card that is hidden stays hidden, even if an earlier request to show it arrives a minute later', async () => {
  const { applyServerSettings, flushSettingsSave, privacy } = await start()
  const { provideSessionSync } = await import('#/core/session/resync')
  const read = async () => applyServerSettings(holdingsOf(user).settings)
  provideSessionSync({ resync: read, refresh: read })
  applyServerSettings({ ...known, privacy: { ...known.privacy, hidden: true } })
  await flushSettingsSave()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const advanceSeconds = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) {
      vi.advanceTimersByTime(1000)
      for (let turn = 0; turn < 20; turn++) await new Promise(setImmediate)
    }
  }
  server.standIn.trouble({ on: 'PATCH /me/settings', delayMs: 27_000 })
  privacy.getState().setPaused(false)
  await advanceSeconds(21)
  privacy.getState().setPaused(true)
  await advanceSeconds(8)
  await advanceSeconds(70)
  vi.useRealTimers()
  await flushSettingsSave()
  expect([user.me.settings, privacy.getState().paused]).toMatchObject([{ privacy: { hidden: true } }, true])
})
