import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { handleBack } from '#/ui/navigation/backStack'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { NewTicketSheet } from './NewTicketSheet'
import { SupportHome } from './SupportHome'
import { createTicket, unsentTickets } from './ticketsApi'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const button = (name: string) => page.getByRole('button', { name })

test('a ticket that failed to send can only be sent again; one that was sent can be opened', async () => {
  setLocale('en')
  await signIn()
  await render(
    <MemoryRouter>
      <NewTicketSheet open seed="other" onEdit={() => {}} onClose={() => {}} />
    </MemoryRouter>,
  )
  await page.getByRole('textbox').first().fill('A question')
  await page.getByRole('textbox').last().fill('Where do I find my badges?')
  await script('trouble', { on: 'POST /me/tickets', status: 500, times: 9 })
  await button('Send').click()
  await expect.element(button('Send again')).toBeEnabled()
  await expect.element(page.getByRole('heading', { name: 'Waiting to be sent' })).toBeVisible()
  await expect.element(button('See the request')).not.toBeInTheDocument()
  await script('endTroubles')
  await button('Send again').click()
  await expect.element(button('See the request')).toBeEnabled()
})

test('the phone’s back button leads from the text to the subjects', async () => {
  setLocale('en')
  await signIn()
  await render(<NewTicketSheet open seed="other" onEdit={() => {}} onClose={() => {}} />, { wrapper: MemoryRouter })
  await expect.element(page.getByRole('dialog', { name: 'Something else' })).toBeVisible()
  handleBack()
  await expect.element(button('Something else')).toBeVisible()
})

test.each([
  ['arrives', {}, 'See the request'],
  ['is refused', { status: 422, body: { error: 'validation' } }, 'Edit'],
])('the open sheet tells when a waiting request %s', async (_, answer, next) => {
  setLocale('en')
  await signIn()
  await render(<NewTicketSheet open seed="other" onEdit={() => {}} onClose={() => {}} />, { wrapper: MemoryRouter })
  await page.getByRole('textbox').first().fill('A question')
  await page.getByRole('textbox').last().fill('Where do I find my badges?')
  await script('trouble', { on: 'POST /me/tickets', status: 503 })
  await script('hold', { on: 'POST /me/tickets', ...answer })
  await button('Send').click()
  await expect.element(page.getByRole('heading', { name: 'Waiting to be sent' })).toBeVisible()
  await script('letGo')
  await expect.element(button(next)).toBeEnabled()
})

test('a request that the server refuses can be corrected or deleted', async () => {
  setLocale('en')
  await signIn()
  await script('trouble', { on: 'POST /me/tickets', status: 422, body: { error: 'validation' }, times: 2 })
  for (const key of ['one', 'two']) await createTicket({ category: 'other', subject: key, body: 'Where do I find my badges?' }, key)
  await render(<SupportHome />, { wrapper: MemoryRouter })
  await button('Delete').first().click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('two')).not.toBeInTheDocument()
  await button('Edit').click()
  const sheet = page.getByRole('dialog', { name: 'Something else' })
  await expect.element(sheet.getByRole('textbox').last()).toHaveValue('Where do I find my badges?')
  await sheet.getByRole('textbox').first().fill('My badges')
  await sheet.getByRole('button', { name: 'Send' }).click()
  await expect.element(button('See the request')).toBeEnabled()
  expect(unsentTickets.count()).toBe(0)
})

test('a request that is refused at once can be corrected in the same sheet', async () => {
  setLocale('en')
  await signIn()
  await script('trouble', { on: 'POST /me/tickets', status: 422, body: { error: 'validation' } })
  await render(<SupportHome />, { wrapper: MemoryRouter })
  await button('Report a problem').click()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('textbox').first().fill('My badges')
  await sheet.getByRole('textbox').last().fill('Where do I find my badges?')
  await sheet.getByRole('button', { name: 'Send' }).click()
  await sheet.getByRole('button', { name: 'Edit' }).click()
  await expect.element(sheet.getByRole('textbox').last()).toHaveValue('Where do I find my badges?')
  await sheet.getByRole('button', { name: 'Send' }).click()
  await expect.element(button('See the request')).toBeEnabled()
  expect(unsentTickets.count()).toBe(0)
})

test('an unfinished request returns with its category when the sheet opens again, until it is sent', async () => {
  setLocale('en')
  await signIn()
  const open = () => render(<NewTicketSheet open onEdit={() => {}} onClose={() => {}} />, { wrapper: MemoryRouter })
  const fields = page.getByRole('textbox')
  const first = await open()
  await button('Purchases and payments').click()
  await fields.first().fill('Gold')
  await fields.last().fill('I paid and nothing came.')
  await first.unmount()
  const second = await open()
  await expect.element(fields.first()).toHaveValue('Gold')
  await button('Send').click()
  await expect.element(button('See the request')).toBeEnabled()
  await second.unmount()
  await open()
  await button('Purchases and payments').click()
  await expect.element(fields.last()).toHaveValue('')
})
