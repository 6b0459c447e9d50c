import { Link, MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { buildSettings } from '#/core/build/buildSettings'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import { saveRecording, useDrafts } from '#/messages/draftsStore'
import type { ChatPhoto } from '#/messages/records'
import { createConversationWith } from '#/messages/store/chatApi'
import { refreshThreads } from '#/messages/store/list/sync'
import { useMessages } from '#/messages/store/messagesStore'
import { syncThread } from '#/messages/store/receive/readMessages'
import { postMultipartMessage, postTextMessage } from '#/messages/store/send/postMessage'
import { setMessages } from '#/messages/store/setMessages.testing'
import { playVoice } from '#/messages/voice/voicePlayer'
import { useVoicePlayerStore } from '#/messages/voice/voicePlayerStore'
import { watchFirstContacts } from '#/notifications/askPermission'
import { blockNews, useBlocksStore } from '#/people/blocksStore'
import { toPosts } from '#/posts/post'
import { cachePosts } from '#/posts/postRecords'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { Alert } from '#/ui/kit/notices/Alert'
import { clearAlert, currentAlert, pushAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { handleBack } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { signInFriend } from '../../../dev/server/signInFriend'
import { ThreadRoute } from './ThreadRoute'
import '#/ui/theme.css'

const screening = vi.hoisted(() => ({ level: 'clean', done: Promise.resolve(), begun: false }))
vi.mock('#/safety/screening/screenMedia', () => ({
  warmScreening: () => {},
  screenPhoto: async () => {
    screening.begun = true
    await screening.done
    return { level: screening.level, score: 0 }
  },
}))

afterEach(() => void vi.restoreAllMocks())

const waitFrames = async (count: number) => {
  for (let k = 0; k < count; k++) await new Promise(requestAnimationFrame)
}
const createPicture = (width: number) =>
  new Blob([`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="40"/>`], { type: 'image/svg+xml' })
const picture = createPicture(30)

/** Opens a conversation with `count` messages: a photo at every fifth place, texts otherwise. The last one may reply to another. */
async function openConversation(count: number, answered?: number) {
  setLocale('en')
  await page.viewport(390, 760)
  const standIn = claimStandIn()
  const other = Number(await standIn.signIn())
  await standIn.signIn()
  const { conversation } = await createConversationWith(other)
  const ids: number[] = []
  for (let k = 0; k < count; k++) {
    const message = { threadId: conversation.id, clientId: `c-${k}`, replyId: k === count - 1 ? ids[answered!] : undefined }
    const { id } = await (k % 5
      ? postTextMessage(message, `Number ${k}${' and more'.repeat(k % 7)}`)
      : postMultipartMessage(message, { kind: 'photo', file: picture, payload: { w: 30, h: 40 } }))
    ids.push(id)
  }
  await refreshThreads()
  const renderThread = () =>
    render(
      <MemoryRouter>
        <div style={{ position: 'fixed', inset: 0 }}>
          <ThreadRoute id={conversation.id} />
        </div>
        <Link to={`/messages/${conversation.id}`}>Open from a notification</Link>
      </MemoryRouter>,
    )
  const { unmount: leave } = await renderThread()
  const rows = () => [...document.querySelectorAll<HTMLElement>('[data-mid]')]
  await vi.waitFor(() => expect(rows().length).toBeGreaterThan(0))
  return {
    id: conversation.id,
    rows,
    list: document.querySelector<HTMLElement>('.thread-list')!,
    script: standIn.script,
    leave,
    renderThread,
  }
}

/** Waits until the messages around the visible ones have rendered, because their heights were only estimated. */
const waitForRows = () =>
  vi.waitFor(() => {
    const edges = [...document.querySelectorAll('[data-holds]')].map((element) => element.getBoundingClientRect())
    expect(edges.filter(({ top, bottom }) => bottom > -1000 && top < innerHeight + 1000)).toEqual([])
  })

/** Counts the loaded messages, whether they are rendered or only have an empty placeholder. */
const countHere = () =>
  document.querySelectorAll('[data-mid]').length +
  [...document.querySelectorAll<HTMLElement>('[data-holds]')].reduce((sum, { dataset }) => sum + dataset.holds!.split(' ').length, 0)

test('loading older messages doesn’t move the one that the user is reading', async () => {
  const { rows, list, script } = await openConversation(75)
  await vi.waitFor(() => expect(list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2))
  const before = countHere()
  expect(before).toBeLessThan(75)
  await script('hold', { on: 'GET /conversations/:id/messages' })
  list.scrollTop = 700
  const inSight = () => rows().find((row) => row.getBoundingClientRect().top > 200 && row.getBoundingClientRect().bottom < 700)
  await waitForRows()
  const read = await vi.waitUntil(inSight)
  await waitFrames(2)
  const place = read.getBoundingClientRect().top
  await script('letGo')
  await vi.waitFor(() => expect(countHere()).toBe(75))
  await waitFrames(3)
  expect(Math.abs(read.getBoundingClientRect().top - place)).toBeLessThanOrEqual(1)
})

test('at the first message, older ones load even after a failure, and don’t move those that the user is just scrolling', async () => {
  const { rows, list, script } = await openConversation(75)
  await script('trouble', { on: 'GET /conversations/:id/messages', status: 503 })
  await script('hold', { on: 'GET /conversations/:id/messages' })
  await vi.waitFor(async () => {
    list.scrollTop = 0
    await waitForRows()
    await waitFrames(3)
    expect(list.scrollTop).toBe(0)
  })
  const read = rows()[3]!
  const place = read.getBoundingClientRect().top
  // The finger moves on before the older messages have been laid out.
  const observer = new MutationObserver(() => {
    observer.disconnect()
    list.scrollTop += 5
  })
  observer.observe(read.closest('[role=log]')!, { childList: true })
  await script('letGo')
  await vi.waitFor(() => expect(countHere()).toBe(75), { timeout: 10_000 })
  await vi.waitFor(() => expect(Math.abs(read.getBoundingClientRect().top - place + 5)).toBeLessThanOrEqual(1))
})

test('a shared post shows what its author has changed since, even if the phone knows how it was', async () => {
  const { id, leave, renderThread } = await openConversation(1)
  await leave()
  const json = { kind: 'text', caption: 'Bike, 3 million' }
  const [post] = toPosts([fieldsOf(await apiRequest('/posts', { method: 'POST', json, fireAndForget: true })).data])
  cachePosts([post!], performance.now())
  await postMultipartMessage({ threadId: id, clientId: 'post' }, { kind: 'post', payload: { post_id: post!.id } })
  await apiRequest(`/posts/${post!.id}`, { method: 'PATCH', json: { caption: 'Bike, 2 million' }, fireAndForget: true })
  await renderThread()
  await expect.element(page.getByText('Bike, 2 million')).toBeVisible()
})

test('a shared post returns when the user unblocks its author', async () => {
  const { id, leave, renderThread } = await openConversation(1)
  await leave()
  const requestAsFriend = await signInFriend()
  const { data } = await requestAsFriend('/posts', { kind: 'text', caption: 'Old bridge' })
  const [post] = toPosts([data])
  const reza = post!.author.id
  await postMultipartMessage({ threadId: id, clientId: 'post' }, { kind: 'post', payload: { post_id: post!.id } })
  useBlocksStore.getState().block(reza)
  await blockNews.send()
  await renderThread()
  await expect.element(page.getByText('That post is no longer available')).toBeVisible()
  await waitFrames(20)
  useBlocksStore.getState().unblock(reza)
  await expect.element(page.getByText('Old bridge')).toBeVisible()
  await waitFrames(20)
  await expect.element(page.getByText('Old bridge')).toBeVisible()
})

test('distant messages are replaced by placeholders, and a tap on a quote still leads to them', async () => {
  const { rows } = await openConversation(40, 1)
  await vi.waitFor(() => expect(rows().length).toBeLessThan(40))
  expect(countHere()).toBe(40)
  await page.getByRole('button', { name: 'Number 1 and more' }).click()
  await vi.waitFor(() => {
    const row = rows().find(({ textContent }) => textContent!.includes(': Number 1 and more'))
    const { top = -1, bottom = 0 } = row?.getBoundingClientRect() ?? {}
    expect(top).toBeGreaterThan(0)
    expect(bottom).toBeLessThan(innerHeight)
  })
})

test('a reply to a message above the loaded ones shows its quote, and a tap on that leads there', async () => {
  const { rows } = await openConversation(100, 1)
  expect(countHere()).toBeLessThan(60)
  await page.getByRole('button', { name: 'Number 1 and more' }).click()
  await vi.waitFor(() => {
    const { top = -1, bottom = 0 } =
      rows()
        .find(({ textContent }) => textContent!.includes(': Number 1 and more'))
        ?.getBoundingClientRect() ?? {}
    expect(top).toBeGreaterThan(0)
    expect(bottom).toBeLessThan(innerHeight)
  })
})

test('a user who returns finds the message that they were reading, and the one that they chose for a reply', async () => {
  const { id, rows, list, leave, renderThread } = await openConversation(40)
  await page.getByText('Number 39').click()
  await page.getByRole('menuitem', { name: 'Reply' }).click()
  await expect.element(page.getByText('Replying to your own message')).toBeVisible()
  // Android may end the app before the user returns.
  expect(localStorage.getItem('kv.chat.drafts')).toContain(`"quotes":{"${id}":`)
  list.scrollTop = 600
  const inSight = () => rows().find((row) => row.getBoundingClientRect().top > 200 && row.getBoundingClientRect().bottom < 700)
  await waitForRows()
  const { dataset } = await vi.waitUntil(inSight)
  await waitFrames(3)
  const top = () => document.querySelector(`[data-mid="${dataset.mid}"]`)?.getBoundingClientRect().top ?? 0
  const before = top()
  await leave()
  await renderThread()
  await vi.waitFor(() => expect(Math.abs(top() - before)).toBeLessThanOrEqual(2))
  await expect.element(page.getByText('Replying to your own message')).toBeVisible()
})

test('a notification about the open conversation leads to its newest message', async () => {
  const { list } = await openConversation(40)
  const toEnd = () => list.scrollHeight - list.scrollTop - list.clientHeight
  await expect.poll(toEnd).toBeLessThan(2)
  await waitFrames(3)
  list.scrollTop = 600
  await waitForRows()
  expect(toEnd()).toBeGreaterThan(500)
  pressAtOnce(page.getByRole('link', { name: 'Open from a notification' }))
  await expect.poll(toEnd).toBeLessThan(2)
})

/** A search result that leads to one of the messages, and another page that covers the conversation. */
function PagesAround({ id, at }: { id: number; at: string }) {
  const navigate = useNavigate()
  const { pathname } = useLocation()
  return (
    <>
      {pathname === '/messages' && (
        <div style={{ position: 'fixed', inset: 0 }}>
          <ThreadRoute id={id} />
        </div>
      )}
      <Link to="/messages" state={{ at }}>
        Search result
      </Link>
      <Link to="/profile">Profile</Link>
      <button type="button" onClick={() => navigate(-1)}>
        Return
      </button>
    </>
  )
}

test('a user who returns to a conversation that they opened from a search finds it at its end, where they left it', async () => {
  const { id, leave } = await openConversation(40)
  const at = useMessages.getState().threads.find((thread) => thread.id === id)!.messages[1]!.id
  await leave()
  await render(
    <MemoryRouter>
      <PagesAround id={id} at={at} />
    </MemoryRouter>,
  )
  const toEnd = () => {
    const list = document.querySelector('.thread-list')!
    return list.scrollHeight - list.scrollTop - list.clientHeight
  }
  await page.getByRole('link', { name: 'Search result' }).click()
  await page.getByRole('button', { name: 'Go to the latest message' }).click()
  await expect.poll(toEnd).toBeLessThan(2)
  pressAtOnce(page.getByRole('link', { name: 'Profile' }))
  await page.getByRole('button', { name: 'Return' }).click()
  await waitForRows()
  await waitFrames(10)
  expect(toEnd()).toBeLessThan(2)
})

test('the list stays where the user scrolls to, even if its height changes at that moment', async () => {
  const { list } = await openConversation(40)
  await vi.waitFor(() => expect(list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2))
  await waitFrames(3)
  list.style.height = `${list.clientHeight - 40}px`
  list.scrollTop = 600
  await waitFrames(5)
  expect(list.scrollHeight - list.scrollTop - list.clientHeight).toBeGreaterThan(500)
})

test('a new message doesn’t move the list while a finger holds it just above its end', async () => {
  const { id, list } = await openConversation(20)
  const toEnd = () => list.scrollHeight - list.scrollTop - list.clientHeight
  await expect.poll(toEnd).toBeLessThan(2)
  await waitFrames(3)
  const touch = (type: string, ...touches: Touch[]) => list.dispatchEvent(new TouchEvent(type, { touches }))
  const receive = async (text: string) => {
    useMessages.getState().receiveWire(id, { id: text, mine: false, text, at: Date.now() })
    await expect.element(page.getByText(text)).toBeInTheDocument()
    await waitFrames(3)
  }
  touch('touchstart', new Touch({ identifier: 0, target: list }))
  list.scrollTop -= 30
  await waitFrames(3)
  const held = list.scrollTop
  await receive('9001')
  expect(list.scrollTop).toBe(held)
  touch('touchend')
  await receive('9002')
  await expect.poll(toEnd).toBeLessThan(2)
})

test('a user who is reading stays there when the keyboard closes', async () => {
  const { list } = await openConversation(40)
  await waitForRows()
  list.style.height = `${list.clientHeight - 300}px`
  await waitFrames(3)
  list.scrollTop -= 350
  const toEnd = () => list.scrollHeight - list.scrollTop - list.clientHeight
  await expect.poll(toEnd).toBeCloseTo(350, -1)
  await waitFrames(3)
  list.style.height = ''
  await expect.poll(toEnd).toBeCloseTo(350, -1)
})

test('in a blocked conversation, a message can’t be answered, edited or reacted to', async () => {
  const { id } = await openConversation(2)
  const { person } = useMessages.getState().threads.find((thread) => thread.id === id)!
  useBlocksStore.getState().block(person.id)
  await expect.element(page.getByRole('button', { name: 'Unblock' })).toBeVisible()
  await page.getByText('Number 1 and more').click()
  await expect.element(page.getByRole('menuitem', { name: 'Copy' })).toBeVisible()
  for (const name of ['Reply', 'Edit']) expect(page.getByRole('menuitem', { name }).query()).toBeNull()
  expect(page.getByRole('button', { name: 'Love it' }).query()).toBeNull()
})

test('new messages are in sight even after a tall one, and a photo sent without a size gets its own', async () => {
  const { id, list, rows } = await openConversation(20)
  const isAtEnd = () =>
    vi.waitFor(() => expect(rows().at(-1)!.getBoundingClientRect().bottom).toBeLessThanOrEqual(list.getBoundingClientRect().bottom))
  await isAtEnd()
  // Messages that arrive while the conversation opens aren't animated.
  const opened = performance.now()
  await vi.waitUntil(() => performance.now() > opened + 500)
  const receiveMessage = (messageId: string, photo?: ChatPhoto) => {
    const text = photo ? '' : messageId
    const message = { id: messageId, mine: false, text, at: Date.now(), photo, kind: photo && ('photo' as const) }
    useMessages.getState().receiveWire(id, message)
  }
  receiveMessage('9001', { src: URL.createObjectURL(picture), w: 0, h: 0 })
  await vi.waitFor(() => {
    const { width, height } = rows().at(-1)!.querySelector('img')!.getBoundingClientRect()
    expect(width / height).toBeCloseTo(30 / 40, 1)
  })
  await waitFrames(3)
  for (const words of ['9002', '9003', '9004']) receiveMessage(words)
  await expect.element(page.getByText('9004')).toBeInTheDocument()
  await isAtEnd()
})

test('messages below the visible ones stay unread until the user scrolls to them', async () => {
  const { id, list } = await openConversation(40)
  const unread = () => useMessages.getState().threads.find((thread) => thread.id === id)!.unread
  const receive = (text: string) => useMessages.getState().receiveWire(id, { id: text, mine: false, text, at: Date.now() })
  receive('9001')
  await vi.waitFor(() => expect(unread()).toBe(0))
  list.scrollTop = 600
  await expect.element(page.getByRole('button', { name: 'Go to the latest message' })).toBeVisible()
  for (const text of ['9002', '9003']) receive(text)
  await expect.element(page.getByRole('button', { name: 'Go to 2 new messages' })).toBeVisible()
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(unread()).toBe(2)
  await page.getByRole('button', { name: 'Go to 2 new messages' }).click()
  await vi.waitFor(() => expect(unread()).toBe(0))
})

test('a message that the list knows of counts as read only once it has loaded', async () => {
  const { id, script } = await openConversation(3)
  const thread = () => useMessages.getState().threads.find((thread) => thread.id === id)!
  await script('hold', { on: 'GET /conversations/:id/messages' })
  const last = { id: '9999', mine: false, at: Date.now(), text: 'Are you there?' }
  setMessages({ threads: [{ ...thread(), last, unseen: 1, countedUpTo: 9999 }] })
  await script('held')
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(thread().unread).toBe(1)
  await script('letGo')
  await vi.waitFor(() => expect(thread().unread).toBe(0))
})

test('messages that couldn’t be loaded stay unread', async () => {
  const { id, script, leave, renderThread } = await openConversation(3)
  await leave()
  const thread = useMessages.getState().threads.find((thread) => thread.id === id)!
  const last = { id: '9999', mine: false, at: Date.now(), text: 'Are you there?' }
  setMessages({ threads: [{ ...thread, last, unseen: 1, countedUpTo: 9999 }] })
  await script('trouble', { on: 'GET /conversations/:id/messages', status: 503, times: 99 })
  await renderThread()
  await expect.element(page.getByText('Number 2')).toBeVisible()
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(useMessages.getState().threads[0]!.unread).toBe(1)
})

test('after the first message, the user is asked about notifications once they no longer write', async () => {
  await openConversation(1)
  watchFirstContacts()
  vi.spyOn(Notification, 'permission', 'get').mockReturnValue('default')
  const ask = vi.spyOn(Notification, 'requestPermission').mockResolvedValue('denied')
  await page.getByRole('textbox').fill('hello')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await vi.waitFor(() => expect(useMessages.getState().threads[0]!.messages.at(-1)!.text).toBe('hello'))
  expect(ask).not.toHaveBeenCalled()
  ;(document.activeElement as HTMLElement).blur()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
})

test('a message appears before the finger has left the send button', async () => {
  const { rows, list } = await openConversation(2)
  await userEvent.fill(page.getByRole('textbox'), 'Quick words')
  page
    .getByRole('button', { name: 'Send', exact: true })
    .element()
    .dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, cancelable: true }))
  await expect.element(page.getByText('Quick words')).toBeVisible()
  expect(document.activeElement).toBe(page.getByRole('textbox').element())
  expect(rows()).toHaveLength(3)
  await expect.poll(() => list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(2)
})

test('the send button rests while the user answers a notice', async () => {
  const { rows } = await openConversation(2)
  await page.getByRole('textbox').fill('half a sen')
  await render(<Alert />)
  onTestFinished(() => clearAlert())
  pushAlert({ id: 'notice', title: 'Sara', reply: () => {}, replyLabel: 'Answer', sendLabel: 'Send the answer' })
  await page.getByRole('button', { name: 'Answer' }).click()
  await expect.element(page.getByRole('textbox', { name: 'Answer' })).toHaveFocus()
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  expect([page.getByText('half a sen').elements().length, rows().length]).toEqual([1, 2])
})

/** Writes the text and chooses a photo. The photo is being checked until the returned function is called. */
async function choosePhoto(words: string, level = 'clean', drawn = picture): Promise<() => void> {
  let decide = () => {}
  const done = new Promise<void>((resolve) => {
    decide = resolve
  })
  Object.assign(screening, { level, done, begun: false })
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    const chosen = new DataTransfer()
    chosen.items.add(new File([drawn], 'p.svg', { type: drawn.type }))
    this.files = chosen.files
    this.dispatchEvent(new Event('change'))
  })
  await page.getByRole('textbox').fill(words)
  await page.getByRole('button', { name: 'Send a photo' }).click()
  await page.getByRole('button', { name: 'Gallery' }).click()
  await vi.waitFor(() => expect(screening.begun).toBe(true))
  return decide
}

test('photos are sent in the order in which they were chosen, however long each check takes', async () => {
  const { id } = await openConversation(2)
  const decideFirst = await choosePhoto('one')
  const decideSecond = await choosePhoto('two')
  decideSecond()
  await waitFrames(2)
  decideFirst()
  const captions = () =>
    useMessages
      .getState()
      .threads.find((thread) => thread.id === id)!
      .messages.slice(2)
      .map(({ text }) => text)
  await expect.poll(captions).toEqual(['one', 'two'])
})

test('photos that couldn’t be checked wait together for another try, each only once', async () => {
  const { id } = await openConversation(2)
  for (const width of [30, 50, 30]) {
    const decide = await choosePhoto('look', 'unknown', createPicture(width))
    decide()
    await expect.element(page.getByText('Getting ready…')).not.toBeInTheDocument()
  }
  screening.level = 'clean'
  await page.getByRole('button', { name: 'Send again' }).click()
  const widths = () =>
    useMessages
      .getState()
      .threads.find((thread) => thread.id === id)!
      .messages.flatMap(({ photo }) => photo?.w ?? [])
  await expect.poll(widths).toEqual([30, 50, 30])
})

test('if a photo can’t be checked after the user has left, the photo and its text are there when they return', async () => {
  const { id, leave, renderThread } = await openConversation(2)
  const decide = await choosePhoto('look', 'unknown')
  await leave()
  // Drafts are stored, because the phone may end the app before the check does.
  expect(useDrafts.getState().unchecked[id]).toMatchObject([{ w: 30 }])
  await renderThread()
  await expect.element(page.getByText('Getting ready…')).toBeVisible()
  decide()
  await expect.element(page.getByRole('button', { name: 'Send again' })).toBeVisible()
  await expect.element(page.getByRole('textbox')).toHaveValue('look')
})

test('a photo that is being checked can be stopped, also after the user has left, and gives its text back', async () => {
  const { id, leave, renderThread } = await openConversation(2)
  const decide = await choosePhoto('look')
  await leave()
  await renderThread()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByText('Getting ready…')).not.toBeInTheDocument()
  await expect.element(page.getByRole('textbox')).toHaveValue('look')
  decide()
  await waitFrames(2)
  expect([useDrafts.getState().unchecked[id], useMessages.getState().threads.find((thread) => thread.id === id)!.messages.length]).toEqual([
    [],
    2,
  ])
})

test('the back button closes the choice between camera and gallery', async () => {
  await openConversation(2)
  await page.getByRole('button', { name: 'Send a photo' }).click()
  const gallery = page.getByRole('button', { name: 'Gallery' })
  await expect.element(gallery).toBeVisible()
  handleBack()
  await expect.element(gallery).not.toBeInTheDocument()
  await expect.element(page.getByRole('textbox')).toBeVisible()
})

test.each([
  ['clean', 'and more'],
  ['explicit', 'look\nand more'],
])('a photo takes the text that was in the field when it was chosen: %s', async (level, left) => {
  const { id } = await openConversation(2)
  const field = page.getByRole('textbox')
  const decide = await choosePhoto('look', level)
  await expect.element(field).toHaveValue('')
  await expect.element(page.getByText('Getting ready…')).toBeVisible()
  await field.fill('and more')
  decide()
  await expect.element(page.getByText('Getting ready…')).not.toBeInTheDocument()
  await expect.element(field).toHaveValue(left)
  const last = useMessages
    .getState()
    .threads.find((thread) => thread.id === id)!
    .messages.at(-1)!
  expect(last).toMatchObject(level === 'clean' ? { kind: 'photo', text: 'look' } : { text: 'Number 1 and more' })
})

test('an unsent message can be sent again, or deleted from its menu', async () => {
  const { script } = await openConversation(2)
  await script('trouble', { on: 'POST /conversations/:id/messages', drop: 'before', times: 99 })
  await userEvent.fill(page.getByRole('textbox'), 'Lost')
  await userEvent.keyboard('{Control>}{Enter}{/Control}')
  await expect.element(page.getByRole('button', { name: 'Send again' })).toBeVisible()
  await page.getByText('Lost', { exact: true }).click()
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await expect.element(page.getByText('Lost', { exact: true })).not.toBeInTheDocument()
})

test('a message that was written offline only waits, until there is a connection', async () => {
  await openConversation(2)
  onTestFinished(() => void dispatchEvent(new Event('online')))
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  dispatchEvent(new Event('offline'))
  await userEvent.fill(page.getByRole('textbox'), 'Landing soon')
  await userEvent.keyboard('{Control>}{Enter}{/Control}')
  await expect.element(page.getByText('Waiting to be sent')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Send again' })).not.toBeInTheDocument()
  await page.getByText('Landing soon', { exact: true }).click()
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toBeVisible()
  expect(page.getByRole('menuitem', { name: 'Send again' }).query()).toBeNull()
})

test('deleting a sent message asks first, and a received one can be reported', async () => {
  const { id } = await openConversation(2)
  useMessages.getState().receiveWire(id, { id: '9001', mine: false, text: 'Rude words', at: Date.now() })
  await page.getByText('Number 1 and more').click()
  expect(page.getByRole('menuitem', { name: 'Report' }).query()).toBeNull()
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('Number 1 and more')).not.toBeInTheDocument()
  await page.getByText('Rude words').click()
  await page.getByRole('menuitem', { name: 'Report' }).click()
  await page.getByText('Fraud').click()
  await page.getByRole('button', { name: 'Send report' }).click()
  expect(useReportQueue.getState().queue.map(({ key }) => key)).toEqual(['message:9001'])
})

test('a message of a kind newer than this version says that it can’t be shown', async () => {
  const { id } = await openConversation(2)
  await postMultipartMessage({ threadId: id, clientId: 'new' }, { kind: 'hologram' as 'photo' })
  await syncThread(id)
  await expect.element(page.getByText('can’t show that message')).toBeVisible()
})

function doubleTap(element: Element): void {
  const { x, y } = middleOf(element)
  // At once, because the mouse of a busy machine is too slow for a double tap.
  for (const what of ['pointerdown', 'pointerup', 'pointerdown', 'pointerup'])
    element.dispatchEvent(new PointerEvent(what, { bubbles: true, isPrimary: true, clientX: x, clientY: y }))
}

test('a double tap on a message that is still being sent shows no reaction', async () => {
  const { id, script } = await openConversation(2)
  await script('hold', { on: 'POST /conversations/:id/messages' })
  useMessages.getState().send(id, 'Under way')
  const words = page.getByRole('article').getByText('Under way')
  await expect.element(words).toBeVisible()
  doubleTap(words.element())
  await waitFrames(2)
  expect(document.querySelector('.bloom')).toBeNull()
  await script('letGo')
})

test('a double tap adds the love reaction, and the menu can reply', async () => {
  const { rows } = await openConversation(2)
  const words = page.getByText('Number 1 and more')
  doubleTap(words.element())
  await vi.waitFor(() => expect(rows()[1]!.querySelector('[data-react="love"]')).toBeTruthy())
  await words.click()
  await page.getByRole('menuitem', { name: 'Reply' }).click()
  await expect.element(page.getByText('Replying to your own message')).toBeVisible()
})

test('the user can reply with the keyboard alone, and every message says who wrote it', async () => {
  const { rows } = await openConversation(3)
  const article = (name: string) => page.getByRole('article', { name, exact: true })
  rows().at(-1)!.focus()
  await userEvent.keyboard('{ArrowUp}')
  await expect.element(article('You: Number 1 and more')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: 'Love it' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(article('You: Number 1 and more')).toHaveFocus()
  // Screen readers press it by a click without a pointer.
  ;(article('You: Number 1 and more').element() as HTMLElement).click()
  await expect.element(page.getByRole('button', { name: 'Love it' })).toHaveFocus()
  const reply = page.getByRole('menuitem', { name: 'Reply' })
  for (let k = 0; k < 8; k++) await userEvent.keyboard('{ArrowRight}')
  await expect.element(reply).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('By hand{Control>}{Enter}{/Control}')
  await expect.element(page.getByRole('article', { name: /^You: .*By hand$/ })).toBeVisible()
  await expect.element(page.getByRole('textbox')).toHaveFocus()
})

test('the arrow keys never leave the focused message covered by the header', async () => {
  const { rows } = await openConversation(30)
  rows().at(-1)!.focus()
  for (let k = 0; k < 14; k++) await userEvent.keyboard('{ArrowUp}')
  const header = page.getByRole('banner').element().getBoundingClientRect()
  expect(document.activeElement!.getBoundingClientRect().top).toBeGreaterThanOrEqual(header.bottom)
})

/** Provides a silent microphone. Returns a function that removes it. */
function giveMicrophone(): () => void {
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue({ state: 'granted' } as PermissionStatus)
  const { stream } = new AudioContext().createMediaStreamDestination()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  return () => {
    for (const track of stream.getTracks()) track.stop()
  }
}
const speakButton = () => page.getByRole('button', { name: 'Record a voice note' })
const middleOf = (element: Element) => {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

test('the microphone button grows under the finger, and if the microphone is lost, the recording so far can be played', async () => {
  const takeAway = giveMicrophone()
  const { rows } = await openConversation(2)
  const finger = middleOf(speakButton().element())
  const touch = (what: string, aside = 0) => new PointerEvent(what, { bubbles: true, clientX: finger.x - aside, clientY: finger.y })
  speakButton().element().dispatchEvent(touch('pointerdown'))
  const clock = page.getByRole('timer')
  await expect.element(clock).not.toHaveTextContent('0:00')
  const face = document.querySelector('.voice-face')!
  await vi.waitFor(() => expect(face.getBoundingClientRect().width).toBeGreaterThan(60))
  expect(middleOf(face).x).toBeCloseTo(finger.x, 0)
  expect(middleOf(face).y).toBeCloseTo(finger.y, 0)
  expect(face.getBoundingClientRect().right).toBeLessThanOrEqual(innerWidth)
  const time = clock.element().getBoundingClientRect()
  expect(document.querySelector('[data-bars]')!.getBoundingClientRect().right).toBeLessThanOrEqual(time.left)
  expect(time.right).toBeLessThanOrEqual(face.getBoundingClientRect().left)

  // The finger is on its way to discard the recording.
  dispatchEvent(touch('pointermove', 100))
  expect(document.querySelector('[data-intent]')).not.toBeNull()
  takeAway()
  await expect.element(page.getByRole('button', { name: 'Play' })).toBeVisible()
  expect(document.querySelector('[data-intent]')).toBeNull()
  dispatchEvent(touch('pointerup'))
  expect(rows()).toHaveLength(2)
})

test('a recording isn’t lost when the user leaves the conversation', async () => {
  giveMicrophone()
  const { leave, renderThread, rows } = await openConversation(2)
  speakButton().element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('timer')).not.toHaveTextContent('0:00')
  await leave()
  await renderThread()
  await expect.element(page.getByRole('button', { name: 'Play' })).toBeVisible()
  expect(rows()).toHaveLength(2)
})

test('a recording stops at its maximum length, and the user is told to send it and record the rest', async () => {
  giveMicrophone()
  await loadTexts()
  const { setTimeout } = window
  const hurry = ((run: () => void, ms?: number) => setTimeout(run, ms === MINUTE ? SECOND : ms)) as typeof setTimeout
  vi.spyOn(window, 'setTimeout').mockImplementation(hurry)
  onTestFinished(() => clearAlert())
  const { rows } = await openConversation(2)
  speakButton().element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('button', { name: 'Play' })).toBeVisible()
  await expect.poll(() => currentAlert()?.title).toBe('This voice note is full. Send it, then record the rest.')
  expect(rows()).toHaveLength(2)
})

test('if the user leaves before allowing the microphone, nothing is recorded', async () => {
  giveMicrophone()
  vi.mocked(navigator.permissions.query).mockResolvedValue({ state: 'prompt' } as PermissionStatus)
  const { leave } = await openConversation(2)
  const { getUserMedia } = navigator.mediaDevices
  let allow = (_: MediaStream) => {}
  vi.mocked(getUserMedia).mockReturnValueOnce(
    new Promise((resolve) => {
      allow = resolve
    }),
  )
  speakButton().element().focus()
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(getUserMedia).toHaveBeenCalledTimes(1))
  await leave()
  allow(new MediaStream())
  await waitFrames(2)
  expect(getUserMedia).toHaveBeenCalledTimes(1)
})

test('a recording of the last run shows up, even if it is read after the conversation has opened', async () => {
  const { id } = await openConversation(2)
  await expect.element(speakButton()).toBeVisible()
  saveRecording(id, { src: 'blob:', blob: new Blob(), duration: 3, peaks: [] })
  await expect.element(page.getByRole('button', { name: 'Play' })).toBeVisible()
})

test('a voice note that is still loading doesn’t start while the user is recording', async () => {
  giveMicrophone()
  const { script } = await openConversation(2)
  // Not the conversation's photo, which may still be loading.
  await script('hold', { on: 'GET /files/voice' })
  void playVoice({ id: '1', threadId: 1, src: `${buildSettings.apiRoot}/files/voice`, duration: 3 })
  expect(useVoicePlayerStore.getState()).toMatchObject({ id: '1', waiting: true })
  speakButton().element().focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('timer')).toBeVisible()
  expect(useVoicePlayerStore.getState()).toMatchObject({ id: null, waiting: false })
})
