import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { buildSettings } from '#/lib/buildSettings'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  buildSettings.apiRoot = `${server.origin}/v1`
})
afterAll(() => server.stop())
giveLocalStorage()

test('after going back and entering another address, the late response for the first one is ignored', async () => {
  const { continueWithEmail, sendAgain, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  const flow = useSignInFlow.getState
  typeEmail('first@example.com')
  await continueWithEmail()
  expect(flow()).toMatchObject({ step: 'code', busy: false })

  const first = server.standIn.hold('POST /auth/otp/request')
  sendAgain()
  await first.reached
  stepBack()
  typeEmail('second@example.com')
  const second = server.standIn.hold('POST /auth/otp/request')
  const isSent = continueWithEmail()
  await second.reached
  const read = vi.spyOn(Response.prototype, 'text')
  first()
  await vi.waitFor(() => expect(read).toHaveBeenCalled())
  second()
  await isSent
  expect(flow()).toMatchObject({ step: 'code', sentTo: { value: 'second@example.com' } })
})

test('a code without remaining attempts isn’t presented as a new one', async () => {
  const { checkCode, continueWithEmail, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  typeEmail('third@example.com')
  await continueWithEmail()
  for (let tries = 0; tries < 6; tries++) await checkCode('999999')
  expect(useSignInFlow.getState().codeError).toBe('auth.code.attempts')
  stepBack()
  server.standIn.calls.length = 0
  await continueWithEmail()
  expect(useSignInFlow.getState()).toMatchObject({ step: 'code', busy: false, codeError: 'auth.code.attempts' })
  expect(server.standIn.calls).toEqual([])
})
