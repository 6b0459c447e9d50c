import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { supportPerson } from '#/messages/officialPeople'
import type { ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { setMessages } from '#/messages/store/setMessages.testing'
import { EMPTY_PERSON } from '#/people/person'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { ForwardSheet } from './ForwardSheet'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()

const thread = (id: number, more: Partial<ChatThread>): ChatThread => ({
  id,
  person: EMPTY_PERSON,
  connected: true,
  priority: false,
  request: false,
  muted: false,
  archived: false,
  unread: 0,
  unseen: 0,
  countedUpTo: id * 100,
  messages: [{ id: `${id}00`, mine: false, text: 'Hello', at: 1 }],
  ...more,
})

beforeEach(async () => {
  setLocale('en')
  await signIn()
})

test('a message goes to the chosen conversation, even if support’s has the id of a person', async () => {
  const message = { id: '100', mine: true, text: 'Only for support', at: 1 }
  setMessages({
    inbox: 'ready',
    threads: [
      thread(1, { messages: [message] }),
      thread(5, { person: { ...EMPTY_PERSON, id: 12, name: 'Sara' } }),
      thread(12, { person: { ...supportPerson(), id: 12 }, support: true }),
    ],
  })
  await render(
    <MemoryRouter>
      <ForwardSheet message={message} from={1} onClose={() => {}} />
    </MemoryRouter>,
  )
  await expect.element(page.getByRole('button', { name: 'Sara' })).toBeVisible()
  await page.getByRole('button', { name: 'Kivora Support' }).click()
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  const places = () =>
    useMessages.getState().threads.flatMap(({ id, messages }) => (messages.some(({ text }) => text === message.text) ? id : []))
  await expect.poll(places).toEqual([1, 12])
})

test('the send button stays at the bottom edge, so no people show below it', async () => {
  const message = { id: '100', mine: true, text: 'Hello', at: 1 }
  const people = Array.from({ length: 40 }, (_, n) => thread(n + 2, { person: { ...EMPTY_PERSON, id: n + 50, name: `P${n}` } }))
  setMessages({ inbox: 'ready', threads: [thread(1, { messages: [message] }), ...people] })
  await render(
    <MemoryRouter>
      <ForwardSheet message={message} from={1} onClose={() => {}} />
    </MemoryRouter>,
  )
  const button = page.getByRole('button', { name: 'Send', exact: true })
  await expect.element(button).toBeVisible()
  const bar = button.element().parentElement!
  await expect.poll(() => bar.closest('.scroller')!.getBoundingClientRect().bottom - bar.getBoundingClientRect().bottom).toBeLessThan(1)
})

test('if a friend’s messages can’t be loaded, forwarding a link to them reports the failure and doesn’t refuse the link', async () => {
  const message = { id: '100', mine: true, text: 'See https://example.com', at: 1 }
  const last = { id: '500', mine: true, text: 'Hello', at: 1 }
  setMessages({
    inbox: 'ready',
    threads: [thread(1, { messages: [message] }), thread(5, { person: { ...EMPTY_PERSON, id: 12, name: 'Sara' }, messages: [], last })],
  })
  await script('trouble', { on: 'GET /conversations/:id/messages', status: 500, times: 9 })
  await render(
    <MemoryRouter>
      <ForwardSheet message={message} from={1} onClose={() => {}} />
    </MemoryRouter>,
  )
  await page.getByRole('button', { name: 'Sara' }).click()
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await expect.poll(currentAlert).toMatchObject({ title: expect.stringContaining('on our side') })
})
