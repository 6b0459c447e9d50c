import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useProfileStore } from '../profileStore'
import { BasicsStep } from './BasicsStep'
import '#/ui/theme.css'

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
