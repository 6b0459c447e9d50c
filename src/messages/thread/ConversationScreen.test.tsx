import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { createConversationWith, postMultipartMessage, postTextMessage } from '#/messages/store/chatApi'
import { refreshThreads } from '#/messages/store/sync'
import { setLocale } from '#/ui/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { ThreadRoute } from './ThreadRoute'
import '#/ui/theme.css'

const frames = async (count: number) => {
  for (let k = 0; k < count; k++) await new Promise(requestAnimationFrame)
}
const picture = new Blob(['<svg xmlns="http://www.w3.org/2000/svg" width="30" height="40"/>'], { type: 'image/svg+xml' })

/** Opens a conversation with somebody, in which this was said: texts, and a photo at every fifth place. The last one may answer another. */
async function open(count: number, answered?: number) {
  setLocale('en')
  await page.viewport(390, 760)
  const standIn = claimStandIn()
  const other = Number(await standIn.signIn())
  await standIn.signIn()
  const { conversation } = await createConversationWith(other)
  const ids: number[] = []
  for (let k = 0; k < count; k++) {
    const letter = { threadId: conversation.id, clientId: `c-${k}`, replyId: k === count - 1 ? ids[answered!] : undefined }
    const { id } = await (k % 5
      ? postTextMessage(letter, `Number ${k}${' and more'.repeat(k % 7)}`)
      : postMultipartMessage(letter, { kind: 'photo', file: picture, payload: { w: 30, h: 40 } }))
    ids.push(id)
  }
  await refreshThreads()
  await render(
    <MemoryRouter>
      <div style={{ position: 'fixed', inset: 0 }}>
        <ThreadRoute id={conversation.id} />
      </div>
    </MemoryRouter>,
  )
  const rows = () => [...document.querySelectorAll<HTMLElement>('[data-mid]')]
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0), 15_000)
  return { rows, list: document.querySelector<HTMLElement>('.thread-list')!, script: standIn.script }
}

/** What is here, drawn or only with its room kept. */
const countHere = () =>
  document.querySelectorAll('[data-mid]').length +
  [...document.querySelectorAll<HTMLElement>('[data-holds]')].reduce((sum, { dataset }) => sum + dataset.holds!.split(' ').length, 0)

test('older messages come without moving the one that is read', async () => {
  const { rows, list, script } = await open(75)
  await vi.waitFor(() => expect(list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2), 15_000)
  const before = countHere()
  expect(before).toBeLessThan(75)
  await script('trouble', { on: 'GET /conversations/:id/messages', delayMs: 1000 })
  list.scrollTop = 700
  const inSight = () => rows().find((row) => row.getBoundingClientRect().top > 200 && row.getBoundingClientRect().bottom < 700)
  const read = await vi.waitUntil(inSight, 15_000)
  await frames(2)
  const place = read.getBoundingClientRect().top
  await vi.waitFor(() => expect(countHere()).toBe(75), 15_000)
  await frames(3)
  expect(Math.abs(read.getBoundingClientRect().top - place)).toBeLessThanOrEqual(1)
})

test('far from what one reads messages only keep their room, and a quote leads to them all the same', async () => {
  const { rows } = await open(40, 1)
  await vi.waitFor(() => expect(rows().length).toBeLessThan(40), 15_000)
  expect(countHere()).toBe(40)
  await page.getByRole('button', { name: 'Number 1 and more' }).click()
  await vi.waitFor(() => {
    const row = rows().find((one) => one.textContent!.includes(': Number 1 and more'))
    const { top = -1, bottom = 0 } = row?.getBoundingClientRect() ?? {}
    expect(top).toBeGreaterThan(0)
    expect(bottom).toBeLessThan(innerHeight)
  }, 15_000)
})

test('a message stands there before the finger has left the button', async () => {
  const { rows, list } = await open(2)
  await userEvent.fill(page.getByRole('textbox'), 'Quick words')
  page
    .getByRole('button', { name: 'Send', exact: true })
    .element()
    .dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, cancelable: true }))
  await expect.element(page.getByText('Quick words')).toBeVisible()
  expect(document.activeElement).toBe(page.getByRole('textbox').element())
  expect(rows()).toHaveLength(3)
  expect(list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2)
})

test('two taps love a message, and its menu answers it', async () => {
  const { rows } = await open(2)
  const words = page.getByText('Number 1 and more')
  await words.dblClick()
  await vi.waitFor(() => expect(rows()[1]!.querySelector('[data-react="love"]')).toBeTruthy())
  await words.click()
  await page.getByRole('menuitem', { name: 'Reply' }).click()
  await expect.element(page.getByText('Replying to your own message')).toBeVisible()
})

test('a conversation is answered by keys alone, and every message says who wrote it', async () => {
  const { rows } = await open(3)
  const said = (name: string) => page.getByRole('article', { name, exact: true })
  rows().at(-1)!.focus()
  await userEvent.keyboard('{ArrowUp}')
  await expect.element(said('You: Number 1 and more')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: 'Love it' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(said('You: Number 1 and more')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  const reply = page.getByRole('menuitem', { name: 'Reply' })
  for (let k = 0; k < 8; k++) await userEvent.keyboard('{ArrowRight}')
  await expect.element(reply).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('By hand{Control>}{Enter}{/Control}')
  await expect.element(page.getByRole('article', { name: /^You: .*By hand$/ })).toBeVisible()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
})
