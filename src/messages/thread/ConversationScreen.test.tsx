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

/** Opens a conversation with somebody, in which this was said: texts, and a photo at every fifth place. */
async function open(count: number) {
  setLocale('en')
  await page.viewport(390, 760)
  const standIn = claimStandIn()
  const other = Number(await standIn.signIn())
  await standIn.signIn()
  const { conversation } = await createConversationWith(other)
  for (let k = 0; k < count; k++) {
    const letter = { threadId: conversation.id, clientId: `c-${k}` }
    if (k % 5) await postTextMessage(letter, `Number ${k}${' and more'.repeat(k % 7)}`)
    else await postMultipartMessage(letter, { kind: 'photo', file: picture, payload: { w: 30, h: 40 } })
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
  return { rows, list: document.querySelector<HTMLElement>('.thread-list')! }
}

test('older messages come without moving the one that is read', async () => {
  const { rows, list } = await open(75)
  await vi.waitFor(() => expect(list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2), 15_000)
  const before = rows().length
  expect(before).toBeLessThan(75)
  list.scrollTop = 700
  await frames(2)
  const read = rows().find((row) => row.getBoundingClientRect().top > 200)!
  const place = read.getBoundingClientRect().top
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(before), 15_000)
  await frames(3)
  expect(Math.abs(read.getBoundingClientRect().top - place)).toBeLessThanOrEqual(1)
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
