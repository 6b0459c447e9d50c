import { expect, test, vi } from 'vitest'
import { resamplePeaks } from '#/core/media/resamplePeaks'
import { SECOND } from '#/lib/time'
import { supportPerson } from '#/messages/officialPeople'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { setMessages } from '#/messages/store/setMessages.testing'
import { ignoreRelease } from './holdToSpeak'
import { nextVoiceAfter } from './nextVoiceAfter'
import { cachedVoiceUrl, downloadVoice } from './voiceCache'

test('recorded levels become the requested number of bars, however many there are', () => {
  expect(resamplePeaks([], 3)).toEqual([0.08, 0.08, 0.08])
  expect(resamplePeaks([0, 0, 0, 0], 2)).toEqual([0.08, 0.08])
  expect(resamplePeaks([0.1, 0.3, 0.4, 0.4], 2)).toEqual([0.5, 1])
  expect(resamplePeaks([0.5], 3)).toEqual([1, 1, 1])
})

test('the next voice note is the next one that isn’t deleted, from either user', () => {
  const createMessage = (id: string, more: Partial<ChatMessage>): ChatMessage => ({ id, mine: false, text: '', at: Number(id), ...more })
  const createNote = (id: string, more: Partial<ChatMessage> = {}) =>
    createMessage(id, { kind: 'voice', voice: { src: `/${id}`, duration: 4, peaks: [] }, ...more })
  const messages = [
    createNote('1', { clientId: 'me-1' }),
    createMessage('2', {}),
    createNote('3', { deleted: true }),
    createNote('4', { mine: true }),
  ]
  const rest = { connected: true, priority: false, request: false, muted: false, archived: false, unread: 0, unseen: 0, countedUpTo: 4 }
  const thread: ChatThread = { id: 7, person: supportPerson(), messages, ...rest }
  setMessages({ threads: [thread] })

  const after = (id: string, threadId = 7) => nextVoiceAfter({ id, threadId, src: '', duration: 1 })
  expect(after('1')).toEqual({ id: '4', threadId: 7, src: '/4', duration: 4 })
  // It started before the server had assigned its id.
  expect(after('me-1')?.id).toBe('4')
  expect(after('4')).toBeNull()
  expect(after('1', 8)).toBeNull()
})

test('a note that has been played isn’t loaded again when the server signs its address anew', async () => {
  const stored = new Map<string, Response>()
  const cache = {
    match: async (src: string) => stored.get(src)?.clone(),
    put: async (src: string, note: Response) => void stored.set(src, note),
  }
  vi.stubGlobal('caches', { open: async () => cache })
  vi.stubGlobal('fetch', async () => new Response('note'))
  try {
    const played = await downloadVoice('https://files.example/5?signature=a', () => {}, new AbortController().signal)
    expect(await cachedVoiceUrl('https://files.example/5?signature=b')).toBe(played)
    await vi.waitFor(() => expect([...stored.keys()]).toEqual(['https://files.example/5']))
  } finally {
    vi.unstubAllGlobals()
  }
})

test('a note whose connection is dead stops loading, even if a part of it has arrived', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
    const body = new ReadableStream({
      start(note) {
        note.enqueue(new Uint8Array(5))
        signal!.addEventListener('abort', () => note.error(signal!.reason))
      },
    })
    return new Response(body)
  })
  try {
    const handleEnd = vi.fn()
    downloadVoice('https://files.example/6', () => {}, new AbortController().signal).catch(handleEnd)
    await vi.advanceTimersByTimeAsync(21 * SECOND)
    expect(handleEnd).toHaveBeenCalled()
  } finally {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

test('lifting the finger that opened a sheet doesn’t press the sheet, but the next touch does', () => {
  const page = new EventTarget()
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.useFakeTimers()
  const dispatchPointer = (name: string) => page.dispatchEvent(Object.assign(new Event(name, { cancelable: true }), { pointerId: 3 }))
  try {
    ignoreRelease({ pointerId: 3 })
    dispatchPointer('pointerup')
    expect(dispatchPointer('click')).toBe(false)
    vi.advanceTimersByTime(300)
    expect(dispatchPointer('click')).toBe(true)
  } finally {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})
