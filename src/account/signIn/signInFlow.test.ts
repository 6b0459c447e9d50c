import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())
giveLocalStorage()

test('who goes back and gives another address gets to that one’s code, however late the first answer comes', async () => {
  const { buildSettings } = await import('#/lib/buildSettings')
  buildSettings.apiRoot = `${server.origin}/v1`
  const { continueWithEmail, sendAgain, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  const flow = useSignInFlow.getState
  typeEmail('first@example.com')
  await continueWithEmail()
  expect(flow()).toMatchObject({ step: 'code', busy: false })

  for (const delayMs of [100, 300]) server.standIn.trouble({ on: 'POST /auth/otp/request', delayMs })
  server.standIn.calls.length = 0
  sendAgain()
  await vi.waitFor(() => expect(server.standIn.calls).toHaveLength(1))
  stepBack()
  typeEmail('second@example.com')
  await continueWithEmail()
  expect(flow()).toMatchObject({ step: 'code', sentTo: { value: 'second@example.com' } })
})
