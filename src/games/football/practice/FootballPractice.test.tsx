import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useWalletStore } from '#/rewards/walletStore'
import { touch } from '#/ui/kit/taps/finger.testing'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import '#/ui/theme.css'
import { MAX_DRAG } from '../stage/aim'
import { fitView, toScreen } from '../stage/pitchView'
import { PRACTICE_DRILLS } from './drills'
import { FootballPractice } from './FootballPractice'
import { PracticeEnd } from './PracticeEnd'

const { signIn } = claimStandIn()

test('the pull that the coach shows scores, and the next drill begins', async () => {
  const router = createMemoryRouter([{ path: '*', element: <FootballPractice /> }])
  await render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <RouterProvider router={router} />
    </div>,
  )
  await expect.element(page.getByText(/^(مهره را عقب بکشید|Pull the disc back)$/)).toBeVisible()

  const view = fitView(innerWidth, innerHeight, 'a', { top: 60, bottom: 20 })
  const disc = toScreen(view, ...PRACTICE_DRILLS[0]!.bodies[0]!)
  const spot = document.body.appendChild(document.createElement('i'))
  spot.style.cssText = `position: fixed; left: ${disc.x}px; top: ${disc.y}px; pointer-events: none`
  const finger = await touch(spot)
  await finger.move(0, 0.7 * MAX_DRAG * view.s)
  await expect.element(page.getByText(/^(رها کنید!|Let go!)$/)).toBeVisible()
  await finger.lift()
  await expect.element(page.getByText(/^(این بار محکم بزنید|Now hit it hard)$/)).toBeVisible()
  spot.remove()
})

test('closing the result also claims the reward', async () => {
  await signIn()
  const { coins } = useWalletStore.getState()
  await render(<PracticeEnd open score={{ a: 0, b: 1 }} onBack={() => {}} />)
  await page.getByRole('button', { name: /^(برگشت به فوتبال|Back to football)$/ }).click()
  await expect.poll(() => useWalletStore.getState().coins).toBeGreaterThan(coins)
})

test('the reward shows once the server has sent it', async () => {
  await signIn()
  await render(<PracticeEnd open score={{ a: 2, b: 1 }} onBack={() => {}} />)
  await expect.element(page.getByText(/^(۲ بر ۱ بردید|You won 2–1)$/)).toBeVisible()
  await page.getByRole('button', { name: /^(دریافت جایزه|Get your reward)$/ }).click()
  await expect.element(page.getByText(/^(۵۰ سکه گرفتید|You got 50 coins)$/)).toBeVisible()
})
