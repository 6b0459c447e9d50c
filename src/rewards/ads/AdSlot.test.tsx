import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { DAY } from '#/lib/time'
import { useWalletStore } from '../walletStore'
import { AdSlot } from './AdSlot'
import { flushAdEvents } from './adEvents'
import { useAdsConfigStore } from './adsConfigStore'
import '#/ui/theme.css'

const SLOTS = ['around.dock', 'messages.list.inline', 'explore.bento']
const Places = () => SLOTS.map((slot) => <AdSlot key={slot} slot={slot} />)
const banners = () => page.getByRole('button', { name: /Invite friends/ })

beforeEach(async () => {
  setLocale('en')
  localStorage.clear()
  useWalletStore.setState({ gold: false })
  const on = { enabled: true, chain: ['house'], hours: {}, share: 100 }
  useAdsConfigStore.getState().set({ slots: Object.fromEntries(SLOTS.map((slot) => [slot, on])) })
  await flushAdEvents()
})

test('each ad reports one impression, and each tap a click', async () => {
  const calls = vi.spyOn(window, 'fetch')
  onTestFinished(() => calls.mockRestore())
  /** The events sent to the server. On a busy machine they may be spread over several requests. */
  const sentEvents = () =>
    calls.mock.calls
      .filter(([url]) => String(url).endsWith('/ads/events'))
      .flatMap(([, call]) => JSON.parse(String(call!.body)).events as { slot: string; kind: string }[])
      .map(({ slot, kind }) => `${slot} ${kind}`)
  const { rerender } = await render(<Places />)
  await rerender(<Places />)
  // Gold members see the app's own ads, and this is one of them.
  useWalletStore.setState({ gold: true })
  const impressions = SLOTS.map((slot) => `${slot} impression`)
  await expect.poll(() => flushAdEvents().then(() => sentEvents().toSorted())).toEqual(impressions.toSorted())
  await banners().first().click()
  await expect.poll(() => flushAdEvents().then(() => sentEvents().slice(SLOTS.length))).toEqual(['around.dock click'])
})

test('an advertiser named by the server replaces the default one if its data is complete and valid', async () => {
  const on = { enabled: true, chain: ['house'], hours: {}, share: 100 }
  const advertiser = { site: 'https://walks.example/?from=here', title: { fa: 'راه', en: 'Walks' }, cta: { fa: 'برو', en: 'Go' } }
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const show = (params: object) => useAdsConfigStore.getState().set({ slots: { 'explore.bento': { ...on, params } } })
  show({ advertiser })
  await render(<AdSlot slot="explore.bento" />)
  await page.getByRole('button', { name: 'Ad. Walks. Go', exact: true }).click()
  expect(open.mock.lastCall![0]).toBe('https://walks.example/?from=here&utm_source=kivora&utm_medium=ad&utm_campaign=explore.bento')
  open.mockRestore()
  for (const [field, odd] of Object.entries({ site: 'javascript:alert(1)', title: 'Walks' })) {
    show({ advertiser: { ...advertiser, [field]: odd } })
    await expect.element(page.getByRole('button', { name: /^Ad\. Fendra/ })).toBeVisible()
  }
})

test('a closed banner stays hidden for the rest of the day, only in its own slot', async () => {
  const { unmount } = await render(<Places />)
  await page.getByRole('button', { name: 'Close' }).first().click()
  await unmount()
  await render(<Places />)
  expect(banners().elements()).toHaveLength(1)
  localStorage.setItem('kv.ads.dismissed.around.dock', '2020-01-01')
  await render(<Places />)
  expect(banners().elements()).toHaveLength(3)
})

test('a closed banner returns the next day, without a restart', async () => {
  await render(<Places />)
  await page.getByRole('button', { name: 'Close' }).first().click()
  expect(banners().elements()).toHaveLength(1)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY })
  onTestFinished(() => void vi.useRealTimers())
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.poll(() => banners().elements().length).toBe(2)
})
