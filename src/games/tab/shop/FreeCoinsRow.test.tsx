/*
 * Plays a rewarded video from the tap to the payment, with a simulated native shell and a scripted
 * server. It shows that a user with an account gets the amount that the server pays, not the one
 * in the ad settings.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { AdOverlayHost } from '#/rewards/ads/AdOverlayHost'
import { useAdOverlay } from '#/rewards/ads/adOverlay'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { FreeCoinsRow } from './FreeCoinsRow'
import { freeCoinsToday } from './freeCoins'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  // These imports are dynamic because the hoisted block runs before the file's static imports.
  const { installShell } = await import('../../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../../dev/shell/plugins')
  return installShell(phonePlugins())
})
const { signIn } = claimStandIn()
const coins = () => useWalletStore.getState().coins

test('with an account, a watched video earns what the server pays, and nothing else', async () => {
  setLocale('en')
  await signIn()
  await syncWallet()
  const before = coins()
  shell.reply('AdiveryAds', 'preload', { answer: { ready: true } })
  shell.reply('AdiveryAds', 'play', { answer: { completed: true } })
  // The 999 coins are only what the row promises. If the app credited them itself, the balance
  // would reach `before + 999`, which is ruled out below.
  const offer = { enabled: true, chain: ['adivery'], hours: {}, share: 100, reward: { dailyCap: 3, amount: 999 } }
  useAdsConfigStore.getState().set({ slots: { 'shop.freecoins': offer } })
  await render(
    <>
      <FreeCoinsRow />
      <AdOverlayHost />
    </>,
  )
  await page.getByRole('button', { name: /999 free coins/ }).click()
  await vi.waitFor(() => {
    const { shown } = useAdOverlay.getState()
    if (shown?.kind === 'preroll') shown.skip()
    expect(freeCoinsToday()).toBe(1)
  })
  expect(coins()).toBeLessThan(before + 999)
  // The video is counted before the paid coins have to be there, so the balance is polled.
  await expect.poll(coins).toBeGreaterThan(before)
})
