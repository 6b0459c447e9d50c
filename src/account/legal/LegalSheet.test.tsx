import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { handleBack } from '#/ui/navigation/backStack'
import { setUserActivity } from '#/ui/navigation/interruptions/whenFree'
import { useProfileStore } from '../profileStore'
import '#/ui/theme.css'
import { LegalSheet } from './LegalSheet'
import { useLegalSheet } from './legalSheetStore'
import { NewTermsSheet } from './NewTermsSheet'

const { show, hide } = useLegalSheet.getState()
const sheet = (name: string) => page.getByRole('dialog', { name })
const scroller = () => document.querySelector('[role=dialog] .scroller')!

beforeEach(async () => {
  setLocale('en')
  hide()
  await render(<LegalSheet />, { wrapper: MemoryRouter })
})

test('back from a listed document returns to the list, and then closes the sheet', async () => {
  show('index')
  await page.getByRole('button', { name: 'Data Retention' }).click()
  await expect.element(sheet('Data Retention & Deletion').getByText('Version 1.0 · from 25 August 2026')).toBeVisible()

  handleBack()
  await expect.element(sheet('Privacy and rules')).toBeVisible()
  await page.getByRole('button', { name: 'Safety', exact: false }).first().click()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect.element(sheet('Privacy and rules')).toBeVisible()
  handleBack()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('documents are marked as accepted only if the user has accepted this version', async () => {
  show('index')
  const terms = page.getByRole('button', { name: 'Terms of Use' })
  useProfileStore.setState({ consent: { version: '0.9', at: 0 } })
  await expect.element(terms).not.toHaveTextContent('Accepted')
  useProfileStore.getState().acceptTerms()
  await expect.element(terms).toHaveTextContent('Accepted')
})

test('users who have accepted earlier terms can read the new ones, and accept them', async () => {
  useProfileStore.setState({ consent: { version: '0.9', at: 0 } })
  setUserActivity('browse')
  await render(<NewTermsSheet />, { wrapper: MemoryRouter })
  await sheet('Our terms have changed').getByRole('button', { name: 'terms of use' }).click()
  await expect.element(sheet('Terms of Use')).toBeVisible()
  handleBack()
  await page.getByRole('button', { name: 'Continue' }).click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(useProfileStore.getState().consent?.version).toBe('1.0')
})

test('a document that was opened directly closes in one step, even if it replaced a listed one', async () => {
  show('index')
  await page.getByRole('button', { name: 'Terms of Use' }).click()
  show('verification')
  await expect.element(sheet('Photo Verification')).toBeVisible()
  handleBack()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('a title always shows its own text, from the top', async () => {
  show('privacy')
  await expect.element(page.getByText('The short version')).toBeVisible()
  scroller().scrollTo(0, 900)
  show('terms')
  show('child')
  await expect.element(sheet('Child Safety').getByText('We do not tolerate')).toBeVisible()
  expect(scroller().scrollTop).toBe(0)
  expect(scroller().textContent).not.toMatch(/The short version|the agreement between/)
})

test('in Persian, dates use the Persian calendar, and bold marks work', async () => {
  setLocale('fa')
  show('verification')
  await expect.element(page.getByText('نسخهٔ ۱.۰ · از ۳ شهریور ۱۴۰۵')).toBeVisible()
  const bold = page.getByText('چه می‌گوید:', { exact: true })
  await expect.element(bold).toHaveStyle({ fontWeight: '700' })
  expect(bold.element().parentElement!.textContent).toMatch(/^چه می‌گوید: یک نفر/)
})
