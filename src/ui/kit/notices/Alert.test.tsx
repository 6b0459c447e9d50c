import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { setLocale } from '#/core/i18n/locale'
import { provideInterruptionCheck } from '#/ui/navigation/guardNavigation'
import { setUserActivity } from '#/ui/navigation/interruptions/whenFree'
import { touch } from '../taps/finger.testing'
import { Alert } from './Alert'
import { type AlertSpec, clearAlert, pushAlert } from './alertStore'

beforeEach(async () => {
  await render(<Alert />)
})
afterEach(() => {
  vi.useRealTimers()
  clearAlert()
})

const card = () => document.querySelector<HTMLElement>('[role=status] .glass')
const shown = () => card()?.textContent ?? null

async function pushAndWait(spec: Partial<AlertSpec> = {}): Promise<void> {
  pushAlert({ id: 'a', title: 'A', ...spec })
  await vi.waitFor(() => expect(shown()).toContain(spec.title ?? 'A'), { interval: 1 })
}

const getTextAfter = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms)
  return shown()
}

test('disappears after its time, which begins anew with each notice, also with the same id', async () => {
  vi.useFakeTimers()
  await pushAndWait({ ms: 4000 })
  await getTextAfter(2400)
  await pushAndWait({ id: 'b', title: 'B', ms: 4000 })
  expect(await getTextAfter(2400)).toBe('B')
  await pushAndWait({ id: 'b', title: 'B again', ms: 4000 })
  expect(await getTextAfter(3900)).toBe('B again')
  expect(await getTextAfter(200)).toBeNull()
})

test.for([
  ['stays until a slow reader has read it', 'browse', undefined, 7300],
  ['goes earlier during a match', 'play', undefined, 4900],
  ['goes earlier while the user creates something', 'make', undefined, 4900],
  ['goes earlier if it covers buttons', 'browse', () => {}, 4900],
] as const)('a long text %s', async ([, activity, onPress, staysMs]) => {
  setUserActivity(activity)
  onTestFinished(() => setUserActivity('browse'))
  vi.useFakeTimers()
  const title = 'That price has changed, so nothing was bought.'
  await pushAndWait({ title, ms: 1000, onPress })
  expect(await getTextAfter(staysMs)).toBe(title)
  expect(await getTextAfter(100)).toBeNull()
})

test('while it appears by itself, a finger on its way still reaches what is below', async () => {
  provideInterruptionCheck(() => true)
  onTestFinished(() => provideInterruptionCheck(() => false))
  await pushAndWait({ ms: 0, onPress: () => {} })
  const { x, y } = card()!.getBoundingClientRect()
  const isOnTop = () => card()!.contains(document.elementFromPoint(x + 20, y + 20))
  expect(isOnTop()).toBe(false)
  await expect.poll(isOnTop).toBe(true)
})

test('stays if its time is 0, and only its own id removes it', async () => {
  vi.useFakeTimers()
  await pushAndWait({ ms: 0 })
  clearAlert('other')
  expect(await getTextAfter(60_000)).toBe('A')
  clearAlert('a')
  expect(await getTextAfter(0)).toBeNull()
})

test.for([
  { place: 'top', by: -44, goes: false },
  { place: 'top', by: -45, goes: true },
  { place: 'top', by: 100, goes: false },
  { place: 'bottom', by: 45, goes: true },
  { place: 'bottom', by: -100, goes: false },
] as const)('at the $place, a drag of $by px dismisses the notice: $goes', async ({ place, by, goes }) => {
  const onPress = vi.fn()
  await pushAndWait({ place, onPress, ms: 0 })
  await Promise.all(
    card()!
      .getAnimations()
      .map((entrance) => entrance.finished),
  )
  const { top } = card()!.getBoundingClientRect()
  const finger = await touch(card()!)
  await finger.move(0, by)
  const followed = Math.sign(by) === (place === 'top' ? -1 : 1) ? by : by * 0.18
  await expect.poll(() => card()!.getBoundingClientRect().top - top).toBeCloseTo(followed, 0)
  await finger.lift()
  if (goes) await expect.poll(shown).toBeNull()
  else await expect.poll(() => card()!.getBoundingClientRect().top).toBe(top)
  expect(onPress).not.toHaveBeenCalled()
})

test('a long English name and message in the Persian app are truncated at their end', async () => {
  document.documentElement.dir = 'rtl'
  onTestFinished(() => {
    document.documentElement.dir = 'ltr'
  })
  const [title, body] = ['\u2068Alexandra Featherstonehaugh of Isfahan and Shiraz\u2069 پیام داد', 'I looked at the pictures again']
  await pushAndWait({ title, body, ms: 0 })
  const name = page.getByText('Alexandra').element()
  const start = document.createRange()
  start.setStart(name.firstChild!, 0)
  start.setEnd(name.firstChild!, 'Alexandra'.length)
  expect(start.getBoundingClientRect().left).toBeGreaterThanOrEqual(name.getBoundingClientRect().left)
  expect(getComputedStyle(page.getByText(body).element()).direction).toBe('ltr')
})

test('a tap or the Enter key runs the notice’s action, which may show another notice with the same id', async () => {
  await pushAndWait({
    ms: 0,
    onPress: () =>
      pushAlert({
        id: 'a',
        title: 'next',
        ms: 0,
        action: { label: 'undo', onPress: () => pushAlert({ id: 'a', title: 'undone', ms: 0 }) },
      }),
  })
  card()!.querySelector('button')!.focus()
  await userEvent.keyboard('{Enter}')
  await expect.poll(shown).toBe('nextundo')
  await page.getByRole('button', { name: 'undo' }).click()
  await expect.poll(shown).toBe('undone')
})

test('a notice without an action lets touches through, except on its button', async () => {
  await pushAndWait({ ms: 60_000, action: { label: 'undo', onPress: () => {} } })
  const getElementAtMiddle = (element: Element) => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return document.elementFromPoint(x + width / 2, y + height / 2)
  }
  const undo = page.getByRole('button', { name: 'undo' }).element()
  expect([card()!.contains(getElementAtMiddle(card()!)), getElementAtMiddle(undo)]).toEqual([false, undo])
  await pushAndWait({ ms: 60_000, onPress: () => {} })
  await expect.poll(() => card()!.contains(getElementAtMiddle(card()!))).toBe(true)
})

test('the user can reply within the notice, but not with an empty text', async () => {
  const reply = vi.fn()
  vi.useFakeTimers()
  await pushAndWait({ reply, replyLabel: 'Reply', sendLabel: 'Send', ms: 2500 })
  await page.getByRole('button', { name: 'Reply' }).click()
  const field = page.getByRole('textbox', { name: 'Reply' })
  await expect.element(field).toHaveFocus()
  await userEvent.keyboard('  {Enter}')
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeDisabled()
  expect(await getTextAfter(60_000)).not.toBeNull()
  await userEvent.keyboard('hello {Enter}')
  expect(reply.mock.calls).toEqual([['hello']])
  await expect.poll(shown).toBeNull()
})

test.for([
  { how: 'Back', leave: () => history.back() },
  { how: 'Escape', leave: () => userEvent.keyboard('{Escape}') },
  { how: 'the close button', leave: () => page.getByRole('button', { name: 'Close' }).click() },
  { how: 'another notice', leave: () => pushAlert({ id: 'b', title: 'B' }) },
])('$how ends a reply, and the text isn’t lost', async ({ leave }) => {
  setLocale('en')
  const [reply, unsent] = [vi.fn(), vi.fn()]
  await pushAndWait({ reply, unsent, replyLabel: 'Reply', sendLabel: 'Send', ms: 0 })
  await page.getByRole('button', { name: 'Reply' }).click()
  await page.getByRole('textbox', { name: 'Reply' }).fill('hello ')
  await leave()
  await expect.poll(() => unsent.mock.calls).toEqual([['hello']])
  expect([reply.mock.calls.length, shown()?.includes('A') ?? false]).toEqual([0, false])
})

test('its time pauses while the app is in the background', async () => {
  const isHidden = vi.spyOn(document, 'hidden', 'get')
  const setVisible = (shown: boolean) => {
    isHidden.mockReturnValue(!shown)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  vi.useFakeTimers()
  await pushAndWait({ ms: 4000 })
  await getTextAfter(3600)
  setVisible(false)
  expect(await getTextAfter(60_000)).toBe('A')
  setVisible(true)
  expect(await getTextAfter(300)).toBe('A')
  expect(await getTextAfter(200)).toBeNull()
  isHidden.mockRestore()
})
