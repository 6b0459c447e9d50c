import { bench } from 'vitest'
import { type ChatMessage, type ChatThread, toThread } from '#/messages/records'
import { mergePage, prependOlder, putMessage } from './merge'

const LENGTH = 10_000
const text = 'سلام'
const message = (id: number): ChatMessage => ({ id: String(id), mine: id % 2 === 0, text, at: id })
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, k) => message(from + k))

const empty = toThread({ id: 1, kind: 'support', muted: false, archived: false, unread: 0 }, [])!
const thread: ChatThread = { ...empty, older: 'more', messages: range(1000, 1000 + LENGTH) }
const newest = { messages: range(980 + LENGTH, 1020 + LENGTH), older: 'more' }
const context = { newestAsked: 999 + LENGTH, isWhole: true }

// A frame has 16 ms, and a cheap phone is about six times slower than a desktop computer.
bench('merge a new page into a conversation of 10,000 messages', () => void mergePage(thread, newest, context))
bench('add an older page before it', () => void prependOlder(thread, { messages: range(960, 1000), older: 'more' }))
bench('add one message', () => void putMessage(thread, message(1000 + LENGTH)))
