import { MemoryRouter } from 'react-router'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { SECOND } from '#/lib/time'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useProfileStore } from '../profileStore'
import { BasicsStep } from './BasicsStep'
import { ProfileEditScreen } from './ProfileEditScreen'
import '#/ui/theme.css'

const { script, signIn } = claimStandIn()

beforeAll(async () => {
  setLocale('en')
  await loadTexts()
})

test('the chosen day stays when the wheel of months passes a shorter one', async () => {
  useProfileStore.setState({ birth: { y: 1999, m: 1, d: 31 } })
  await render(<BasicsStep />)
  const birth = () => useProfileStore.getState().birth
  ;(page.getByRole('listbox', { name: 'Month' }).element() as HTMLElement).focus()
  await userEvent.keyboard('{ArrowDown}')
  await expect.poll(birth).toEqual({ y: 1999, m: 2, d: 28 })
  await userEvent.keyboard('{ArrowDown}')
  await expect.poll(birth).toEqual({ y: 1999, m: 3, d: 31 })
  await expect.element(page.getByRole('listbox', { name: 'Day' }).getByRole('option', { name: '31', selected: true })).toBeVisible()
})

test('a date that takes long to choose doesn’t count as unsaved', async () => {
  await signIn()
  await script('hold', { on: 'PATCH /me/profile' })
  await render(<ProfileEditScreen />, { wrapper: MemoryRouter })
  await page.getByRole('button', { name: 'Date of birth' }).click()
  await expect.element(page.getByRole('listbox', { name: 'Day' })).toBeVisible()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(async () => {
    vi.useRealTimers()
    await script('letGo')
  })
  useProfileStore.setState({ birth: { y: 1999, m: 1, d: 2 } })
  const status = page.getByRole('status', { includeHidden: true })
  await expect.element(status).toHaveTextContent('Saving…')
  await vi.advanceTimersByTimeAsync(5 * SECOND)
  await userEvent.keyboard('{Escape}')
  await vi.advanceTimersByTimeAsync(SECOND)
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument()
  await expect.element(status).toHaveTextContent('Saving…')
})
