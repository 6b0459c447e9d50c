import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => entries.clear())

async function start() {
  vi.resetModules()
  const { watchInvisibleBrowsing } = await import('./invisibleBrowsing')
  const { usePrivacyStore } = await import('./privacyStore')
  const { useWalletStore } = await import('#/rewards/walletStore')
  const { currentAlert } = await import('#/ui/kit/notices/alertStore')
  watchInvisibleBrowsing()
  return { privacy: usePrivacyStore, wallet: useWalletStore, told: () => currentAlert()?.id }
}

test.each([false, true])('the user is told when Gold ends while they browse invisibly; the app was closed: %s', async (restarts) => {
  const first = await start()
  first.wallet.setState({ gold: true })
  first.privacy.getState().setInvisible(true)
  expect(first.told()).toBeUndefined()
  if (!restarts) {
    first.wallet.getState().endGold()
    return expect.poll(first.told).toBe('invisible')
  }
  const wallet = JSON.parse(localStorage.getItem('kv.wallet')!)
  localStorage.setItem('kv.wallet', JSON.stringify({ ...wallet, state: { ...wallet.state, goldUntil: 1 } }))
  const next = await start()
  await expect.poll(next.told).toBe('invisible')
})

test('turning it off, or losing Gold without it, says nothing', async () => {
  const { wallet, privacy, told } = await start()
  wallet.setState({ gold: true })
  privacy.getState().setInvisible(true)
  privacy.getState().setInvisible(false)
  wallet.getState().endGold()
  await new Promise((resolve) => setTimeout(resolve))
  expect(told()).toBeUndefined()
})
