import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { apiRequest } from '#/core/net/apiClient'
import { countFormDrafts } from '#/lib/formDrafts'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { setLocale } from '#/ui/i18n/locale'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { renewPost } from '../loadPost'
import { deletePost } from '../ownPosts'
import { PostEditorScreen } from './PostEditor'

const { signIn } = claimStandIn()
const caption = page.getByRole('textbox', { name: 'Say something…' })
const button = (name: string) => page.getByRole('button', { name })
let id: number
beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const reply = await apiRequest('/posts', { method: 'POST', json: { kind: 'text', caption: 'Good morning' }, mayBeLost: true })
  id = numberOf(fieldsOf(fieldsOf(reply).data).id)!
})

/** Opens the editor, as at a new start of the app. */
async function edit(text?: string) {
  const { unmount } = await render(<PostEditorScreen id={id} />, { wrapper: MemoryRouter })
  await expect.element(caption).toBeVisible()
  if (text !== undefined) await caption.fill(text)
  return unmount
}

test('an edited caption that wasn’t saved returns, until it is saved', async () => {
  const end = await edit('Good evening')
  await end()
  const endAgain = await edit()
  await expect.element(caption).toHaveValue('Good evening')
  await button('Save changes').click()
  await expect.poll(countFormDrafts).toBe(0)
  await endAgain()
  await edit()
  await expect.element(caption).toHaveValue('Good evening')
  await expect.element(button('Nothing changed yet')).toBeDisabled()
})

test.each<[string, () => Promise<unknown>]>([
  [
    'the user discards it',
    async () => {
      await button('Back').click()
      await button('Leave').click()
    },
  ],
  ['the user restores the published text', () => caption.fill('Good morning ')],
  ['the user empties it', () => caption.fill('')],
  ['its post is deleted', async () => deletePost((await renewPost(id))!)],
])('a caption is no draft any more once %s', async (_, act) => {
  await edit('Good evening')
  expect(countFormDrafts()).toBe(1)
  await act()
  await expect.poll(countFormDrafts).toBe(0)
})

test('an unsaved caption returns as a change, even if another one was published on another phone', async () => {
  const end = await edit('Good evening')
  await end()
  await apiRequest(`/posts/${id}`, { method: 'PATCH', json: { caption: 'Good night' }, mayBeLost: true })
  await renewPost(id)
  await edit()
  await expect.element(caption).toHaveValue('Good evening')
  await expect.element(button('Save changes')).toBeEnabled()
})
