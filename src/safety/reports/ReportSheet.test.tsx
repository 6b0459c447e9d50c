import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { type Reported, ReportSheet } from './ReportSheet'
import { useReportQueue } from './reportQueue'

claimStandIn()
const reza: Reported = { key: 'u42', name: 'Reza', kind: 'person' }

test('a reason is required, and a text if the only reason is “something else”; after a report, the form is empty again', async () => {
  const onClose = vi.fn()
  const onBlock = vi.fn()
  const sheet = (target: Reported | null) => <ReportSheet target={target} onClose={onClose} onBlock={onBlock} />
  const screen = await render(sheet(reza))
  const send = page.getByRole('button', { name: 'Send report' })
  const tickReason = (name: string) => page.getByText(name, { exact: true }).click()
  await expect.element(send).toBeDisabled()
  await tickReason('Something else')
  await page.getByRole('textbox').fill('   ')
  await expect.element(send).toBeDisabled()
  await page.getByRole('textbox').fill(' rude ')
  await expect.element(send).toBeEnabled()
  await tickReason('Fraud')
  await tickReason('Something else')
  await tickReason('Something else')
  await tickReason('Fraud')
  await tickReason('Fraud')
  // An unfinished report returns. Its first reason is the main one.
  await screen.rerender(sheet(null))
  await screen.rerender(sheet(reza))
  await send.click()
  await expect.element(page.getByText('Report recorded')).toBeVisible()
  expect(useReportQueue.getState().queue).toMatchObject([{ key: 'u42', reasons: ['other', 'scam'], note: 'rude' }])
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  expect(onClose).toHaveBeenCalledOnce()

  await screen.rerender(sheet(null))
  await screen.rerender(sheet(reza))
  await expect.element(page.getByRole('checkbox', { name: 'Fraud' })).not.toBeChecked()
  await page.getByRole('button', { name: 'Block Reza' }).click()
  await expect.element(page.getByText('Blocked', { exact: true })).toBeVisible()
  expect(onBlock).toHaveBeenCalledOnce()
  expect(useReportQueue.getState().queue).toHaveLength(1)

  // Blocking also sends the chosen reasons.
  await screen.rerender(sheet(null))
  await screen.rerender(sheet(reza))
  await tickReason('Violence')
  await page.getByRole('button', { name: 'Block Reza' }).click()
  await expect.element(page.getByText('Blocked and reported')).toBeVisible()
  expect(useReportQueue.getState().queue.slice(1)).toMatchObject([{ key: 'u42', reasons: ['violence'], note: '' }])
})
