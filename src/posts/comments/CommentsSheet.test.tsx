import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/ui/i18n/locale'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import type { Post } from '../post'
import { demoPostById } from '../samplePosts'
import { CommentsSheet } from './CommentsSheet'
import { useCommentsStore } from './commentsStore'

claimStandIn()

const sample = demoPostById(1)!
/** Of this phone alone, so that its comments come along. */
const post: Post = {
  ...sample,
  id: -7,
  top: Array.from({ length: 330 }, (_, k) => ({ ...sample.top[k % sample.top.length]!, username: `user${k}` })),
}
const nothing = () => {}
const field = () => page.getByRole('textbox', { name: 'Your comment…' })
const rows = () => page.getByRole('dialog', { name: 'Comments' }).element().querySelectorAll('article')

beforeEach(async () => {
  setLocale('en')
  useCommentsStore.setState(useCommentsStore.getInitialState(), true)
  await render(<CommentsSheet post={post} writes onClose={nothing} onProfile={nothing} onAuthor={nothing} />)
  await expect.poll(() => rows().length).toBeGreaterThan(5)
})

test('whoever wants to say something can type at once, and of many comments only those near are drawn', async () => {
  await expect.element(field()).toHaveFocus()
  await userEvent.keyboard('Lovely')
  await expect.element(field()).toHaveValue('Lovely')
  expect(rows().length).toBeLessThan(100)
})

test('who sends a comment with the button by keyboard goes on writing', async () => {
  await userEvent.keyboard('First')
  const send = page.getByRole('button', { name: 'Send', exact: true })
  ;(send.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}Second')
  await expect.element(page.getByText('First', { exact: true })).toBeVisible()
  await expect.element(field()).toHaveValue('Second')
})

test('an answer names whom it answers, once', async () => {
  await userEvent.keyboard('yes')
  const answer = () => page.getByRole('button', { name: 'Reply', exact: true }).first().click()
  await answer()
  await expect.element(field()).toHaveValue('@user0 yes')
  await page.getByRole('button', { name: 'Close', exact: true }).last().click()
  await answer()
  await expect.element(field()).toHaveValue('@user0 yes')
})
