import { beforeEach, expect, test, vi } from 'vitest'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useSessionStore } from './sessionStore'
import { linkTelegram, pollTelegram, resumeTelegram } from './telegramLink'

const { signIn, script } = claimStandIn()
const soon = () => Date.now() + 60_000
const answer = (body: object, status = 200) => script('trouble', { on: 'POST /auth/telegram/poll', status, body })

beforeEach(async () => {
  sessionStorage.clear()
  await signIn()
})

test('the link is opened apart, waits out a reload, and ends when the person has agreed, though the first answer is lost', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await script('trouble', { on: 'POST /auth/telegram/poll', status: 200, body: { status: 'pending' }, times: 3 })
  // The browser itself asks a second time where a connection breaks.
  await script('trouble', { on: 'POST /auth/telegram/poll', drop: 'after', times: 2 })
  const outcome = linkTelegram('en')
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(expect.stringMatching(/^https:/), '_blank', 'noopener,noreferrer'))
  expect(sessionStorage.getItem('kv.tg.nonce')).toContain('nonce')
  expect(await outcome).toEqual({ ok: true, kind: 'linked' })
  expect(resumeTelegram()).toBeUndefined()
})

test.each([
  ['telegram_already_linked', 'taken'],
  ['telegram_nonce_expired', 'expired'],
])('%s ends it at once', async (error, why) => {
  await answer({ error }, 409)
  expect(await pollTelegram('n', soon())).toEqual({ ok: false, why })
})

test('an answer without a token lets nobody in', async () => {
  const { userId } = useSessionStore.getState()
  await answer({ status: 'done', user: { id: 7, username: 'sara' } })
  const stop = new AbortController()
  const refused = vi.spyOn(console, 'error').mockImplementation(() => {})
  const outcome = pollTelegram('n', soon(), stop.signal)
  await vi.waitFor(() => expect(refused).toHaveBeenCalledOnce())
  refused.mockRestore()
  stop.abort()
  expect(await outcome).toEqual({ ok: false, why: 'cancelled' })
  expect(useSessionStore.getState().userId).toBe(userId)
  await answer({ status: 'done', token: 't', refresh_token: 'r', fresh: true, user: { id: 7, username: 'sara' } })
  expect(await pollTelegram('n', soon())).toEqual({ ok: true, kind: 'signed-in', isNew: true, userId: '7', username: 'sara' })
})

test('who comes in meanwhile is tied to nothing', async () => {
  // However often it is asked until they are in.
  await script('trouble', { on: 'POST /auth/telegram/poll', status: 200, body: { status: 'pending' }, times: 99 })
  const outcome = pollTelegram('n', soon())
  await signIn()
  expect(await outcome).toEqual({ ok: false, why: 'cancelled' })
})
