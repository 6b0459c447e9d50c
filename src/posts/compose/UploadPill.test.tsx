import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { DAY, SECOND } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { EMPTY_PERSON } from '#/people/person'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { myPosts } from '../localPosts.testing'
import { MyPostsPage } from '../page/MyPostsPage'
import { postLink } from '../page/sharing'
import { useDraftsStore } from './draftsStore'
import { UploadPill } from './UploadPill'
import { useUploadJobsStore } from './uploadJobsStore'
import { publishPost, resumeUploads } from './uploadQueue'

const { signIn, script } = claimStandIn()
const cover = drawnPhoto(80, 100)
beforeEach(async () => {
  setLocale('en')
  await signIn()
  await render(
    <MemoryRouter>
      <MyPostsPage />
      <div className="fixed inset-x-0 bottom-0 z-10">
        <UploadPill />
      </div>
    </MemoryRouter>,
  )
})

const publish = (caption: string) => publishPost({ author: EMPTY_PERSON, frames: [{ cover }], caption, tags: [] })
const tile = (name: string) => page.getByRole('button', { name, exact: true })

test('an unsent post isn’t shown as published, neither here nor among the user’s own posts', async () => {
  // The app would send it again by itself, or because a busy server seemed to be gone.
  for (const seconds of [2, 8]) withoutTimeout(seconds * SECOND)
  await script('trouble', { on: 'POST /posts', status: 500 })
  publish('one')
  await expect.element(page.getByRole('button', { name: 'May be sent: It goes out again by itself' })).toBeVisible()
  publish('two')
  await expect.element(tile('May be sent Open one')).toHaveTextContent('May be sent')
  await expect.element(tile('Open two')).toHaveTextContent('0')
  // The link becomes valid once the post has its id, even where the post was opened before.
  const { id } = myPosts().find(({ caption }) => caption === 'one')!
  expect(postLink(id)).toMatch(/-\d+$/)
  await page.getByRole('button', { name: 'May be sent: It goes out again by itself' }).click()
  await expect.element(tile('Open one')).toBeVisible()
  await expect.poll(() => postLink(id)).toMatch(/\/p\/\d+$/)
})

test('a post from days ago that may have arrived isn’t called unsent', async () => {
  for (const seconds of [2, 8]) withoutTimeout(seconds * SECOND)
  await script('trouble', { on: 'POST /posts', status: 500 })
  publish('one')
  await expect.element(page.getByRole('button', { name: 'May be sent: It goes out again by itself' })).toBeVisible()
  useUploadJobsStore.setState(({ jobs }) => ({ jobs: jobs.map((job) => ({ ...job, at: job.at - 2 * DAY })) }))
  await resumeUploads()
  await expect.element(page.getByRole('button', { name: 'May be sent: Tap to try again' })).toBeVisible()
})

test.each([
  ['refused', 'trouble', { status: 422 }, /It wasn’t accepted/],
  ['taken for a duplicate', 'trouble', { status: 409, body: { error: 'duplicate' } }, /You’ve posted these before/],
  ['still on its way', 'hold', {}, /Publishing/],
] as const)('a post that is %s becomes a draft if the user wants to change it', async (_, trouble, how, state) => {
  await script(trouble, { on: 'POST /posts', ...how })
  publish('one')
  await expect.element(page.getByRole('button', { name: state })).toBeVisible()
  await page.getByRole('button', { name: 'Give up this post' }).click()
  await page.getByRole('button', { name: 'Keep as a draft' }).click()
  await expect.poll(() => useDraftsStore.getState().drafts).toMatchObject([{ caption: 'one', items: [{ kind: 'photo', cover }] }])
  await script('letGo')
  await expect.poll(() => myPosts().length).toBe(0)
})

test('pictures that are too large together become a draft, because sending them again can’t help', async () => {
  await script('trouble', { on: 'POST /posts', status: 413 })
  publish('one')
  await page.getByRole('button', { name: 'Not sent: Keep as a draft' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Keep as a draft' }).click()
  await expect.poll(() => useDraftsStore.getState().drafts).toMatchObject([{ caption: 'one' }])
  await expect.poll(myPosts).toEqual([])
})

test('while a post that doesn’t fit on the phone is being sent, the user is asked to keep the app open', async () => {
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  onTestFinished(() => full.mockRestore())
  await script('hold', { on: 'POST /posts' })
  publish('one')
  await expect.element(page.getByRole('button', { name: /Keep the app open/ })).toBeVisible()
  await script('letGo')
  await expect.element(page.getByRole('button', { name: 'Published: Tap to see it' })).toBeVisible()
})

test('a post that was published in the background is still announced when the user returns', async () => {
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => {
    vi.useRealTimers()
    isHidden.mockRestore()
  })
  publish('one')
  // The notice about the previous test's post may still be disappearing.
  await expect.poll(() => useUploadJobsStore.getState().jobs[0]?.phase).toBe('done')
  const pill = page.getByRole('button', { name: 'Published: Tap to see it' })
  await expect.element(pill).toBeVisible()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(useUploadJobsStore.getState().jobs).toHaveLength(1)
  isHidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(useUploadJobsStore.getState().jobs).toEqual([])
})

test.each([
  ['is deleted all the same', 'Delete post', 0],
  // It can be edited where it is.
  ['isn’t taken back to change it', 'Keep as a draft', 1],
])('a post that was published while the user was asked %s', async (_, answer, left) => {
  await script('hold', { on: 'POST /posts' })
  publish('one')
  await page.getByRole('button', { name: 'Give up this post' }).click()
  await script('letGo')
  // The pill has gone.
  await expect.poll(() => useUploadJobsStore.getState().jobs[0]?.phase).toBe('done')
  useUploadJobsStore.setState({ jobs: [] })
  await page.getByRole('button', { name: answer }).click()
  await expect.poll(() => myPosts().length).toBe(left)
  expect(useDraftsStore.getState().drafts).toEqual([])
})

test('a post is given up only after a confirmation, and then it is gone', async () => {
  await script('hold', { on: 'POST /posts' })
  publish('one')
  const drop = page.getByRole('button', { name: 'Give up this post' })
  await drop.click()
  await userEvent.keyboard('{Escape}')
  expect(useUploadJobsStore.getState().jobs).toHaveLength(1)
  await drop.click()
  await page.getByRole('button', { name: 'Delete post' }).click()
  await expect.element(page.getByRole('region', { name: 'Post on its way' })).toHaveTextContent('Deleting')
  await expect.element(tile('Deleting Open one')).toBeVisible()
  await script('letGo')
  await expect.poll(() => [useUploadJobsStore.getState().jobs, myPosts()]).toEqual([[], []])
})
