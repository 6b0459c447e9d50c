import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { usePrivacyStore } from '#/account/privacyStore'
import { useProfileStore } from '#/account/profileStore'
import { startProfileSync } from '#/account/profileSync'
import { applyServerSettings, flushSettingsSave } from '#/account/settingsSync'
import { setLocale } from '#/core/i18n/locale'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { apiRequest } from '#/core/net/request/apiClient'
import { sendBeforeLeaving } from '#/core/session/leaving'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { fieldsOf } from '#/lib/readFields'
import { saveDraft } from '#/messages/draftsStore'
import { useMessages } from '#/messages/store/messagesStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { EMPTY_PERSON } from '#/people/person'
import { useCommentsStore } from '#/posts/comments/commentsStore'
import { useDraftsStore } from '#/posts/compose/draftsStore'
import type { MediaItem } from '#/posts/compose/mediaItem'
import { toFrame } from '#/posts/compose/postInput'
import { useUploadJobsStore } from '#/posts/compose/uploadJobsStore'
import { publishPost } from '#/posts/compose/uploadQueue'
import { myPosts } from '#/posts/localPosts.testing'
import { usePostActions } from '#/posts/postActions'
import { AccountSheet } from '#/profile/settings/account/AccountSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { blockUser } from '#/safety/blocks/blockUser'
import { createTicket } from '#/safety/support/ticketsApi'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import '../unsentData'

// Replaced so that nothing can restart the page in which the test itself runs.
vi.mock('#/core/session/restartApp', () => ({ restartApp: vi.fn() }))

const { post, script } = claimStandIn()
const PHOTO: MediaItem = { id: 'a', kind: 'photo', cover: drawnPhoto(80, 100) }
const SARA = { id: 1, username: 'sara', name: 'Sara', avatar: '', fallback: '', gold: false, seal: null }

async function createNewcomer(): Promise<number> {
  // A random device id makes each call a different guest.
  return (await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()).user.id
}

/**
 * Resolves when the post is queued, not when it's uploaded, so the test has to poll the job's
 * phase.
 */
async function publish(caption: string): Promise<void> {
  publishPost({ author: EMPTY_PERSON, frames: [await toFrame(PHOTO, true, undefined)], caption, tags: [] })
}

test('unsent data of every kind is sent before leaving, and the rest is listed', async () => {
  setLocale('en')
  const identity = { channel: 'email', value: 'sara@example.com' } as const
  await requestOtp(identity)
  expect(await verifyOtp(identity, '12345')).toMatchObject({ ok: true })
  const { user } = fieldsOf(await apiRequest('/me'))
  applyServerSettings(fieldsOf(fieldsOf(user).settings), performance.now())
  // Settings that the account lacks are sent at once.
  await flushSettingsSave()
  startProfileSync()
  // One of them gets a message, the other is blocked.
  const [friend, stranger] = [await createNewcomer(), await createNewcomer()]
  const { id: chat } = await openThreadWith(friend)
  await publish('First')
  // The first post has to be finished while the server still works, because the like and the
  // comment below need its id.
  await expect.poll(() => useUploadJobsStore.getState().jobs.map(({ phase }) => phase)).toEqual(['done'])
  const [first] = myPosts()

  const silent = [
    'POST /conversations/:id/messages',
    'POST /blocks',
    'PATCH /me/settings',
    'PATCH /me/profile',
    'POST /posts',
    'POST /comments',
    'POST /games/cosmetics',
  ]
  // Status 503 means that the server is unavailable for now, so the data stays queued for another
  // attempt. A thousand failures outlast the retries during this test.
  for (const on of [...silent, 'POST /posts/:id/like', 'POST /me/tickets']) await script('trouble', { on, status: 503, times: 1000 })
  useMessages.getState().send(chat!, 'On my way')
  blockUser(stranger)
  // The like is what the alert counts as "1 other change".
  usePostActions.getState().like(first!.id, false)
  usePrivacyStore.getState().setPaused(true)
  useProfileStore.getState().setBio('I like tea')
  await publish('Second')
  useCommentsStore.getState().write(first!.id, { body: 'Thanks', parent: null, author: SARA })
  // Not awaited, since the request can't succeed before the troubles end.
  void createTicket({ category: 'other', subject: 'A question', body: 'Where is it?' }, 'tap')
  // The balance is set on the phone only, and covers the price of 900 coins.
  useWalletStore.setState({ coins: 1000 })
  useWalletStore.getState().buyAvatar('av-27', 900, 'coin')
  // This text and the post draft below are unfinished, so leaving has nothing to send for them.
  // They are the two entries that remain at the end.
  saveDraft(chat!, 'And then')
  await useDraftsStore.getState().save({ id: 'd1', at: 1, items: [PHOTO], caption: '', tags: [] })

  await render(<AccountSheet open onClose={() => {}} />, { wrapper: MemoryRouter })
  const pressSignOut = () => page.getByRole('button', { name: /^Sign out This phone/ }).click()
  await pressSignOut()
  await expect.element(page.getByRole('button', { name: 'Leave anyway' })).toBeEnabled()
  // Takes the last alert, as the page may show more than one.
  const getAlertText = () => page.getByRole('alert').last().element().textContent
  for (const thing of [
    '1 unsent message',
    '1 block or report',
    '1 purchase',
    '1 other change',
    '1 setting',
    '1 profile change',
    '1 post on its way',
    '1 unsent comment',
    '1 message to support',
    '1 unfinished message',
    '1 post draft',
  ])
    expect(getAlertText()).toContain(thing)

  await page.getByRole('button', { name: 'Cancel' }).click()
  // From here on, requests succeed. The poll below calls `sendBeforeLeaving` again and again until
  // its result has shrunk from eleven entries to the two drafts.
  await script('endTroubles')
  // Leaving is delayed by some seconds only, and sending this much may take longer.
  await expect.poll(() => sendBeforeLeaving()).toHaveLength(2)
  await pressSignOut()
  await expect.element(page.getByRole('button', { name: 'Leave anyway' })).toBeEnabled()
  // `textContent` joins the items of the list without spaces, hence the missing gaps.
  expect(getAlertText()).toBe('These may be only on this phone. Leaving deletes them:1 unfinished message1 post draft')
  // An entry could also vanish from the list without being sent, so the block is looked up on the
  // server.
  expect(fieldsOf(await apiRequest('/me/blocks')).blocked).toEqual([stranger])
})
