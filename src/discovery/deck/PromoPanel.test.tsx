import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { InFrontContext } from '#/core/device/inFront'
import { useSessionStore } from '#/core/session/sessionStore'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { useMotionValue } from '#/ui/kit/animation/useMotionValue'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { PromoPanel } from './PromoPanel'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()

function Panel({ isInFront }: { isInFront: boolean }) {
  const [pull, shift] = [useMotionValue(0), useMotionValue(0)]
  return (
    <MemoryRouter>
      <InFrontContext value={isInFront}>
        <PromoPanel open onClose={() => {}} startsExpanded hint={null} pull={pull} shift={shift} />
      </InFrontContext>
    </MemoryRouter>
  )
}

test('an ad that loads late replaces the wheel only while the user is on another page', async () => {
  const { rerender } = await render(<Panel isInFront />)
  const wheel = page.getByRole('button', { name: /گردونه|Lucky Wheel/ })
  await expect.element(wheel).toBeVisible()
  useAdsConfigStore.getState().set({ slots: { 'around.promo.slide': { enabled: true, chain: ['house'] } } })
  await rerender(<Panel isInFront />)
  await expect.element(wheel).toBeVisible()
  await rerender(<Panel isInFront={false} />)
  await expect.element(wheel).not.toBeInTheDocument()
})

test('the offer keeps a new guest’s free spin while the server is asked about it', async () => {
  useAdsConfigStore.setState({ doc: null })
  useSessionStore.getState().enterAsGuest(null, null)
  await render(<Panel isInFront />)
  const spin = page.getByText(/امروز یک چرخش رایگان|One free spin today/)
  await expect.element(spin).toBeVisible()
  await script('hold', { on: 'GET /wheel' })
  await signIn()
  await script('held')
  expect(spin.query()).not.toBeNull()
  await script('letGo')
})
