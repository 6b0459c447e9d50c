import { expect, test, vi } from 'vitest'
import { standInForTests } from '../../dev/server/standInForTests'

vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, documentElement: { lang: 'en', dataset: {} } }))
vi.stubGlobal('getComputedStyle', () => ({ getPropertyValue: () => '' }))
vi.stubGlobal('addEventListener', () => {})
const server = standInForTests()

type Run = () => unknown
/** By setting: the request that depends on it, how the user changes the setting, and how the app is made to send the request. */
const COVERED: Record<string, { call: string; hide: () => Promise<Run>; send: () => Promise<Run> }> = {
  invisible: {
    call: '/views',
    hide: async () => {
      const { usePrivacyStore } = await import('./privacyStore')
      return () => usePrivacyStore.getState().setInvisible(true)
    },
    send: async () => {
      const { flushProfileViews, queueProfileView } = await import('#/discovery/deck/profileViewBeacon')
      return () => {
        queueProfileView(server.standIn.world.addUser().id)
        flushProfileViews()
      }
    },
  },
  'invisible, for posts': {
    call: '/posts/views',
    hide: async () => {
      const { usePrivacyStore } = await import('./privacyStore')
      return () => usePrivacyStore.getState().setInvisible(true)
    },
    send: async () => {
      const { flushPostViews, queuePostView } = await import('#/posts/postViewBeacon')
      return () => {
        queuePostView(7)
        flushPostViews()
      }
    },
  },
  'online state': {
    call: '/me/presence',
    hide: async () => {
      const { usePrivacyStore } = await import('./privacyStore')
      return () => usePrivacyStore.getState().setShowOnline(false)
    },
    send: async () => {
      const { startPresenceHeartbeat } = await import('./presenceHeartbeat')
      return () => {
        startPresenceHeartbeat()
        document.dispatchEvent(new Event('visibilitychange'))
      }
    },
  },
}

test.each(Object.entries(COVERED))(
  '%s: the server receives the setting before the request that depends on it',
  async (_, { call, hide, send }) => {
    vi.resetModules()
    await server.signIn()
    const { applyServerSettings } = await import('./settingsSync')
    const [choose, act] = [await hide(), await send()]
    applyServerSettings({ privacy: { invisible: false, lastSeen: 'everyone' } }, performance.now())
    // Saving the setting fails at first, so the request has to wait.
    server.standIn.trouble({ on: 'PATCH /me/settings', status: 503 })
    choose()
    act()
    const sentPaths = () => server.standIn.calls.flatMap(({ path }) => (path === '/me/settings' || path === call ? path : []))
    await vi.waitFor(() => {
      if (!sentPaths().includes(call)) act()
      expect(sentPaths()).toContain(call)
    })
    expect(sentPaths().indexOf(call)).toBeGreaterThan(1)
  },
)

test('a setting that waits behind an unanswered one doesn’t count as sent', async () => {
  vi.resetModules()
  await server.signIn()
  const { applyServerSettings, flushSettingsSave, ensureSettingSent } = await import('./settingsSync')
  const { PRIVACY, usePrivacyStore } = await import('./privacyStore')
  applyServerSettings({ privacy: { ageHidden: false, invisible: false } }, performance.now())
  server.standIn.trouble({ on: 'PATCH /me/settings', saying: 'privacy', status: 503, times: 99 })
  usePrivacyStore.getState().setShowAge(false)
  await flushSettingsSave()
  usePrivacyStore.getState().setInvisible(true)
  await expect(ensureSettingSent(PRIVACY.invisible)).rejects.toThrow()
  server.standIn.endTroubles()
  await ensureSettingSent(PRIVACY.invisible)
  expect(server.standIn.calls.at(-1)?.body).toMatchObject({ privacy: { invisible: true } })
})

test('people whose profiles the user viewed while invisible are never told', async () => {
  vi.resetModules()
  await server.signIn()
  const { usePrivacyStore } = await import('./privacyStore')
  const { useWalletStore } = await import('#/rewards/walletStore')
  const { flushProfileViews, queueProfileView } = await import('#/discovery/deck/profileViewBeacon')
  const somebody = () => server.standIn.world.addUser().id
  const after = somebody()
  useWalletStore.setState({ gold: true })
  usePrivacyStore.getState().setInvisible(true)
  queueProfileView(somebody())
  useWalletStore.getState().endGold()
  useWalletStore.setState({ gold: true })
  queueProfileView(somebody())
  usePrivacyStore.getState().setInvisible(false)
  queueProfileView(after)
  flushProfileViews()
  const views = () => server.standIn.calls.flatMap(({ path, body }) => (path === '/views' ? (body.ids as number[]) : []))
  await vi.waitFor(() => expect(views()).toEqual([after]))
})
