/*
 * Runs the link hook and `PendingLink` in a memory router on top of a simulated native shell, then
 * compares the displayed address and the stores. Stores, storage and the shell outlive a single
 * test, so tests that sign in or change the launch link undo that when they finish. Unmounting and
 * starting again stands for a reload while `window.name` is kept, and for a restart of the app
 * once it is emptied. Unless a test replaces it, the launch link leads to `/messages/5`, and tests
 * wait for that address before they send anything else.
 */
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useQuickStartStore } from '#/account/quickStartStore'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { useWantedPhotos } from '#/core/media/shellPhoto'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { useDrafts } from '#/messages/draftsStore'
import { rememberPostList } from '#/posts/feed/openPost'
import { OPENING, resumeInvite } from '#/rewards/invites/followInvite'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { reopenLastPlace } from './lastPlace'
import { PendingLink } from './PendingLink'
import { useDeepLinks } from './useDeepLinks'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins({ App: { getLaunchUrl: { answer: { url: 'kivora://chat/5' } } } }))
})
afterEach(() => {
  // The hook skips a launch link that equals `window.name`. Without this reset, a later test would
  // never reach `/messages/5`.
  window.name = ''
})
OPENING.ms = 100

/**
 * Shows the search as well as the path, because a link to a table differs from the plain game page
 * only there. `PendingLink` is included to open the routes that the hook parks.
 */
function Place() {
  useDeepLinks()
  const { pathname, search } = useLocation()
  return (
    <>
      <p>{pathname + search}</p>
      <PendingLink />
    </>
  )
}
const start = () =>
  render(
    <MemoryRouter>
      <Place />
    </MemoryRouter>,
  )

test('the link that started the app opens once, and not again after a reload', async () => {
  const first = await start()
  await expect.element(first.getByText('/messages/5')).toBeVisible()
  await first.unmount()

  // The router starts at `/`, so that address alone proves nothing. Waiting for another call to
  // the shell makes sure that the second start has got as far as using the plugins.
  const callsBefore = shell.calls.length
  const next = await start()
  await vi.waitFor(() => expect(shell.calls.length).toBeGreaterThan(callsBefore))
  // Without `exact`, the slash would also match any other path.
  await expect.element(next.getByText('/', { exact: true })).toBeVisible()
})

test('a sign-in link that has been answered isn’t opened again when Android restarts the app with it', async () => {
  shell.reply('App', 'getLaunchUrl', { answer: { url: 'kivora://l/token7' } })
  onTestFinished(() => shell.reply('App', 'getLaunchUrl', { answer: { url: 'kivora://chat/5' } }))
  const first = await start()
  await expect.element(first.getByText('/auth/link/token7')).toBeVisible()
  // Must come before the unmount: the hook decides whether the link counts as answered when the
  // sign-in path is left, and asks `hasEntered` at that moment.
  useSessionStore.setState({ userId: '7' })
  onTestFinished(() => void useSessionStore.setState(SIGNED_OUT))
  await first.unmount()

  // Now the name no longer stops the link, so the first round depends on the stored answer.
  window.name = ''
  // The second time, the user has signed out, which restarts the page and removes all entries.
  for (const _ of ['restart', 'sign-out']) {
    const callsBefore = shell.calls.length
    const next = await start()
    await vi.waitFor(() => expect(shell.calls.length).toBeGreaterThan(callsBefore))
    await expect.element(next.getByText('/', { exact: true })).toBeVisible()
    await next.unmount()
    // Removes the stored answer after the first round. In the second, the link is stopped by
    // `window.name`, which the first round has set before it compared the answer.
    localStorage.clear()
  }
})

test('somebody else’s sign-in link, once declined, doesn’t return when Android restarts the app during the user’s own sign-in', async () => {
  shell.reply('App', 'getLaunchUrl', { answer: { url: 'kivora://l/token8' } })
  onTestFinished(() => shell.reply('App', 'getLaunchUrl', { answer: { url: 'kivora://chat/5' } }))
  const first = await start()
  await expect.element(first.getByText('/auth/link/token8')).toBeVisible()
  // Nobody has signed in here, so the path is stored as declined because no requested code is
  // found. The token differs from the one in the test above, so an answer left over from there
  // couldn't stop this link.
  await first.unmount()

  window.name = ''
  const callsBefore = shell.calls.length
  const next = await start()
  await vi.waitFor(() => expect(shell.calls.length).toBeGreaterThan(callsBefore))
  await expect.element(next.getByText('/', { exact: true })).toBeVisible()
})

test('a photo that Android delivers only after a restart reaches the conversation for which it was chosen', async () => {
  // This is what remains of the choice after the restart: the result itself doesn't say for which
  // page the photo was meant.
  useWantedPhotos.setState({ place: '/messages/7' })
  const screen = await start()
  // The launch link has to open first. Otherwise, it could replace the conversation that the photo
  // opens.
  await expect.element(screen.getByText('/messages/5')).toBeVisible()
  // There is no `photos` list, so the data itself is taken as the single photo.
  const data = { webPath: drawnPhoto(30, 40) }
  shell.emit('App', 'appRestoredResult', { pluginId: 'Camera', methodName: 'getPhoto', success: true, data })
  await expect.element(screen.getByText('/messages/7')).toBeVisible()
  // The key 7 comes from the path `/messages/7`, and the size from the drawn picture.
  expect(useDrafts.getState().unchecked[7]).toMatchObject([{ w: 30, h: 40 }])
  expect(useWantedPhotos.getState().place).toBe('')
})

test('a link that arrives while the app runs opens, and its invite code is stored', async () => {
  const screen = await start()
  await expect.element(screen.getByText('/messages/5')).toBeVisible()
  // Even within the first second this link opens, because it differs from the launch link. Nobody
  // has entered yet, so the code is captured instead of being followed at once.
  shell.emit('App', 'appUrlOpen', { url: 'https://kivora.app/g/AB12?ref=XY99' })
  await expect.element(screen.getByText('/game?room=AB12')).toBeVisible()
  expect(useReferralStore.getState()).toMatchObject({ code: 'XY99', source: 'link' })
  onTestFinished(() => void useReferralStore.setState({ code: null, source: null }))
  shell.emit('App', 'appUrlOpen', { url: 'https://elsewhere.example/chat/7' })
  await expect.element(screen.getByText('/game?room=AB12')).toBeVisible()
})

test('a link to a friend’s table opens it after the first steps, and then asks about the friend’s code', async () => {
  const screen = await start()
  await expect.element(screen.getByText('/messages/5')).toBeVisible()
  onTestFinished(() => void useSessionStore.setState(SIGNED_OUT))
  // The guest enters only after the launch link has opened. From here on the first steps can open,
  // so the next link is parked.
  useSessionStore.getState().enterAsGuest('guest7', '7')
  useInviteStore.setState({ hydratedAt: 1, canRedeem: true, code: 'MINE7' })
  shell.emit('App', 'appUrlOpen', { url: 'https://kivora.app/g/AB12?ref=XY99' })
  // The route is parked while the address stays the same, and the code waits separately in
  // `unasked`.
  await vi.waitFor(() => expect(usePendingActionStore.getState().route).toBe('/game?room=AB12'))
  await expect.element(screen.getByText('/messages/5')).toBeVisible()
  // Makes `PendingLink` ready: it takes the parked route, opens it and then calls `resumeInvite`,
  // which leads to the question.
  useQuickStartStore.getState().dismiss()
  await expect.element(screen.getByText('/game?room=AB12')).toBeVisible()
  await vi.waitFor(() => expect(useLinkQuestion.getState().invite).toBe('XY99'))
})

test('a link that waits for the first steps stays when the user signs in to another account there', async () => {
  const screen = await start()
  await expect.element(screen.getByText('/messages/5')).toBeVisible()
  onTestFinished(() => void useSessionStore.setState(SIGNED_OUT))
  const { signIn } = useSessionStore.getState()
  signIn('8', null, null, 'mina')
  // The test before has dismissed the first steps. If they stayed dismissed, the link would open
  // at once instead of waiting.
  useQuickStartStore.getState().reopen()
  shell.emit('App', 'appUrlOpen', { url: 'https://kivora.app/g/CD34' })
  await vi.waitFor(() => expect(usePendingActionStore.getState().route).toBe('/game?room=CD34'))
  // The account changes while the route is still parked. Dismissing first would let `PendingLink`
  // take the route before the change.
  signIn('9', null, null, 'sara')
  useQuickStartStore.getState().dismiss()
  await expect.element(screen.getByText('/game?room=CD34')).toBeVisible()
})

test('if the app ended before it could ask about a friend’s code, it asks after the next start', async () => {
  onTestFinished(() => void useSessionStore.setState(SIGNED_OUT))
  useSessionStore.getState().enterAsGuest('guest7', '7')
  useInviteStore.setState({ hydratedAt: 1, canRedeem: true, code: 'MINE7' })
  // Clears the question that an earlier test may have left, so that `ZW88` can only come from
  // `unasked`.
  useLinkQuestion.setState({ invite: null })
  useReferralStore.setState({ unasked: 'ZW88' })
  resumeInvite()
  await vi.waitFor(() => expect(useLinkQuestion.getState().invite).toBe('ZW88'))
  // The code is used up, so another start doesn't ask again.
  expect(useReferralStore.getState().unasked).toBeNull()
})

test('after Android has ended the app in the background, it opens a harmless page again, but only once', async () => {
  await start()
  // The place is kept from the browser's own address, not from the memory router's, so this one
  // has to be restored.
  const { pathname } = location
  // `reopenLastPlace` does nothing without a session.
  await storeTokens({ token: 'a', refresh_token: 'r' })
  onTestFinished(() => {
    void storeTokens()
    history.replaceState(null, '', pathname)
    Reflect.deleteProperty(document, 'hidden')
  })
  // `hidden` is a read-only getter on the prototype. An own property covers it, and has to be
  // configurable so that it can be defined again and deleted at the end.
  const setHidden = (value: boolean) => {
    Object.defineProperty(document, 'hidden', { configurable: true, value })
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const restart = () => {
    history.replaceState(null, '', '/')
    reopenLastPlace()
    return location.pathname
  }
  // The page with which the app has started has no key.
  rememberPostList('default', { ids: [7, 8], index: 1 })
  // A null key isn't replaced by the default `other`, so the second case has no history state and
  // finds the list under `default`: index 1 gives post 8, although the address says 7. The
  // conversation becomes the list of messages, and the last two paths aren't among those that may
  // reopen.
  for (const [path, place, key = 'other'] of [
    ['/post/7', '/post/7'],
    ['/post/7', '/post/8', null],
    ['/messages/7', '/messages'],
    ['/ludo', '/'],
    ['/auth/link/token7', '/'],
  ]) {
    history.replaceState(key && { key }, '', path)
    setHidden(true)
    // The elements are evaluated in order: the first restart removes the entry, so the second
    // stays at `/`.
    expect([restart(), restart()]).toEqual([place, '/'])
  }
  history.replaceState(null, '', '/post/7')
  setHidden(true)
  // Coming back to the foreground overwrites the place with null, so a later restart has nothing
  // to reopen.
  setHidden(false)
  expect(restart()).toBe('/')
})
