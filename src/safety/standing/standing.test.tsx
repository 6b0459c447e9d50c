import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { provideSessionSync } from '#/core/session/resync'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { AccountStatusScreen } from './AccountStatusScreen'
import { NoticeSheet } from './NoticeSheet'

const { script, signIn } = claimStandIn()
beforeEach(async () => {
  await signIn()
})

const warning = (id: number, title: string, more: Partial<AccountNotice> = {}): AccountNotice => ({
  id,
  kind: 'warning',
  title: { fa: title, en: title },
  createdAt: id,
  ...more,
})
const sanction = (id: number, more: Partial<Sanction> = {}): Sanction => ({
  id,
  scope: 'post',
  reason: 'spam',
  startsAt: 1,
  endsAt: null,
  ...more,
})

test('warnings show one after another, the oldest first, and only their buttons close them', async () => {
  const final = sanction(9, { reason: 'child' })
  const notices = [warning(2, 'Newer', { sanctionId: 9 }), warning(1, 'Older'), warning(3, 'Cleared', { clearedAt: 4 })]
  useAccountStore.setState({ notices, sanctions: [final] })
  await render(<NoticeSheet />, { wrapper: MemoryRouter })
  await expect.element(page.getByRole('dialog', { name: 'Older' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Reply' })).toBeVisible()
  await page.getByRole('button', { name: 'I’ve read it' }).click()
  await expect.element(page.getByRole('dialog', { name: 'Newer' })).toBeVisible()
  expect(page.getByRole('button', { name: 'Appeal this decision' }).query()).toBeNull()
  await page.getByRole('button', { name: 'I’ve read it' }).click()
  await expect.poll(() => page.getByRole('dialog').query()).toBeNull()
})

const open = (query: string) =>
  render(
    <MemoryRouter initialEntries={[`/settings/account${query}`]}>
      <AccountStatusScreen />
    </MemoryRouter>,
  )

test('a link opens the appeal form, and a text that failed to send stays in it', async () => {
  useAccountStore.setState({ sanctions: [sanction(5)], notices: [warning(7, 'Be kind')] })
  await open('?appeal=5&reply=7')
  const field = page.getByRole('textbox', { name: 'Your appeal' })
  const send = page.getByRole('button', { name: 'Submit' })
  await field.fill(`${'x'.repeat(19)}   `)
  await expect.element(send).toBeDisabled()
  await field.fill('x'.repeat(20))
  await script('trouble', { on: 'POST /me/appeals', status: 503, times: 3 })
  await send.click()
  await expect.element(page.getByRole('alert')).toBeVisible()
  await expect.element(field).toHaveValue('x'.repeat(20))
  await send.click()
  await expect.element(page.getByText('We have your appeal and are looking into it.')).toBeVisible()
  await expect.poll(() => page.getByRole('dialog').query()).toBeNull()
  expect(useAccountStore.getState().notices[0]!.seenAt).toBeTruthy()

  await page.getByRole('button', { name: 'Reply' }).click()
  await page.getByRole('textbox', { name: 'Your reply' }).fill('It was meant as a joke.')
  await send.click()
  await expect.element(page.getByText('We have your reply and are looking into it.')).toBeVisible()
})

test('the appeal form stays open until the server has responded', async () => {
  useAccountStore.setState({ sanctions: [sanction(5)], notices: [] })
  await open('?appeal=5')
  const field = page.getByRole('textbox', { name: 'Your appeal' })
  await field.fill('It was somebody else’s picture.')
  await script('hold', { on: 'POST /me/appeals' })
  await page.getByRole('button', { name: 'Submit' }).click()
  await script('held')
  await userEvent.keyboard('{Escape}')
  await expect.element(field).toHaveAttribute('readonly')
  await script('letGo')
  await expect.poll(() => page.getByRole('dialog').query()).toBeNull()
})

test('the screen says that all is well only once the server has responded', async () => {
  let respond = () => {}
  const response = new Promise<void>((resolve) => {
    respond = resolve
  })
  provideSessionSync({ resync: async () => {}, refresh: () => response })
  useAccountStore.setState({ sanctions: [], notices: [] })
  await open('')
  await expect.element(page.getByLabelText('Loading')).toBeVisible()
  respond()
  await expect.element(page.getByText('All is well', { exact: false })).toBeVisible()
})

test('a final decision can’t be appealed, neither by link nor by button', async () => {
  useAccountStore.setState({ sanctions: [sanction(5, { reason: 'child' }), sanction(6, { revokedAt: 2 })], notices: [] })
  await open('?appeal=5')
  await expect.element(page.getByText('lifted', { exact: false })).toBeVisible()
  expect([page.getByRole('dialog').query(), page.getByRole('button', { name: 'Appeal this decision' }).query()]).toEqual([null, null])
})
