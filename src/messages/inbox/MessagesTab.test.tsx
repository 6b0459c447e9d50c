import { Link, MemoryRouter, useLocation } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { cleanup, render } from 'vitest-browser-react'
import { ACCESS_OPEN, useAccessStore } from '#/core/access/accessStore'
import { setLocale } from '#/core/i18n/locale'
import type { MicTake } from '#/core/media/micRecorder'
import { useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { useDrafts } from '#/messages/draftsStore'
import type { ChatThread } from '#/messages/records'
import { useSeenMatches } from '#/messages/store/list/newMatches'
import { useMessages } from '#/messages/store/messagesStore'
import { useOutbox } from '#/messages/store/send/outboxStore'
import { setMessages } from '#/messages/store/setMessages.testing'
import { EMPTY_PERSON } from '#/people/person'
import { handleBack } from '#/ui/navigation/backStack'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import '#/ui/theme.css'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { MessagesTab } from './MessagesTab'

const { signIn } = claimStandIn()

const thread = (id: number, name: string, more: Partial<ChatThread> = {}): ChatThread => ({
  id,
  person: { ...EMPTY_PERSON, id, name },
  messages: [{ id: String(id), mine: false, text: `Hello from ${name}`, at: Date.now() - id * 60_000 }],
  connected: true,
  priority: false,
  request: false,
  muted: false,
  archived: false,
  unread: 0,
  unseen: more.unread ?? 0,
  countedUpTo: id,
  ...more,
})

const Where = () => {
  const { pathname, search } = useLocation()
  return (
    <>
      <output>{pathname + search}</output>
      <Link to="/messages?sheet=requests">A notice</Link>
    </>
  )
}
/** The inbox, which stays mounted behind other pages. */
const Tabs = () => {
  const { pathname } = useLocation()
  return (
    <>
      {['/messages', '/messages/5', '/game'].map((path) => (
        <Link key={path} to={path}>
          {path}
        </Link>
      ))}
      <MessagesTab active={pathname === '/messages'} />
    </>
  )
}
let back = () => {}
const Way = () => {
  'use no memo' // It assigns variables of the test.
  const navigate = useNavigate()
  back = () => navigate(-1)
  return null
}
const row = (name: string) => page.getByRole('button', { name, exact: true })
const longPressRow = async (name: string) => {
  const element = row(name).element()
  const at = { bubbles: true, clientX: 50, clientY: 50 }
  element.dispatchEvent(new PointerEvent('pointerdown', at))
  await expect.element(page.getByRole('toolbar')).toBeVisible()
  element.dispatchEvent(new PointerEvent('pointerup', at))
  // Some browsers report a click at the end of a long press.
  element.dispatchEvent(new MouseEvent('click', at))
}

beforeEach(async () => {
  setLocale('en')
  useSeenMatches.setState({ ids: [] })
  setMessages({ inbox: 'ready', threads: [thread(1, 'Sara', { unread: 2 }), thread(2, 'Reza'), thread(3, 'Mina')] })
  await render(
    <MemoryRouter initialEntries={['/messages']}>
      <MessagesTab active />
      <Where />
    </MemoryRouter>,
  )
})

test('several conversations can be selected and archived while a message arrives', async () => {
  await longPressRow('Sara')
  await expect.element(row('Sara')).toHaveAttribute('aria-pressed', 'true')
  await row('Mina').click()
  const { receiveWire } = useMessages.getState()
  receiveWire(2, { id: '99', mine: false, text: 'Are you there?', at: Date.now() })
  await expect.element(page.getByText('Are you there?')).toBeVisible()
  await expect.element(page.getByRole('toolbar')).toHaveAccessibleName('2 chats')

  await page.getByRole('button', { name: 'Archive' }).click()
  await expect.element(page.getByRole('toolbar')).not.toBeInTheDocument()
  await expect.element(row('Sara')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Archived' }).click()
  await expect.element(row('Sara')).toBeVisible()
  await row('Reza').click()
  await expect.element(page.getByRole('status').or(page.getByText('/messages/2'))).toBeVisible()
})

test('the selection stays while the user visits another tab', async () => {
  await cleanup()
  await render(
    <MemoryRouter initialEntries={['/messages']}>
      <Tabs />
    </MemoryRouter>,
  )
  await longPressRow('Reza')
  await page.getByRole('link', { name: '/game' }).click()
  await page.getByRole('link', { name: '/messages', exact: true }).click()
  await expect.element(page.getByRole('toolbar')).toHaveAccessibleName('1 chat')
})

test('a photo that is being checked is no draft, because it sends itself', async () => {
  const photo = { src: 'photo', w: 1, h: 1 }
  useDrafts.setState({ unchecked: { 2: [{ ...photo, isChecking: true }] } })
  await expect.element(page.getByText('Hello from Reza')).toBeVisible()
  useDrafts.setState({ unchecked: { 2: [photo] } })
  await expect.element(page.getByText('Draft:')).toBeVisible()
  useDrafts.setState({ unchecked: {} })
})

test('a row names what wasn’t sent: first a failed message, then a draft of any kind', async () => {
  setMessages({ threads: [thread(1, 'Sara'), thread(2, 'Reza'), thread(3, 'Mina', { official: true, unread: 1 })] })
  const lost = { clientId: 'me-1', threadId: 1, body: 'Lost words', extra: {}, at: Date.now(), refused: 'rejected' as const }
  useOutbox.setState({ entries: [lost] })
  useDrafts.setState({ texts: { 1: 'Begun' }, takes: { 2: {} as MicTake } })
  await expect.element(page.getByText('Lost words')).toBeVisible()
  expect(page.getByText('Begun').query()).toBeNull()
  await expect.element(page.getByText('Draft:')).toBeVisible()
  await expect.element(page.getByText('Voice note')).toBeVisible()
  // The channel's message is unread, but nobody waits for a reply.
  expect(page.getByText(/unread here|waiting for your reply/).query()).toBeNull()
  useDrafts.setState({ texts: {}, takes: {} })
  useOutbox.setState({ entries: [] })
})

test('the back button ends the selection, and deleting needs a confirmation', async () => {
  await longPressRow('Reza')
  handleBack()
  await expect.element(page.getByRole('toolbar')).not.toBeInTheDocument()
  await longPressRow('Reza')
  await page.getByRole('toolbar').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect.element(row('Reza')).not.toBeInTheDocument()
  await expect.element(row('Sara')).toBeVisible()
})

test('the back button closes the search; it stays open while the user looks at a result, but not while they visit another tab', async () => {
  await cleanup()
  await render(
    <MemoryRouter initialEntries={['/messages']}>
      <Tabs />
      <Way />
    </MemoryRouter>,
  )
  const field = page.getByRole('searchbox')
  const openSearch = () => page.getByRole('button', { name: 'Search chats' }).click()
  await openSearch()
  await field.fill('mina')
  handleBack()
  await expect.element(field).not.toBeInTheDocument()
  await expect.element(row('Sara')).toBeVisible()
  await openSearch()
  await field.fill('mina')
  await page.getByRole('link', { name: '/messages/5' }).click()
  back()
  await expect.element(field).toHaveValue('mina')
  await page.getByRole('link', { name: '/game' }).click()
  await page.getByRole('link', { name: '/messages', exact: true }).click()
  await expect.element(row('Sara')).toBeVisible()
  expect(field.query()).toBeNull()
})

test('the page says what is missing: search results, conversations or a response', async () => {
  await page.getByRole('button', { name: 'Search chats' }).click()
  await page.getByRole('searchbox').fill('mina')
  await expect.element(row('Sara')).not.toBeInTheDocument()
  await page.getByRole('searchbox').fill('nobody')
  await expect.element(page.getByText('Nothing matched')).toBeVisible()
  await page.getByRole('button', { name: 'Close' }).click()
  await signIn()
  setMessages({ threads: [], inbox: 'failed' })
  await pressAtOnce(page.getByRole('button', { name: 'Try again' }))
  await expect.element(page.getByRole('button', { name: 'Go to Around' })).toBeVisible()
  await storeTokens()
  useSessionStore.setState({ userId: null })
})

test('new people are at the top when the user opens the inbox, and in their usual place the next time', async () => {
  const fresh = page.getByRole('button', { name: 'Not started yet' })
  const isFirst = () => (fresh.element().compareDocumentPosition(row('Sara').element()) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
  setMessages({ threads: [thread(1, 'Sara'), thread(5, 'Zoe', { messages: [] })] })
  // The page was already open, so nothing moves while the user may be tapping.
  await expect.element(fresh).toHaveAttribute('aria-expanded', 'false')
  expect(isFirst()).toBe(false)
  const renderTab = async () => {
    await cleanup()
    await render(
      <MemoryRouter>
        <MessagesTab active />
      </MemoryRouter>,
    )
  }
  await renderTab()
  expect(isFirst()).toBe(true)
  await expect.element(page.getByRole('button', { name: /^Chat with Zoe/ })).toBeVisible()
  await expect.poll(() => useSeenMatches.getState().ids).toEqual([5])
  await renderTab()
  await expect.element(fresh).toHaveAttribute('aria-expanded', 'false')
  expect(isFirst()).toBe(false)
  // There are no other conversations.
  setMessages({ threads: [thread(5, 'Zoe', { messages: [] })] })
  await expect.element(fresh).toHaveAttribute('aria-expanded', 'true')
})

test('new people stay at the top while the user looks at a conversation, and are no longer new after a visit to another tab', async () => {
  await cleanup()
  const followLink = (path: string) => page.getByRole('link', { name: path, exact: true }).click()
  await render(
    <MemoryRouter initialEntries={['/game']}>
      <Tabs />
    </MemoryRouter>,
  )
  const fresh = page.getByRole('button', { name: 'Not started yet' })
  const card = page.getByRole('button', { name: /^Chat with Zoe/ })
  const old = thread(5, 'Zoe', { messages: [] })
  for (const news of [old, thread(6, 'Ava', { messages: [] })]) {
    setMessages({ threads: [thread(1, 'Sara'), old, news].filter((chat, k, all) => all.indexOf(chat) === k) })
    await followLink('/messages')
    await expect.element(card).toBeVisible()
    await expect.element(fresh).toHaveTextContent('1 new')
    const isFirst = new RegExp(`^New.*${news.person.name}|${news.person.name}.*New`)
    await expect.element(page.getByRole('button', { name: /^Chat with/ }).first()).toHaveTextContent(isFirst)
    await followLink('/messages/5')
    await followLink('/messages')
    await expect.element(card).toBeVisible()
    await expect.poll(() => useSeenMatches.getState().ids).toContain(news.id)
    await followLink('/game')
    await expect.element(fresh).toHaveAttribute('aria-expanded', 'false')
    await expect.element(fresh).not.toHaveTextContent('new')
  }
})

test('new people above the visible area stay new, and those who come with the first conversations after a start are at the top', async () => {
  const rows = Array.from({ length: 30 }, (_, k) => thread(k + 10, `P${k}`))
  const all = [...rows, thread(5, 'Zoe', { messages: [] })]
  const card = page.getByRole('button', { name: /^Chat with Zoe/ })
  const isSeen = () => useSeenMatches.getState().ids?.includes(5)
  const followLink = (path: string) => (page.getByRole('link', { name: path, exact: true }).element() as HTMLElement).click()
  await cleanup()
  setMessages({ threads: rows })
  await render(
    <MemoryRouter initialEntries={['/messages']}>
      <Where />
      <div style={{ height: 300, overflowY: 'auto' }}>
        <Tabs />
      </div>
    </MemoryRouter>,
  )
  setMessages({ threads: all })
  followLink('/messages/5')
  await expect.element(card).toBeInTheDocument()
  row('P5').element().scrollIntoView()
  followLink('/messages')
  await expect.element(page.getByRole('status')).toHaveTextContent(/^\/messages$/)
  // By then, all other observers have been notified too.
  await new Promise((resolve) => new IntersectionObserver(resolve).observe(card.element()))
  expect(isSeen()).toBe(false)
  card.element().scrollIntoView()
  await expect.poll(isSeen).toBe(true)

  useSeenMatches.setState({ ids: [] })
  setMessages({ threads: [], inbox: 'loading' })
  await expect.element(card).not.toBeInTheDocument()
  setMessages({ threads: all, inbox: 'ready' })
  await expect.element(card).toBeVisible()
})

test('of a thousand new people only a few are rendered, and more while the user scrolls', async () => {
  setMessages({ threads: Array.from({ length: 1000 }, (_, k) => thread(k + 1, `P${k}`, { messages: [] })) })
  const cards = page.getByRole('button', { name: /^Chat with P/ })
  await expect.element(cards.first()).toBeVisible()
  const drawn = cards.elements().length
  expect(drawn).toBeLessThan(50)
  cards.elements().at(-1)!.scrollIntoView()
  await expect.poll(() => cards.elements().length).toBeGreaterThan(drawn)
  expect(cards.elements().length).toBeLessThan(100)
})

test('a user who has no map and only matches is told where chats begin', async () => {
  useAccessStore.setState({ phone: { ...ACCESS_OPEN, around: 'off' } })
  setMessages({ threads: [thread(5, 'Zoe', { messages: [] })] })
  await expect.element(page.getByRole('button', { name: 'Go to games' })).toBeVisible()
  useAccessStore.setState({ phone: null })
})

test('until a list has arrived, the page says neither that everything is read nor that there are no other conversations', async () => {
  const [retry, isClear] = [page.getByRole('button', { name: 'Try again' }), page.getByText('Nothing unread here')]
  setMessages({ threads: [thread(5, 'Zoe')], inbox: 'failed', hasList: false })
  await expect.element(retry).toBeVisible()
  expect(isClear.query()).toBeNull()
  setMessages({ inbox: 'ready', hasList: true })
  await expect.element(isClear).toBeVisible()
  expect(retry.query()).toBeNull()
})

test('no sheet opens by itself over the toolbar for selected chats', async () => {
  await longPressRow('Reza')
  expect(useSheetQueue.getState().over).toEqual(['hold'])
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(useSheetQueue.getState().over).toEqual([])
})

test('requests are there even without a conversation, and a link opens them without changing the page’s address', async () => {
  setMessages({ threads: [thread(4, 'Nima', { request: true, connected: false })] })
  await expect.element(page.getByRole('button', { name: 'Message requests' })).toBeVisible()
  await page.getByRole('link', { name: 'A notice' }).click()
  const sheet = page.getByRole('dialog')
  await expect.element(sheet.getByText('Nima', { exact: true })).toBeVisible()
  await expect.element(page.getByText('/messages', { exact: true })).toBeInTheDocument()
})

test.each([
  [0, 'true'],
  [1, 'false'],
])('with %i newer conversations, the quiet ones are open: %s', async (newer, isOpen) => {
  const quiet = { id: '1', mine: false, text: 'See you', at: Date.now() - 21 * 86_400_000 }
  const official = thread(3, 'Kivora', { official: true })
  setMessages({ threads: [official, thread(1, 'Sara', { messages: [quiet] }), ...(newer ? [thread(2, 'Reza')] : [])] })
  await expect.element(page.getByRole('button', { name: /^Gone quiet/ })).toHaveAttribute('aria-expanded', isOpen)
})
