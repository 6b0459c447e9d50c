import { afterEach, expect, test, vi } from 'vitest'
import { startInBrowser, startOnPhone } from '../../dev/shell/surroundings'

afterEach(() => void vi.useRealTimers())

const WEEK = 7 * 86_400_000

test('the app asks by itself at most twice, a week apart, while the button in the settings always asks', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  startOnPhone({
    PushNotifications: { checkPermissions: { answer: { receive: 'prompt' } }, requestPermissions: { answer: { receive: 'denied' } } },
  })
  const { askNotificationPermission, shouldAskNotifications } = await import('./askPermission')
  const { useNotificationsStore } = await import('./notificationsStore')
  expect(await shouldAskNotifications('manual')).toBe(false)
  expect(await shouldAskNotifications('first-message')).toBe(true)
  expect(await askNotificationPermission('first-message')).toBe('denied')
  vi.setSystemTime(Date.now() + WEEK - 1)
  expect(await shouldAskNotifications('profile-done')).toBe(false)
  vi.setSystemTime(Date.now() + 1)
  expect(await shouldAskNotifications('profile-done')).toBe(true)
  await askNotificationPermission('profile-done')
  vi.setSystemTime(Date.now() + 9 * WEEK)
  expect(await shouldAskNotifications('profile-done')).toBe(false)
  await askNotificationPermission('manual')
  expect(useNotificationsStore.getState().permission.asked).toBe(3)
})

test('after a grant, a new phone that gets this one’s data is asked again', async () => {
  const shell = startOnPhone({ PushNotifications: { checkPermissions: { answer: { receive: 'prompt' } } } })
  const { askNotificationPermission, shouldAskNotifications } = await import('./askPermission')
  for (let k = 0; k < 2; k++) await askNotificationPermission('manual')
  expect(await shouldAskNotifications('first-message')).toBe(false)
  shell.reply('PushNotifications', 'checkPermissions', { answer: { receive: 'granted' } })
  await shouldAskNotifications('first-message')
  shell.reply('PushNotifications', 'checkPermissions', { answer: { receive: 'prompt' } })
  expect(await shouldAskNotifications('first-message')).toBe(true)
})

test.each([
  [{ answer: { receive: 'granted' } }, 'granted'],
  [{ answer: { receive: 'denied' } }, 'denied'],
  [{ answer: { receive: 'prompt-with-rationale' } }, 'prompt'],
  [{ error: 'no activity' }, 'unknown'],
])('the phone’s response %j means %s', async (reply, state) => {
  startOnPhone({ PushNotifications: { checkPermissions: reply } })
  const { notificationPermission, shouldAskNotifications } = await import('./askPermission')
  expect(await notificationPermission()).toBe(state)
  expect(await shouldAskNotifications('first-message')).toBe(state === 'prompt')
})

test.each([
  ['app.kivora', 1],
  ['somebody.else', 0],
])('once the user has allowed notifications, %s registers %i times for pushes', async (id, times) => {
  const info = vi.spyOn(console, 'info').mockReturnValue()
  const shell = startOnPhone({ App: { getInfo: { answer: { id } } } })
  const { askNotificationPermission } = await import('./askPermission')
  expect(await askNotificationPermission('manual')).toBe('granted')
  await vi.waitFor(() => expect(shell.calls.some(({ method }) => method === 'getInfo')).toBe(true))
  await new Promise((resolve) => setTimeout(resolve))
  expect(shell.calls.filter(({ method }) => method === 'register')).toHaveLength(times)
  expect(info).toHaveBeenCalledTimes(1 - times)
  info.mockRestore()
})

test('the user isn’t asked where pushes are impossible', async () => {
  startInBrowser()
  const { askNotificationPermission, notificationPermission } = await import('./askPermission')
  expect(await notificationPermission()).toBe('unknown')
  expect(await askNotificationPermission('manual')).toBe('unknown')
})
