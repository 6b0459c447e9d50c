import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useProfileStore } from '#/people/profileStore'
import { setLocale } from '#/ui/i18n/locale'
import { NameEditField } from './ProfileTextFields'

test('a profile that loads after the screen fills its fields, and blocked words aren’t saved', async () => {
  setLocale('en')
  await render(<NameEditField />)
  const field = page.getByRole('textbox', { name: 'Name' })
  await expect.element(field).toHaveValue('')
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
