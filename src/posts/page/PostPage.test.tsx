import { MemoryRouter, Route, Routes } from 'react-router'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { buildSettings } from '#/core/build/buildSettings'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { useBlocksStore } from '#/people/blocksStore'
import { useNavigate } from '#/ui/navigation/useNavigate'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { changeCommentDraft } from '../comments/commentDrafts'
import { addLocalPost } from '../compose/addLocalPost'
import { useExploreFeedStore } from '../feed/exploreFeed'
import { openPostInList } from '../feed/openPost'
import { findPost, renewKnownPost } from '../loadPost'
import { useLocalPosts } from '../localPosts'
import { flushPostViews, queuePostView } from '../postViewBeacon'
import { usePostViewsStore } from '../postViewsStore'
import { PostPage } from './PostPage'

const { signIn, post: call } = claimStandIn()
let id: number

/** Another user, who reacts to the post. */
async function stranger() {
  const { user, token } = await (await call('auth/guest', { device_id: crypto.randomUUID() })).json()
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const does = async (path: string, json = {}) => {
    const reply = await fetch(`${buildSettings.apiRoot}${path}`, { method: 'POST', headers, body: JSON.stringify(json) })
    return numberOf(fieldsOf(fieldsOf(await reply.json()).data).id) ?? 0
  }
  return { id: numberOf(user.id)!, does }
}
let sara: Awaited<ReturnType<typeof stranger>>

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
  sara = await stranger()
})
beforeEach(async () => {
  await signIn()
  id = await postJson('/posts', { kind: 'text', caption: 'Good morning' })
})

const postJson = async (path: string, json: object) =>
  numberOf(fieldsOf(fieldsOf(await apiRequest(path, { method: 'POST', json, fireAndForget: true })).data).id)!

let go: ReturnType<typeof useNavigate>
function Way() {
  'use no memo' // It assigns variables of the test.
  go = useNavigate()
  return null
}
const renderPage = (path: string) =>
  render(
    <MemoryRouter initialEntries={[path]}>
      <Way />
      <Routes>
        <Route path="/post/:id" element={<PostPage id={id} />} />
        <Route path="*" element={<output>elsewhere</output>} />
      </Routes>
    </MemoryRouter>,
  )
const likes = () => page.getByRole('button', { name: 'Like', exact: true }).first()

test('a post that was loaded long ago is shown in its current state', async () => {
  await findPost(id)
  await sara.does(`/posts/${id}/like`)
  await renderPage(`/post/${id}`)
  await expect.element(likes()).toHaveTextContent('1')
})

test('an archived post can’t be shared, because nobody else could open it', async () => {
  await apiRequest(`/posts/${id}`, { method: 'PATCH', json: { state: 'archived' }, fireAndForget: true })
  await renderPage(`/post/${id}`)
  await expect.element(likes()).toBeEnabled()
  await expect.element(page.getByRole('button', { name: 'Share', exact: true }).first()).toBeDisabled()
})

test('the list of likes grows while it is open', async () => {
  await sara.does(`/posts/${id}/like`)
  await renderPage(`/post/${id}`)
  await page.getByRole('button', { name: /liked this/ }).click()
  const sheet = page.getByRole('dialog')
  const people = () => sheet.getByRole('button', { name: 'Follow' }).elements()
  await expect.poll(people).toHaveLength(1)
  await (await stranger()).does(`/posts/${id}/like`)
  await renewKnownPost(id)
  await expect.poll(people).toHaveLength(2)
  await expect.element(sheet.getByRole('heading')).toHaveTextContent('2 likes')
})

test('after the first like, the post says who likes it', async () => {
  await renderPage(`/post/${id}`)
  await likes().click()
  await expect.element(page.getByRole('button', { name: /liked this/ })).toBeVisible()
})

test('a post that was deleted since then says so', async () => {
  await findPost(id)
  await apiRequest(`/posts/${id}`, { method: 'DELETE', fireAndForget: true })
  await renderPage(`/post/${id}`)
  await expect.element(page.getByText('This post is no longer available')).toBeVisible()
  await expect.element(page.getByText('elsewhere')).not.toBeInTheDocument()
})

test('the notification of a reply leads to that reply and lets the user answer it, even if the post is already open', async () => {
  const commentId = await postJson('/comments', { post_id: id, body: 'Who knows this place?' })
  for (let k = 0; k < 9; k++) await sara.does('/comments', { post_id: id, body: `An answer ${k}`, parent_id: commentId })
  for (let k = 0; k < 26; k++) await sara.does('/comments', { post_id: id, body: `Lovely ${k}` })
  await renderPage(`/post/${id}`)
  await expect.element(likes()).toBeVisible()
  await go(`/post/${id}?c=1&comment=${commentId}&by=${sara.id}`)
  await expect.element(page.getByText('Who knows this place?')).toBeInTheDocument()
  await expect.element(page.getByText('An answer 8')).toBeInViewport()
  await expect.element(page.getByText('Replying to')).toBeVisible()
})

test('the notification of a comment leaves a comment that the user has begun as it is', async () => {
  const commentId = await postJson('/comments', { post_id: id, body: 'Who knows this place?' })
  await sara.does('/comments', { post_id: id, body: 'An answer', parent_id: commentId })
  changeCommentDraft(id, { text: 'Thank you all' })
  await renderPage(`/post/${id}?c=1&comment=${commentId}&by=${sara.id}`)
  await expect.element(page.getByText('An answer')).toBeInViewport()
  await expect.element(page.getByRole('textbox')).toHaveValue('Thank you all')
})

test('at the end of a list whose next page fails, it loads when the connection returns, even if it had returned before the failure', async () => {
  const next = await sara.does('/posts', { kind: 'text', caption: 'Good evening' })
  await findPost(next)
  const loadMore = vi.fn(async () => [id, next])
  let fail = (_: number[]) => {}
  const failing = new Promise<number[]>((resolve) => {
    fail = resolve
  })
  loadMore.mockReturnValueOnce(failing)
  await renderPage('/')
  openPostInList(go, [(await findPost(id))!], 0, loadMore)
  await expect.element(likes()).toBeVisible()
  expect(loadMore).not.toHaveBeenCalled()
  dispatchEvent(new Event('online'))
  await expect.poll(() => loadMore.mock.calls).toHaveLength(1)
  dispatchEvent(new Event('online'))
  fail([id])
  await expect.poll(() => document.querySelectorAll('.reels-page')).toHaveLength(2)
})

test('the comments are still open when the user returns from a commenter’s profile', async () => {
  await sara.does('/comments', { post_id: id, body: 'Ask me' })
  await renderPage(`/post/${id}`)
  await page.getByRole('button', { name: 'Comment', exact: true }).click()
  await expect.element(page.getByText('Ask me')).toBeVisible()
  await go(`/u/${sara.id}`)
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  await go(-1)
  await expect.element(page.getByText('Ask me')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('Ask me')).not.toBeInTheDocument()
  await go(`/u/${sara.id}`)
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  await go(-1)
  await expect.element(likes()).toBeVisible()
  await expect.element(page.getByText('Ask me')).not.toBeInTheDocument()
})

test('a user who has come for a comment and swiped on returns from a profile to the post that they left', async () => {
  await postJson('/posts', { kind: 'text', caption: 'Good evening' })
  await renderPage(`/post/${id}?c=1`)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  const strip = () => document.querySelector('.reels-strip')
  await expect.poll(() => strip()?.childElementCount).toBeGreaterThan(1)
  strip()!.scrollTo({ top: strip()!.clientHeight, behavior: 'instant' })
  // Otherwise, the app notices it only in the next frame.
  strip()!.dispatchEvent(new Event('scrollend'))
  await expect.element(page.getByText('Good evening')).toBeInViewport()
  await go(`/u/${sara.id}`)
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  await go(-1)
  await expect.element(page.getByText('Good evening')).toBeInViewport()
})

test('a person’s comments disappear when the user blocks them', async () => {
  await sara.does('/comments', { post_id: id, body: 'You again' })
  await renderPage(`/post/${id}?c=1`)
  await expect.element(page.getByText('You again')).toBeVisible()
  useBlocksStore.getState().block(sara.id)
  await expect.element(page.getByText('You again')).not.toBeInTheDocument()
})

test('muting the author of an open post hides their others, which still open from their profile', async () => {
  const ids = [await sara.does('/posts', { kind: 'text', caption: 'One' }), await sara.does('/posts', { kind: 'text', caption: 'Two' })]
  const posts = await Promise.all(ids.map(async (each) => (await findPost(each))!))
  id = ids[0]!
  const shown = () => document.querySelectorAll('.reels-page')
  await renderPage('/')
  openPostInList(go, posts, 0)
  await expect.poll(shown).toHaveLength(2)
  useBlocksStore.getState().mute(sara.id)
  await expect.poll(shown).toHaveLength(1)
  await go(-1)
  openPostInList(go, posts, 0)
  await expect.poll(shown).toHaveLength(2)
})

test('the page of a post closes when its author is blocked', async () => {
  id = await sara.does('/posts', { kind: 'text', caption: 'Good evening' })
  // Otherwise, the page goes on with related posts.
  useExploreFeedStore.setState({ blocks: [] })
  await renderPage(`/post/${id}`)
  await expect.element(page.getByText('Good evening')).toBeVisible()
  useBlocksStore.getState().block(sara.id)
  await expect.element(page.getByText('elsewhere')).toBeVisible()
})

test('blocking the author in a report is confirmed before the page closes', async () => {
  id = await sara.does('/posts', { kind: 'text', caption: 'Good evening' })
  useExploreFeedStore.setState({ blocks: [] })
  await renderPage(`/post/${id}`)
  await page.getByRole('button', { name: 'More', exact: true }).click()
  await page.getByRole('button', { name: /^Block / }).click()
  await expect.element(page.getByRole('heading', { name: 'Blocked' })).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click()
  await expect.element(page.getByText('elsewhere')).toBeVisible()
})

test('views that arrive while their list is open count as new, except for the user’s own', async () => {
  usePostViewsStore.getState().addUnknownPosts([{ id, views: 0 }])
  await renderPage(`/post/${id}`)
  await page.getByRole('button', { name: /^\d views?$/ }).click()
  const sheet = page.getByRole('dialog')
  queuePostView(id)
  flushPostViews()
  // The next record of the post has the user's own view.
  await expect.poll(() => usePostViewsStore.getState().seen[id]).toBe(1)
  await sara.does('/posts/views', { ids: [id] })
  await renewKnownPost(id)
  await expect.element(sheet).toHaveTextContent('All views2New+1')
})

test('views are reported when the user closes the post, so that the missions count them', async () => {
  usePostViewsStore.getState().addUnknownPosts([{ id, views: 0 }])
  const { unmount } = await renderPage(`/post/${id}`)
  await expect.element(likes()).toBeEnabled()
  queuePostView(id)
  await unmount()
  await expect.poll(() => usePostViewsStore.getState().seen[id]).toBe(1)
})

test('a post that is still being uploaded accepts no likes, comments or votes, because they would be lost', async () => {
  const real = (await findPost(id))!
  const ask = { question: 'Which way?', options: ['Left', 'Right'] }
  const local = addLocalPost({ author: real.author, frames: [{ cover: real.art }], caption: '', tags: [], ask })
  id = local.id
  await renderPage(`/post/${id}`)
  const offered = [likes(), ...['Comment', 'What do you think?', 'Which way?'].map((name) => page.getByRole('button', { name }).first())]
  for (const button of offered) await expect.element(button).toBeDisabled()
  useLocalPosts.getState().replace(local.id, { ...local, id: real.id })
  for (const button of offered) await expect.element(button).toBeEnabled()
})
