import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render, renderHook } from 'vitest-browser-react'
import { useProfileSyncStatus } from '#/account/profileSync'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { SECOND } from '#/lib/time'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { newSlot } from '../photoSlots'
import { useProfileStore, withSlots } from '../profileStore'
import { NameEditField } from './ProfileTextFields'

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
