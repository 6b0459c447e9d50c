import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { OutOfCardsPanel } from './OutOfCardsPanel'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const noop = () => {}
const ways = { onWatchVideo: noop, onReset: noop, onWiden: noop, onRestart: noop }
const rest = {
  ...ways,
  behind: null,
  peopleLeft: 99,
  videosLeft: 1,
  refillAt: null,
  wider: 0,
  gold: false,
  canRestart: false,
  hasElsewhere: false,
}

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  await syncWallet()
})

test('the pack’s button is busy while the server is asked whether the user can pay, and then tells what is missing', async () => {
  const body = { coins: 0, diamonds: 20, gold_until: null }
  useWalletStore.setState(body)
  const onBuyPack = vi.fn()
  await render(<OutOfCardsPanel {...rest} reason="quota" diamonds={20} onBuyPack={onBuyPack} />)
  const low = { on: 'GET /me/wallet', status: 200, body }
  await script('hold', low)
  await script('trouble', { ...low, times: 9 })
  const pack = page.getByRole('button', { name: /You have 20 gems/ })
  await pressAtOnce(pack)
  await vi.waitFor(() => expect(pack.element()).toHaveAttribute('aria-busy', 'true'))
  await pressAtOnce(pack)
  await script('letGo')
  await vi.waitFor(() => expect(useStoreSheet.getState()).toMatchObject({ open: true, reason: { kind: 'short', need: 70 } }))
  await vi.waitFor(() => expect(pack.element()).not.toHaveAttribute('aria-busy'))
  expect(onBuyPack).not.toHaveBeenCalled()
  await script('endTroubles')
})

test('nobody is sold more cards than there are people, and a free video gives the rest', async () => {
  await render(<OutOfCardsPanel {...rest} reason="quota" diamonds={135} peopleLeft={9} onBuyPack={noop} />)
  await expect.element(page.getByRole('heading', { name: 'That set is done' })).toBeVisible()
  expect(page.getByRole('button').elements()).toHaveLength(1)
  await expect.element(page.getByRole('button', { name: /\+9/ })).toBeVisible()
})

test('whoever keeps tapping after the last card buys nothing', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const onBuyPack = vi.fn()
  await render(<OutOfCardsPanel {...rest} reason="quota" diamonds={135} onBuyPack={onBuyPack} />)
  const pack = page.getByRole('button', { name: /Pay 90 gems/ })
  await pack.click({ force: true })
  expect(onBuyPack).not.toHaveBeenCalled()
  await vi.runAllTimersAsync()
  await pack.click()
  await expect.poll(() => onBuyPack.mock.calls).toHaveLength(1)
})
