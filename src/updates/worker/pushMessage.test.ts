import { expect, test, vi } from 'vitest'
import { notificationOf } from './pushMessage'

test.each([
  ['kivora://chat/5', 'kivora://chat/5'],
  ['/messages/5?from=push', '/messages/5?from=push'],
  ['//elsewhere.example/x', '/'],
  ['https://elsewhere.example/x', '/'],
  ['javascript:alert(1)', '/'],
  [undefined, '/'],
])('a push message with the link %s opens %s', (link, leads) => {
  expect(notificationOf({ link }).options.data.link).toBe(leads)
})

test('a notification has at most two buttons, all with labels, and its tag defaults to its type', () => {
  vi.setSystemTime(7)
  const { options } = notificationOf({ actions: 'reply, roll ,toString,claim', type: 'turn', alertOnce: '1', at: 'soon' })
  expect(options.actions.map(({ action }) => action)).toEqual(['reply', 'roll'])
  expect(options).toMatchObject({ tag: 'turn', renotify: false, silent: false, timestamp: 7 })
  vi.useRealTimers()
})
