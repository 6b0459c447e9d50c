import { MemoryRouter } from 'react-router'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render, renderHook } from 'vitest-browser-react'
import { useProfileSyncStatus } from '#/account/profileSync'
import { useAccountStore } from '#/core/access/accountStore'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { SECOND } from '#/lib/time'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { newSlot } from '../photoSlots'
import { useProfileStore, withSlots } from '../profileStore'
import { NameStep } from './NameStep'
import { BioEditField, NameEditField } from './ProfileTextFields'
import { SETUP_BIO_MAX } from './setupSteps'

const { script, signIn } = claimStandIn()

test('a profile that loads after the screen fills its fields, and blocked words aren’t saved', async () => {
  setLocale('en')
  await render(<NameEditField />)
  const field = page.getByRole('textbox', { name: 'Name' })
  await expect.element(field).toHaveValue('')
  // The profile loads after the user has tapped the field.
  await field.click()
  useProfileStore.getState().setName('Sara')
  await expect.element(field).toHaveValue('Sara')
  await field.fill('Sara 0912123456')
  // After the next digit, no part of the number stays in the profile.
  for (const unfit of ['Sara 09121234567', 'S', '']) {
    await field.fill(unfit)
    await expect.element(field).toHaveValue(unfit)
    expect(useProfileStore.getState().name).toBe('Sara')
  }
  await field.fill('Sara R')
  expect(useProfileStore.getState().name).toBe('Sara R')
})

test('a restriction locks its field and says why, before anything is written', async () => {
  setLocale('en')
  const sanction = { id: 1, scope: 'bio', reason: 'spam', startsAt: 0, endsAt: null }
  useAccountStore.getState().hydrate({ sanctions: [sanction] })
  onTestFinished(() => useAccountStore.getState().clear())
  await render(
    <>
      <NameEditField />
      <BioEditField />
    </>,
  )
  await expect.element(page.getByRole('textbox', { name: 'Name' })).not.toHaveAttribute('readonly')
  await expect.element(page.getByRole('textbox', { name: 'Intro' })).toHaveAttribute('readonly')
  await expect.element(page.getByText('Writing an intro is off for you. Reason: Spam or advertising.')).toBeVisible()
})

test('“Next” leads from the name to the intro, and correcting a full intro keeps its end', async () => {
  setLocale('en')
  useProfileStore.setState({ name: 'Sara', bio: `Hello${'.'.repeat(SETUP_BIO_MAX - 8)}end` })
  await render(<NameStep />, { wrapper: MemoryRouter })
  await page.getByRole('textbox', { name: 'Name' }).click()
  await userEvent.keyboard('{Enter}')
  const intro = document.querySelector('textarea')!
  await expect.poll(() => document.activeElement).toBe(intro)
  intro.setSelectionRange(5, 5)
  await userEvent.keyboard(',')
  expect(useProfileStore.getState().bio).toMatch(/^Hello\..*end$/)
  await expect.poll(() => intro.selectionStart).toBe(5)
})

test('a text counts as unsaved only some seconds after the user has stopped typing', async () => {
  await signIn()
  await script('hold', { on: 'PATCH /me/profile' })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(async () => {
    vi.useRealTimers()
    await script('letGo')
  })
  const { result, act } = await renderHook(useProfileSyncStatus)
  const advanceTime = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  for (const bio of ['N', 'Ni', 'Nig', 'Nigh', 'Night']) {
    await act(() => useProfileStore.getState().setBio(bio))
    await advanceTime(SECOND)
  }
  expect(result.current).toBe('saving')
  await advanceTime(4 * SECOND)
  expect(result.current).toBe('offline')
})

test('while a photo can’t be sent, the profile stays unsaved during each attempt', async () => {
  await signIn()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const photo = newSlot('data:image/webp;base64,')
  useProfileStore.setState(withSlots([photo]))
  const { result, act } = await renderHook(useProfileSyncStatus)
  await act(async () => void (await vi.advanceTimersByTimeAsync(4 * SECOND)))
  expect(result.current).toBe('offline')
  await act(() => useProfileStore.setState(withSlots([{ ...photo, sentAt: 1 }])))
  expect(result.current).toBe('offline')
})

test('without an account, the profile isn’t described as being saved', async () => {
  await storeTokens()
  useProfileStore.getState().setBio('Night skies')
  const { result } = await renderHook(useProfileSyncStatus)
  expect(result.current).toBe('idle')
})
