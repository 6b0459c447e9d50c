import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { demoPostById } from '../samplePosts'
import { PostShareSheet } from './PostShareSheet'

const { signIn, script, post: call } = claimStandIn()
const post = demoPostById(1)!
const onClose = vi.fn()
const sheet = (open: boolean) => <PostShareSheet post={open ? post : null} onClose={onClose} />
const person = (name: string) => page.getByRole('button', { name })
const send = (count: string) => page.getByRole('button', { name: `Send to ${count}` })

const NO = { status: 403, body: { error: 'message_from' } }
let toMina: string

/** Two friends without a conversation. */
beforeEach(async () => {
  setLocale('en')
  clearAlert()
  onClose.mockClear()
  await script('endTroubles')
  await signIn()
  const createUser = async (name: string) => ({
    ...(await (await call('auth/guest', { device_id: crypto.randomUUID() })).json()).user,
    name,
  })
  const [reza, mina] = [await createUser('Reza'), await createUser('Mina')]
  await script('trouble', { on: 'GET /me/friends', status: 200, body: { data: [reza, mina], meta: {} }, times: 9 })
  toMina = `POST /conversations/with/${mina.id}`
})

test('people who didn’t get the post are named, and stay selected', async () => {
  await script('trouble', { on: toMina, ...NO })
  await render(sheet(true))
  await person('Reza').click()
  await person('Mina').click()
  await send('2 people').click()
  await expect.poll(currentAlert).toMatchObject({ title: 'Not sent to Mina', body: 'This person limits who can message them' })
  await expect.element(send('1 person')).toBeVisible()
  expect(onClose).not.toHaveBeenCalled()
})

test('a response that arrives after the sheet was opened again is still reported, and doesn’t change the sheet', async () => {
  const { rerender } = await render(sheet(true))
  await person('Mina').click()
  await script('hold', { on: toMina, ...NO })
  // If the sheet takes long to open, the app has repeated the request meanwhile.
  await script('trouble', { on: toMina, ...NO, times: 9 })
  await send('1 person').click()
  await script('held')
  await rerender(sheet(false))
  await rerender(sheet(true))
  await person('Reza').click()
  await script('letGo')
  await expect.poll(currentAlert).toMatchObject({ title: 'Not sent to Mina' })
  await expect.element(send('1 person')).toBeEnabled()
})

test('on a low screen, the names are visible above the keyboard', async () => {
  await page.viewport(360, 640)
  const { dataset, style } = document.documentElement
  onTestFinished(() => {
    delete dataset.kb
    style.removeProperty('--kv-kb')
  })
  await render(sheet(true))
  await person('Reza').click()
  dataset.kb = ''
  style.setProperty('--kv-kb', '260px')
  const name = () => page.getByText('Reza', { exact: true }).element().getBoundingClientRect().bottom
  await expect.poll(name).toBeLessThan(send('1 person').element().getBoundingClientRect().top)
})
