import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/** Where the user has seen the messages, or has said so. Archiving and sending are no reason to call `read`. */
const CALLERS = [
  'messages/inbox/MessagesTab.tsx',
  'messages/store/live.ts',
  'messages/thread/ConversationScreen.tsx',
  'notifications/presentNotification.ts',
]

test('only a few places mark messages as read, because their sender sees it', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!\.(test|testing))\.tsx?$/.test(file))
  const call = /(get|getState)\(\)\.read(Many)?\b|\bread(Many)?\b[^;{}]*\} = useMessages/
  expect(files.filter((file) => call.test(readFileSync(`src/${file}`, 'utf8'))).sort()).toEqual(CALLERS)
})
