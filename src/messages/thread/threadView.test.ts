import { beforeEach, expect, test, vi } from 'vitest'
import { chatBetween, sendMessage } from '../../../dev/server/routes/chats'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'

const server = standInForTests()
vi.stubGlobal('navigator', { onLine: true })
// Photos are only prepared here, because Node has no uploads.
vi.stubGlobal('XMLHttpRequest', function breakConnection() {
  throw new TypeError('Failed to fetch')
})

let me: User
let store: typeof import('#/messages/store/messagesStore')
let views: typeof import('./threadView')
beforeEach(async () => {
  vi.resetModules()
  me = await server.signIn({ name: 'Me' })
  store = await import('#/messages/store/messagesStore')
  views = await import('./threadView')
})

/** An open conversation with another user, who may already have written `theirs`. */
async function openConversation(theirs?: string) {
  const other = server.standIn.world.addUser({ name: 'Sara' })
  const chat = chatBetween(server.standIn.world, me, other)
  if (theirs) sendMessage(server.standIn, chat, other, { text: theirs })
  expect(await (await import('#/messages/store/receive/readMessages')).ensureThread(chat.id)).toBe(true)
  const messages = () => store.useMessages.getState().threads.find(({ id }) => id === chat.id)!.messages
  return { id: chat.id, view: views.createThreadView(chat.id), messages }
}

test('a draft stays until it is sent, and an edit doesn’t replace it', async () => {
  const { id, view, messages } = await openConversation('hello')
  view.getState().changeText('half a thou')
  view.getState().startEdit(messages()[0]!)
  const again = views.createThreadView(id).getState()
  expect(again.text).toBe('half a thou')
  expect(again.submitText()).toBe(true)
  expect(views.createThreadView(id).getState().text).toBe('')
})

test('after a cancelled edit, the draft quotes its message again', async () => {
  const { view, messages } = await openConversation('hello')
  view.getState().startReply(messages()[0]!)
  const { replyTo } = view.getState()
  view.getState().changeText('half a thought')
  view.getState().startEdit(messages()[0]!)
  expect(view.getState().replyTo).toBeNull()
  view.getState().endEdit()
  expect(view.getState()).toMatchObject({ text: 'half a thought', replyTo })
})

test('links can be sent only to people who have written back', async () => {
  const stranger = await openConversation()
  stranger.view.getState().changeText('see https://example.com')
  expect(stranger.view.getState().submitText()).toBe(false)
  expect(stranger.view.getState().text).toBe('see https://example.com')
  expect(stranger.messages()).toHaveLength(0)

  // Nor by way of an edit.
  stranger.view.getState().changeText('hello')
  stranger.view.getState().submitText()
  await vi.waitFor(() => expect(stranger.messages()[0]).toMatchObject({ text: 'hello', id: expect.stringMatching(/^\d+$/) }))
  stranger.view.getState().startEdit(stranger.messages()[0]!)
  stranger.view.getState().changeText('see https://example.com')
  expect(stranger.view.getState().submitText()).toBe(false)
  expect(stranger.messages()[0]?.text).toBe('hello')

  const friend = await openConversation('hello')
  friend.view.getState().changeText('see https://example.com')
  expect(friend.view.getState().submitText()).toBe(true)
  expect(friend.messages().at(-1)).toMatchObject({ mine: true, text: 'see https://example.com' })
  expect(friend.view.getState().text).toBe('')

  // On a new phone, the list comes before the messages.
  const { refreshThreads } = await import('#/messages/store/list/sync')
  const { hasWritten } = await import('#/messages/store/writers')
  const sara = server.standIn.world.addUser({ name: 'Sara' })
  const old = chatBetween(server.standIn.world, me, sara)
  sendMessage(server.standIn, old, sara, { text: 'hello' })
  await refreshThreads()
  expect(hasWritten(old.id)).toBe(true)

  // Deleting the conversation doesn't make the friend a stranger.
  store.useMessages.getState().clearThread(friend.id)
  expect(await (await import('#/messages/store/receive/readMessages')).ensureThread(friend.id)).toBe(true)
  friend.view.getState().changeText('see https://example.com')
  expect(friend.view.getState().submitText()).toBe(true)
})

test.each<[scope: string, theirs: string | undefined, photo: boolean, sticker: boolean]>([
  ['message', 'hello', false, false],
  ['message', undefined, false, false],
  ['message_new', 'hello', true, true],
  ['message_new', undefined, false, false],
  ['media', 'hello', false, true],
])(
  'what a sanction for "%s" allows if the other user has written "%s": a photo (%s), a sticker (%s)',
  async (scope, theirs, ...allowed) => {
    const { useAccountStore } = await import('#/core/access/accountStore')
    const { view } = await openConversation(theirs)
    useAccountStore.setState({ sanctions: [{ id: 1, scope, reason: 'spam', startsAt: 0, endsAt: null }] })
    view.getState().changeText('words')
    const { sendAttachment } = view.getState()
    expect([sendAttachment({ photo: { src: 'data:,', w: 1, h: 1 } }), sendAttachment({ sticker: { char: '🙂' } })]).toEqual(allowed)
    expect(view.getState().text).toBe(allowed[0] ? '' : 'words')
  },
)

test('a photo takes the text in the field with it, a sticker leaves it there', async () => {
  const { view, messages } = await openConversation('hello')
  view.getState().changeText('words')
  view.getState().sendAttachment({ sticker: { char: '🙂' } })
  expect(view.getState().text).toBe('words')
  view.getState().sendAttachment({ photo: { src: 'data:,', w: 1, h: 1 } })
  expect([view.getState().text, messages().at(-1)?.text]).toEqual(['', 'words'])
})

test('a photo that is being checked keeps its text and quote, and text written since then stays in the field', async () => {
  const { id, view, messages } = await openConversation('hello')
  const photo = { src: 'data:,', w: 1, h: 1 }
  const state = () => view.getState()
  const stop = views.showDraftChanges(id, view)
  state().startReply(messages()[0]!)
  state().changeText('look')
  const sent = state().takeText()
  expect([state().text, state().replyTo]).toEqual(['', null])
  state().changeText('what do you th')
  expect(state().sendAttachment({ photo }, sent)).toBe(true)
  sent.settleText(true)
  expect(messages().at(-1)).toMatchObject({ text: 'look', photo, replyTo: { id: messages()[0]!.id } })
  expect(state().text).toBe('what do you th')

  // This photo isn't sent, and the user has started to edit a message.
  const kept = state().takeText()
  state().changeText('more')
  state().startEdit(messages()[0]!)
  kept.settleText(false)
  expect(state().text).toBe('hello')
  state().endEdit()
  expect(state().text).toBe('what do you th\nmore')
  stop()
})

test.each([
  ['follows the photo', 60_000, ['look', 'this is my cat', 'and my dog']],
  ['goes first if the check takes long', 0, ['this is my cat', 'and my dog', 'look']],
])('a text written while a photo is checked %s', async (_, ms, texts) => {
  const { view, messages } = await openConversation('hello')
  const { FILE_TIMEOUT } = await import('#/messages/store/send/sendMessages')
  FILE_TIMEOUT.ms = ms
  const { changeText, submitText, takeText, sendAttachment } = view.getState()
  changeText('look')
  const taken = takeText()
  for (const text of ['this is my cat', 'and my dog']) {
    changeText(text)
    expect([submitText(), view.getState().text]).toEqual([true, ''])
  }
  const sent = () => messages().flatMap(({ mine, text }) => (mine ? text : []))
  if (!ms) await vi.waitFor(() => expect(sent()).toHaveLength(2))
  taken.settleText(sendAttachment({ photo: { src: 'data:,', w: 1, h: 1 } }, taken))
  await vi.waitFor(() => expect(sent()).toEqual(texts))
})

test('if the user leaves while a photo is checked, later text stays, and the photo’s text returns if it isn’t sent', async () => {
  const { id, view } = await openConversation('hello')
  view.getState().changeText('look')
  const taken = view.getState().takeText()
  const again = views.createThreadView(id)
  const stop = views.showDraftChanges(id, again)
  expect(again.getState().text).toBe('')
  again.getState().changeText('new')
  view.getState().sendAttachment({ photo: { src: 'data:,', w: 1, h: 1 } }, taken)
  expect(again.getState().text).toBe('new')
  taken.settleText(false)
  expect(again.getState().text).toBe('look\nnew')
  // The app ends before the check has finished.
  again.getState().takeText()
  vi.resetModules()
  expect((await import('#/messages/draftsStore')).draftOf(id)).toBe('look\nnew')
  stop()
})

test.each([
  ['the first photo is refused first', [0, 1, 2]],
  ['the last photo is refused first', [2, 1, 0]],
  ['the middle photo is refused first', [1, 0, 2]],
])('refused photos return their texts in the order in which they were written: %s', async (_, order) => {
  const { id, view } = await openConversation('hello')
  const stop = views.showDraftChanges(id, view)
  const photos = ['one', 'two', 'three'].map((words) => {
    view.getState().changeText(words)
    return view.getState().takeText()
  })
  view.getState().changeText('typed')
  for (const k of order) {
    photos[k]!.settleText(false)
    // The app may end at any time, so the stored draft must always be complete.
    vi.resetModules()
    expect((await import('#/messages/draftsStore')).draftOf(id)).toBe('one\ntwo\nthree\ntyped')
  }
  expect(view.getState().text).toBe('one\ntwo\nthree\ntyped')
  stop()
})

test('after an edit, the earlier draft is back in the field', async () => {
  const { id, view, messages } = await openConversation('hello')
  view.getState().changeText('first')
  view.getState().submitText()
  await vi.waitFor(() => expect(messages().at(-1)?.state).toBeUndefined())
  view.getState().changeText('half a thought')
  const end = views.endOutdatedEdit(id, view)
  view.getState().startEdit(messages().at(-1)!)
  expect(view.getState().text).toBe('first')
  view.getState().changeText('second')
  view.getState().submitText()
  expect([messages().at(-1)?.text, view.getState().text]).toEqual(['second', 'half a thought'])

  // The time for edits ends while the user is typing.
  const stop = views.showDraftChanges(id, view)
  const { setMessages } = await import('#/messages/store/setMessages.testing')
  const moveMessages = (at: number) =>
    setMessages(({ threads }) => ({
      threads: threads.map((thread) => ({ ...thread, messages: thread.messages.map((message) => ({ ...message, at })) })),
    }))
  view.getState().startEdit(messages().at(-1)!)
  view.getState().changeText('third')
  moveMessages(0)
  expect([view.getState().editing, view.getState().text]).toEqual([null, 'half a thought\nthird'])
  moveMessages(Date.now())
  view.getState().changeText('half a thought')
  stop()

  // The message is deleted while the user is editing it.
  view.getState().startEdit(messages().at(-1)!)
  store.useMessages.getState().deleteMessage(id, messages().at(-1)!.id)
  expect([view.getState().editing, view.getState().text]).toEqual([null, 'half a thought'])
  end()
})

test('while the user records a voice note, the other user is told so every four seconds', async () => {
  const { reportTyping } = await import('./reportTyping')
  const { id, view } = await openConversation()
  // The clock stands still between the ticks, because a browser's ticks can be early.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const stop = reportTyping(id, view)
  try {
    view.setState({ isRecording: true })
    vi.advanceTimersByTime(8000)
  } finally {
    stop()
    vi.useRealTimers()
  }
  const countSignals = () => server.standIn.calls.filter(({ path, body }) => path.endsWith('/typing') && body.what === 'voice').length
  await expect.poll(countSignals).toBe(3)
})
