import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { serverNow } from '#/core/clock/serverClock'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { imageBlob } from '#/core/media/imageBlob'
import { apiRequest, apiUpload } from '#/core/net/request/apiClient'
import { countFormDrafts } from '#/core/storage/formDrafts'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { EMPTY_PERSON } from '#/people/person'
import { handleBack } from '#/ui/navigation/backStack'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { renewPost } from '../loadPost'
import { PostEditorScreen } from './PostEditor'
import { deletePost } from './uploadQueue'

vi.mock('#/safety/screening/screenMedia', () => ({
  warmScreening: () => {},
  screenPhoto: async () => ({ level: 'explicit', score: 1 }),
  screenVideo: async () => ({ level: 'unknown', score: 0 }),
}))

const { signIn, script } = claimStandIn()
const caption = page.getByRole('textbox', { name: 'Say something…' })
const button = (name: string) => page.getByRole('button', { name })
let id: number
beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const reply = await apiRequest('/posts', { method: 'POST', json: { kind: 'text', caption: 'Good morning' }, fireAndForget: true })
  id = numberOf(fieldsOf(fieldsOf(reply).data).id)!
})

/** Opens the editor, as at a new start of the app. */
async function openEditor(text?: string) {
  const { unmount } = await render(<PostEditorScreen id={id} />, { wrapper: MemoryRouter })
  await expect.element(caption).toBeVisible()
  if (text !== undefined) await caption.fill(text)
  return unmount
}

test('an edited caption that wasn’t saved returns, until it is saved', async () => {
  const end = await openEditor('Good evening')
  await end()
  const endAgain = await openEditor()
  await expect.element(caption).toHaveValue('Good evening')
  await button('Save changes').click()
  await expect.poll(countFormDrafts).toBe(0)
  await endAgain()
  await openEditor()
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
  ['its post is deleted', () => deletePost(id)],
])('a caption is no draft any more once %s', async (_, act) => {
  await openEditor('Good evening')
  expect(countFormDrafts()).toBe(1)
  await act()
  await expect.poll(countFormDrafts).toBe(0)
})

test('the form starts with what was changed on another phone, and not with an older unsaved caption', async () => {
  const end = await openEditor('Good evening')
  await end()
  await apiRequest(`/posts/${id}`, { method: 'PATCH', json: { caption: 'Good night' }, fireAndForget: true })
  await openEditor()
  await expect.element(caption).toHaveValue('Good night')
  await expect.element(button('Nothing changed yet')).toBeDisabled()
})

test('a photo that breaks the rules can’t be added to a published post', async () => {
  const photo = imageBlob(drawnPhoto(300, 400))
  const form = new FormData()
  form.append('kind', 'photo')
  form.append('files[]', photo, 'photo.jpg')
  const { data } = fieldsOf(await apiUpload('/posts', form, { idempotencyKey: 'photo', changes: [] }))
  id = numberOf(fieldsOf(data).id)!
  await openEditor()
  const given = new DataTransfer()
  given.items.add(new File([photo], 'a', { type: photo.type }))
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  input.files = given.files
  input.dispatchEvent(new Event('change', { bubbles: true }))
  await expect.element(page.getByRole('alert')).toHaveTextContent('may break Kivora’s rules')
  await expect.element(button('Save changes')).toBeDisabled()
})

const option = (n: number) => page.getByRole('textbox', { name: `Option ${n}` })
async function addPoll(): Promise<void> {
  await apiRequest(`/posts/${id}`, { method: 'PATCH', json: { vote: ['Sea', 'Hills'], vote_question: 'Where?' }, fireAndForget: true })
  await renewPost(id)
}

test('a poll needs two options, and clearing one doesn’t delete it', async () => {
  await addPoll()
  await openEditor()
  await option(2).fill('')
  await expect.element(page.getByRole('alert')).toHaveTextContent('at least two options')
  await expect.element(button('Save changes')).toBeDisabled()
})

test('if somebody votes while the options are being edited, they return, and the rest can be saved', async () => {
  await addPoll()
  await openEditor('Good evening')
  await option(2).fill('Forest')
  await apiRequest(`/posts/${id}/vote`, { method: 'POST', json: { option: 1 }, fireAndForget: true })
  await button('Save changes').click()
  await expect.element(option(2)).toHaveValue('Hills')
  await expect.element(option(2)).toBeDisabled()
  await expect.element(page.getByRole('switch', { name: 'Poll' })).toBeDisabled()
  await button('Try again').click()
  await expect.poll(async () => (await renewPost(id))?.caption).toBe('Good evening')
})

test('going back closes the list of people, also after the first change, and keeps the edit', async () => {
  const { lists } = usePeopleListsStore.getState()
  const people = [{ ...EMPTY_PERSON, id: 900, name: 'Sara' }]
  usePeopleListsStore.setState({ lists: { ...lists, friends: { ...lists.friends, people, at: serverNow() } } })
  await openEditor()
  await button('People').click()
  await page.getByText('Sara').click()
  handleBack()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.element(button('Save changes')).toBeEnabled()
})

test('while an edit is being saved, nothing can be changed, and going back stops it', async () => {
  await openEditor('Good evening')
  await script('hold', { on: 'PATCH /posts/:id' })
  await button('Save changes').click()
  await script('held', { on: 'PATCH /posts/:id' })
  expect(document.querySelector('textarea')!.closest('[inert]')).not.toBeNull()
  await button('Back').click()
  await expect.element(button('Try again')).toBeEnabled()
  await expect.element(caption).toHaveValue('Good evening')
  // The error was about the earlier text.
  await caption.fill('Good night')
  await expect.element(button('Save changes')).toBeEnabled()
  await script('letGo')
})
