import { flushSync } from 'react-dom'
import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { QUICK_START_STEPS, useQuickStartStore } from '#/account/quickStartStore'
import { setLocale } from '#/core/i18n/locale'
import { useSessionStore } from '#/core/session/sessionStore'
import { tap } from '#/ui/kit/taps/finger.testing'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useProfileStore } from '../profileStore'
import { saveProfileNow } from '../profileSync'
import { QuickStartOverlay } from './QuickStartOverlay'
import { quickStartGate } from './quickStartGate'
import '#/ui/theme.css'

const { signIn } = claimStandIn()
const open = () =>
  render(
    <MemoryRouter>
      <button type="button">Behind</button>
      <QuickStartOverlay />
    </MemoryRouter>,
  )
const button = (name: string) => page.getByRole('button', { name })
const profile = useProfileStore.getState

beforeEach(async () => {
  setLocale('en')
  profile().reset()
  useQuickStartStore.setState(useQuickStartStore.getInitialState(), true)
  useProfileStore.setState({ forUser: await signIn() })
})

test('the first steps have five questions; each can be continued once answered, and pays once saved', async () => {
  await open()
  await expect.element(button('Continue')).toBeDisabled()
  await page.getByLabelText('Name').fill('S')
  await expect.element(page.getByText('Write at least 2 characters')).toBeVisible()
  await expect.element(button('Continue')).toBeDisabled()
  await page.getByLabelText('Name').fill('Sa')
  await button('Continue').click()
  await expect.element(page.getByRole('listbox', { name: 'Year' })).toBeVisible()
  expect(profile().birth).toBeNull()
  await expect.element(page.getByRole('img', { name: 'You’ve received 10 coins' })).toBeVisible()
  await page.getByRole('listbox', { name: 'Day' }).getByRole('option', { name: '2', exact: true }).click()
  await button('Woman').click()
  await expect.poll(() => profile().birth).toEqual({ y: new Date().getFullYear() - 25, m: 1, d: 2 })
  await button('Continue').click()
  await expect.element(button('Looks good +10 coins')).toBeDisabled()
  // Other users don't see avatars, so choosing one isn't paid.
  await button('Avatar').first().click()
  await expect.element(page.getByText('+10 coins')).not.toBeInTheDocument()
  await button('Looks good').click()
  for (const name of ['Books', 'Food', 'Travel']) await button(name).click()
  await button('Continue').click()
  await button('Choose a city').click()
  await expect.element(page.getByRole('textbox', { name: 'City or province' })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  // Closing the picker without a city sets no place.
  await expect.element(page.getByRole('button', { name: /^Finish/ })).toBeDisabled()
  await button('Choose a city').click()
  await page.getByRole('textbox', { name: 'City or province' }).fill('shiraz')
  await page.getByRole('dialog').getByRole('button', { name: 'Shiraz' }).first().click()
  await page.getByRole('button', { name: /^Finish/ }).click()
  await expect.element(page.getByRole('region', { name: 'Your profile so far' })).not.toBeInTheDocument()
  expect(profile()).toMatchObject({ done: true, place: { mode: 'manual', cityId: 'shiraz' }, consent: { version: '1.0' } })
})

test('questions that the profile already answers are skipped, and each new question gets the focus', async () => {
  profile().setName('Sara')
  useProfileStore.setState({ photos: ['https://cdn.example/1.jpg'], interests: ['books', 'food', 'travel'] })
  await open()
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveFocus()
  expect(button('Behind').query()).toBeNull()
  await page.getByRole('listbox', { name: 'Day' }).getByRole('option', { name: '2', exact: true }).click()
  await button('Woman').click()
  await button('Continue').click()
  const last = page.getByRole('heading', { name: 'Where should you show up?' })
  await expect.element(last).toHaveFocus()
  await expect.element(page.getByRole('button', { name: /^Finish/ })).toBeDisabled()
})

test('a refused age is explained beside the pickers, and the user can’t continue', async () => {
  useQuickStartStore.setState({ step: 'basics' })
  const today = new Date()
  useProfileStore.setState({ gender: 'man', birth: { y: today.getFullYear() - 17, m: 1, d: 1 } })
  await open()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your age must be between 18 and 100')
  await expect.element(button('Continue')).toBeDisabled()
  await expect.element(button('Skip')).toBeEnabled()
})

test('only the chosen date of birth is sent, and none that the wheels have passed', async () => {
  const calls = vi.spyOn(window, 'fetch')
  onTestFinished(() => calls.mockRestore())
  const sentDates = () => calls.mock.calls.flatMap(([, options]) => /birth_date":"([^"]+)/.exec(String(options?.body))?.[1] ?? [])
  useQuickStartStore.setState({ step: 'basics' })
  await open()
  for (const day of ['2', '3']) {
    await page.getByRole('listbox', { name: 'Day' }).getByRole('option', { name: day, exact: true }).click()
    await expect.poll(() => profile().birth?.d).toBe(Number(day))
    void saveProfileNow()
  }
  await button('Skip').click()
  await expect.poll(sentDates).toEqual([`${new Date().getFullYear() - 25}-01-03`])
})

test('the user can’t continue with a name that breaks the rules, and skipping the question drops the name', async () => {
  await open()
  await page.getByRole('textbox', { name: 'Name' }).fill('Sara 09121234567')
  await expect.element(page.getByText('Everyone sees this name')).toBeVisible()
  await expect.element(page.getByRole('button', { name: /^Continue/ })).toBeDisabled()
  await button('Skip').click()
  await expect.poll(() => profile().name).toBe('')
})

test('the first steps wait for the account’s profile, and don’t open again after they were closed', async () => {
  useProfileStore.setState({ forUser: null })
  await open()
  const region = page.getByRole('region', { name: 'Your profile so far' })
  expect(region.query()).toBeNull()
  // Only a new guest's profile needn't be read first.
  useSessionStore.setState({ guestAt: 1, isNew: null })
  expect(quickStartGate.isOpen()).toBe(false)
  useSessionStore.setState({ isNew: true })
  await expect.element(region).toBeVisible()
  useSessionStore.setState({ guestAt: null })
  await expect.element(region).not.toBeInTheDocument()
  useProfileStore.setState({ forUser: useSessionStore.getState().userId })
  await expect.element(region).toBeVisible()
  await userEvent.click(button('Go on another time'))
  await expect.element(region).not.toBeInTheDocument()
  expect(profile().done).toBe(false)
})

test('a link that opens as the first steps close may still ask its question once they have faded out', async () => {
  await open()
  const region = page.getByRole('region', { name: 'Your profile so far' })
  await expect.element(region).toBeVisible()
  flushSync(() => useQuickStartStore.getState().dismiss())
  const isStillHere = guardNavigation()
  await expect.element(region).not.toBeInTheDocument()
  expect(isStillHere()).toBe(true)
})

test('a double tap on “Skip” skips one question', async () => {
  await open()
  const skip = button('Skip').element()
  const at = Date.now()
  await tap(skip, at)
  await expect.poll(() => useQuickStartStore.getState().step).toBe(QUICK_START_STEPS[1])
  await expect.element(page.getByRole('listbox', { name: 'Year' })).toBeVisible()
  await tap(skip, at + 150)
  // A later tap counts. On a busy machine, the question may have appeared late.
  const next = Date.now() + 800
  await tap(skip, next)
  await expect.poll(() => useQuickStartStore.getState().step).toBe(QUICK_START_STEPS[2])
})
