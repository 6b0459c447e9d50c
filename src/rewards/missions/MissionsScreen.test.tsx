import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { MissionsScreen } from './MissionsScreen'
import { missionById } from './missions'
import { useMissionsStore } from './missionsStore'

const { signIn, script } = claimStandIn()

test('a claim without a response can’t be made again, also at the next visit', async () => {
  setLocale('en')
  await signIn()
  // Loading fails for the whole test, so no answer can replace the state that is set below.
  await script('trouble', { on: 'GET /me/missions', status: 503, times: 99 })
  await script('trouble', { on: 'POST /me/missions/:id/claim', drop: 'after', times: 99 })
  const today = [missionById('radar.open')!]
  const server = { today, cooldown: [], once: [], chest: { opened: false, rewards: [] }, codeLength: null, resetsAt: null }
  useMissionsStore.setState({ server, claim: ['radar.open'], progress: { 'radar.open': 1 } })
  const visit = () => render(<RouterProvider router={createMemoryRouter([{ path: '*', element: <MissionsScreen /> }])} />)
  const claim = page.getByRole('button', { name: today[0]!.title.en })
  const { unmount } = await visit()
  await claim.click()
  await expect.element(claim).toBeDisabled()
  // Only the screen is taken down here. The store isn't reset, so the second visit shows whether
  // the unanswered claim is remembered outside the component.
  await unmount()
  await visit()
  await expect.element(claim).toBeDisabled()
})

test.each([
  ['21:30', true],
  ['00:00', false],
])('before anything can be claimed, the end of the day at %s is named: %s', async (time, isNamed) => {
  setLocale('en')
  await signIn()
  await script('trouble', { on: 'GET /me/missions', status: 503, times: 99 })
  const today = [missionById('radar.open')!]
  const [hour, minute] = time.split(':').map(Number)
  // The day after tomorrow, because the missions of a day that has ended are dropped.
  const resetsAt = new Date().setHours(48 + hour!, minute, 0, 0)
  const server = { today, cooldown: [], once: [], chest: { opened: false, rewards: [] }, codeLength: null, resetsAt }
  useMissionsStore.setState({ server, claim: [], progress: {}, chestOpen: false })
  await render(<RouterProvider router={createMemoryRouter([{ path: '*', element: <MissionsScreen /> }])} />)
  await expect.element(page.getByText('Today’s missions')).toBeVisible()
  // `query()` looks once and doesn't wait, so the heading must be visible first. Otherwise the
  // midnight case could pass merely because nothing was rendered yet.
  expect(page.getByText(`before ${time}`).query() !== null).toBe(isNamed)
})
