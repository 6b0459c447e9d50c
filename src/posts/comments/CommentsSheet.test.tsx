import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useAccountStore } from '#/core/access/accountStore'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { useBlocksStore } from '#/people/blocksStore'
import { scrollerOf } from '#/ui/kit/scrolling/scrollerOf'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import type { Post } from '../post'
import { demoPostById } from '../samplePosts'
import { CommentsSheet } from './CommentsSheet'
import { useCommentDrafts, writtenCommentDrafts } from './commentDrafts'
import { useCommentsStore } from './commentsStore'
import { reportComment } from './reportedComments'

const { signIn, script } = claimStandIn()

const sample = demoPostById(1)!
/** A post that exists only on this phone, so that it brings its own comments. */
const post: Post = {
  ...sample,
  id: -7,
  top: Array.from({ length: 330 }, (_, k) => ({ ...sample.top[k % sample.top.length]!, username: `user${k}` })),
}
const noop = () => {}
const field = () => page.getByRole('textbox', { name: 'Your comment…' })
const rows = () => page.getByRole('dialog', { name: 'Comments' }).element().querySelectorAll('article')

const sheetOf = (of: Post) => <CommentsSheet post={of} writes onClose={noop} onProfile={noop} onAuthor={noop} onGo={noop} />
let sheet: Awaited<ReturnType<typeof render>>

beforeEach(async () => {
  setLocale('en')
  useCommentsStore.setState(useCommentsStore.getInitialState(), true)
  useCommentDrafts.setState({ drafts: [] })
  sheet = await render(sheetOf(post))
  await expect.poll(() => rows().length).toBeGreaterThan(5)
  // Text that is typed before the field has the focus is lost.
  await expect.element(field()).toHaveFocus()
})

test('the user can type at once, and of many comments only the nearest are rendered', async () => {
  await userEvent.keyboard('Lovely')
  await expect.element(field()).toHaveValue('Lovely')
  expect(rows().length).toBeLessThan(100)
})

test('after the send button was pressed by keyboard, the user can go on writing', async () => {
  await userEvent.keyboard('First')
  const send = page.getByRole('button', { name: 'Send', exact: true })
  ;(send.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}Second')
  await expect.element(page.getByText('First', { exact: true })).toBeVisible()
  await expect.element(field()).toHaveValue('Second')
})

test('a comment can be reported without a long press', async () => {
  await page.getByRole('button', { name: 'More', exact: true }).first().click()
  await expect.element(page.getByRole('button', { name: 'Report' })).toBeVisible()
})

test('a user who may not comment learns it before they write', async () => {
  const sanction = { id: 1, scope: 'comment', reason: 'spam', startsAt: 0, endsAt: null }
  useAccountStore.setState({ sanctions: [sanction] })
  onTestFinished(() => void useAccountStore.setState({ sanctions: [] }))
  await expect.element(page.getByText('Commenting is off for you')).toBeVisible()
})

test('a reply starts with the name of the other person, only once', async () => {
  await userEvent.keyboard('yes')
  const clickReply = () => page.getByRole('button', { name: 'Reply', exact: true }).first().click()
  await clickReply()
  await expect.element(field()).toHaveValue('@user0 yes')
  await page.getByRole('button', { name: 'Close', exact: true }).last().click()
  await expect.element(field()).toHaveValue('yes')
  await clickReply()
  await expect.element(field()).toHaveValue('@user0 yes')
})

test('a half-written reply is still there when the comments are opened again, but a reply without any text isn’t', async () => {
  const clickReply = () => page.getByRole('button', { name: 'Reply', exact: true }).first().click()
  await clickReply()
  await expect.element(field()).toHaveValue('@user0 ')
  expect(writtenCommentDrafts()).toBe(0)
  await sheet.unmount()
  sheet = await render(sheetOf(post))
  await expect.element(field()).toHaveValue('')

  await clickReply()
  await expect.element(field()).toHaveFocus()
  await userEvent.keyboard('{End}so tr')
  await sheet.unmount()
  expect(localStorage.getItem('kv.comments.drafts')).toContain('@user0 so tr')
  sheet = await render(sheetOf(post))
  await expect.element(field()).toHaveValue('@user0 so tr')
  await expect.element(field()).toHaveFocus()
  await userEvent.keyboard('{End}ue{Enter}')
  await expect.element(field()).toHaveValue('')
  const { by } = useCommentsStore.getState().threads[post.id]!
  expect(Object.values(by).find((line) => line?.body === '@user0 so true')?.parent).toBe(
    Object.values(by).find((line) => line?.author.username === 'user0')?.id,
  )
  await expect.element(page.getByText('so true')).toBeInViewport()
})

/** Creates something on the server and returns its id. */
const postJson = async (path: string, json: object) =>
  numberOf(fieldsOf(fieldsOf(await apiRequest(path, { method: 'POST', json, fireAndForget: true })).data).id)!

test('the replies to a deleted comment can still be read', async () => {
  await signIn()
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  const gone = await postJson('/comments', { post_id: id, body: 'Where is it?' })
  await postJson('/comments', { post_id: id, parent_id: gone, body: 'By the river' })
  await apiRequest(`/comments/${gone}`, { method: 'DELETE', fireAndForget: true })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 1 }))
  await expect.element(page.getByText('By the river')).toBeVisible()
  await expect.element(page.getByText('Where is it?')).not.toBeInTheDocument()
})

test('under their own post, the user blocks somebody and deletes the comment at once, which leaves no line above the others', async () => {
  const me = Number(await signIn())
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  const friendly = await postJson('/comments', { post_id: id, body: 'Lovely' })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 2, author: { ...post.author, id: me } }))
  await expect.element(page.getByText('Lovely')).toBeVisible()
  const { by } = useCommentsStore.getState().threads[id]!
  const rude = {
    ...by[friendly]!,
    id: 99_999,
    body: 'Rude words',
    mine: false,
    author: { ...by[friendly]!.author, id: 77_777, name: 'Omid' },
  }
  useCommentsStore.setState(({ threads }) => ({
    threads: { ...threads, [id]: { ...threads[id]!, by: { ...by, [rude.id]: rude }, ids: [rude.id, friendly] } },
  }))
  onTestFinished(() => void useBlocksStore.setState({ ids: [] }))
  await page.getByRole('button', { name: 'More', exact: true }).first().click()
  await page.getByRole('button', { name: 'Block and delete comment' }).click()
  await page.getByRole('button', { name: 'Block', exact: true }).click()
  await expect.poll(() => useBlocksStore.getState().ids).toEqual([77_777])
  await expect.poll(() => [...rows()].map((row) => row.textContent)).toEqual([expect.stringContaining('Lovely')])
})

test('a new reply comes into view below the earlier ones, also if the user began it at an earlier visit', async () => {
  await signIn()
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  const answered = await postJson('/comments', { post_id: id, body: 'Where is it?' })
  for (let k = 0; k < 12; k++) await postJson('/comments', { post_id: id, parent_id: answered, body: `Reply ${k}` })
  for (let k = 0; k < 30; k++) await postJson('/comments', { post_id: id, body: `Comment ${k}` })
  useCommentDrafts.setState({
    drafts: [{ post: id, text: 'By the river', gif: null, answered: { id: answered, username: 'sara', name: 'Sara' } }],
  })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 43 }))
  await expect.element(page.getByText('Reply 11')).toBeInTheDocument()
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await expect.element(page.getByText('By the river')).toBeInViewport()
})

test('a reply that couldn’t be sent is shown although the other replies are closed', async () => {
  await signIn()
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  const answered = await postJson('/comments', { post_id: id, body: 'Where is it?' })
  await postJson('/comments', { post_id: id, parent_id: answered, body: 'In town' })
  await script('trouble', { on: 'POST /comments', status: 403 })
  const author = { id: 0, name: '', username: 'me', avatar: '', fallback: '', gold: false, seal: null }
  useCommentsStore.getState().write(id, { body: 'By the river', parent: answered, author })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 2 }))
  await expect.element(page.getByText('By the river')).toBeVisible()
  await expect.element(page.getByRole('button', { name: '1 reply' })).toBeVisible()
  await expect.element(page.getByText('In town')).not.toBeInTheDocument()
})

test('a reported comment stays under the user’s own post, without its text, so that they can delete it', async () => {
  const me = Number(await signIn())
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  const rude = await postJson('/comments', { post_id: id, body: 'Rude words' })
  reportComment(id, rude, ['rude'], '')
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 1, author: { ...post.author, id: me } }))
  const remove = page.getByRole('button', { name: 'Delete this comment' })
  await expect.element(remove).toBeVisible()
  await expect.element(page.getByText('Rude words')).not.toBeInTheDocument()
  await remove.click()
  await expect.element(remove).not.toBeInTheDocument()
})

test('if the comments failed to load, a new one appears above the error', async () => {
  await signIn()
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  await script('trouble', { on: 'GET /posts/:id/comments', status: 503, times: 99 })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 1 }))
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  await field().fill('Lovely')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  const top = (locator: typeof again) => locator.element().getBoundingClientRect().top
  await expect.element(page.getByText('Lovely')).toBeVisible()
  expect(top(page.getByText('Lovely'))).toBeLessThan(top(again))
  await script('endTroubles')
})

test('a sheet that was left open shows new comments when the user returns', async () => {
  await signIn()
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  await postJson('/comments', { post_id: id, body: 'In the evening' })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 1 }))
  await expect.element(page.getByText('In the evening')).toBeVisible()
  await postJson('/comments', { post_id: id, body: 'Overnight' })
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(page.getByText('Overnight')).toBeVisible()
})

test.each([
  ['cut off', -20],
  ['whole', 20],
])('comments that the user is reading stay in place when new ones arrive above them (first row %s)', async (_, place) => {
  await signIn()
  const id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
  for (let k = 0; k < 24; k++) await postJson('/comments', { post_id: id, body: `Comment ${k}` })
  await sheet.rerender(sheetOf({ ...post, id, top: [], comments: 24 }))
  // The twelfth row is rendered anew, because rows are grouped by twelve.
  const row = () => page.getByText('Comment 12', { exact: true }).element().closest('[data-comment]')!
  await expect.element(page.getByText('Comment 0', { exact: true })).toBeInTheDocument()
  const list = scrollerOf(row())!
  const top = () => row().getBoundingClientRect().top - list.getBoundingClientRect().top
  list.scrollTop += top() - place
  const before = top()
  await postJson('/comments', { post_id: id, body: 'New' })
  await useCommentsStore.getState().refreshLoaded(id)
  await expect.element(page.getByText('New', { exact: true })).toBeInTheDocument()
  await expect.poll(top).toBeCloseTo(before, 0)
})
