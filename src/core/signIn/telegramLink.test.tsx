/*
 * Runs the Telegram link against a scripted server: tests queue answers for the poll route, then
 * check the outcome and the pending link or session that remains. The linking, polling and
 * resuming code is real, while the messenger is replaced by a spy on window.open or by an `open`
 * function. A user is signed in before each test, since the polling loop gives up when the session
 * changes.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { linkTelegram, pollTelegram, resumeTelegram, usePendingLink } from './telegramLink'

const { signIn, script } = claimStandIn()
const inOneMinute = () => Date.now() + 60_000
const answerPoll = (body: object, status = 200) => script('trouble', { on: 'POST /auth/telegram/poll', status, body })

beforeEach(() => signIn())

test('linking opens the messenger, and finishes after the user’s consent, even if the first response is lost', async () => {
  // With noopener, window.open returns null even when it succeeds, so null mustn't count as a
  // failure.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await script('trouble', { on: 'POST /auth/telegram/poll', status: 200, body: { status: 'pending' }, times: 3 })
  // The browser itself repeats a request whose connection broke.
  await script('trouble', { on: 'POST /auth/telegram/poll', drop: 'after', times: 2 })
  const outcome = linkTelegram('en')
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(expect.stringMatching(/^https:/), '_blank', 'noopener,noreferrer'))
  expect(await outcome).toEqual({ ok: true, kind: 'linked' })
  expect(resumeTelegram()).toBeUndefined()
})

test('linking continues if the phone ends the app while the user is in the messenger', async () => {
  const stop = new AbortController()
  const outcome = linkTelegram('en', { signal: stop.signal, open: async () => true })
  await vi.waitFor(() => expect(usePendingLink.getState().nonce).not.toBeNull())
  const stored = localStorage.getItem('kv.tg')!
  stop.abort()
  await outcome
  // Resetting the store also overwrites its stored entry, so the saved text is put back afterwards
  // and then read again, as after a restart.
  usePendingLink.setState(usePendingLink.getInitialState())
  localStorage.setItem('kv.tg', stored)
  await usePendingLink.persist.rehydrate()
  expect(await resumeTelegram()).toEqual({ ok: true, kind: 'linked' })
  expect(resumeTelegram()).toBeUndefined()
})

test.each([
  ['telegram_already_linked', 'taken'],
  ['telegram_nonce_expired', 'expired'],
])('%s ends it at once', async (error, why) => {
  await answerPoll({ error }, 409)
  expect(await pollTelegram('n', inOneMinute())).toEqual({ ok: false, why })
})

test('a response without a token doesn’t sign in', async () => {
  const { userId } = useSessionStore.getState()
  const on = 'POST /auth/telegram/poll'
  await script('hold', { on, status: 200, body: { status: 'done', user: { id: 7, username: 'sara' } } })
  const stop = new AbortController()
  const outcome = pollTelegram('n', inOneMinute(), stop.signal)
  await script('held', { on })
  // The abort comes while the answer is held. Without a token, that answer is just a failed try,
  // so the loop goes round once more and then notices the abort.
  stop.abort()
  await script('letGo')
  expect(await outcome).toEqual({ ok: false, why: 'cancelled' })
  expect(useSessionStore.getState().userId).toBe(userId)
  // The numeric id 7 must come out as the text '7', and `fresh` as `isNew`.
  await answerPoll({ status: 'done', token: 't', refresh_token: 'r', fresh: true, user: { id: 7, username: 'sara' } })
  expect(await pollTelegram('n', inOneMinute())).toEqual({ ok: true, kind: 'signed-in', isNew: true, userId: '7', username: 'sara' })
})

test('another user who signs in meanwhile isn’t linked', async () => {
  // Enough for all polling requests until then.
  await script('trouble', { on: 'POST /auth/telegram/poll', status: 200, body: { status: 'pending' }, times: 99 })
  const outcome = pollTelegram('n', inOneMinute())
  // Signing in again changes the session id, which the loop compares in each round.
  await signIn()
  expect(await outcome).toEqual({ ok: false, why: 'cancelled' })
})
