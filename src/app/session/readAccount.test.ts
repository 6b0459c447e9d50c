import { expect, test } from 'vitest'
import { changeUsername } from '#/account/usernameApi'
import { refreshMe } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { standInForTests } from '../../../dev/server/standInForTests'
import './sessionSync'

const server = standInForTests()

test('a name that was changed while the account was loading stays', async () => {
  await server.signIn()
  const letGo = server.standIn.hold('GET /me')
  const read = refreshMe()
  await letGo.reached
  expect(await changeUsername('sara_new')).toEqual({ ok: true })
  useSessionStore.getState().setUsername('sara_new')
  letGo()
  await read
  expect(useSessionStore.getState().username).toBe('sara_new')
})
