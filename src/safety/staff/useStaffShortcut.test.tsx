import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { StaffShortcutCard } from './StaffShortcutCard'
import { setStaffFlag } from './staffFlag'
import { useStaffShortcut } from './useStaffShortcut'

const { script, signIn } = claimStandIn()

function Search({ text }: { text: string }) {
  const { card, run, pick, dismiss, ...state } = useStaffShortcut(text)
  return card ? <StaffShortcutCard {...state} card={card} onRun={run} onPick={pick} onDismiss={dismiss} /> : <p>results</p>
}

/** Sets the next response to a command. */
const scriptAnswer = (body: object, what = 'trouble') => script(what, { on: 'POST /me/shortcut', status: 200, body })
const cardOf = (username: string) => ({ ok: true, mode: 'act', action: 'mute', hours: 24, target: { username } })

test('a card replaces the results while a command is typed, and responses to an earlier command are ignored', async () => {
  await signIn()
  const search = await render(<Search text="QuietDay @reza" />)
  await new Promise((resolve) => setTimeout(resolve, 400))
  await expect.element(page.getByText('results')).toBeVisible()

  await scriptAnswer(cardOf('reza'))
  setStaffFlag(true)
  await expect.element(page.getByText('@reza')).toBeVisible()

  await scriptAnswer({ ok: false, error: 'not_allowed' }, 'hold')
  await page.getByRole('button', { name: 'Stop messaging' }).click()
  await script('held', { on: 'POST /me/shortcut' })
  await scriptAnswer(cardOf('sara'))
  await search.rerender(<Search text="QuietDay @sara" />)
  await expect.element(page.getByText('@sara')).toBeVisible()
  const late = vi.spyOn(Response.prototype, 'text')
  await script('letGo')
  await vi.waitFor(() => expect(late).toHaveBeenCalled())
  expect(page.getByRole('alert').query()).toBeNull()

  await scriptAnswer({ ok: false, error: 'needs_lead' })
  await page.getByRole('button', { name: 'Stop messaging' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Only a full administrator')
  await scriptAnswer({ ok: true, done: true })
  await page.getByRole('button', { name: 'Stop messaging' }).click()
  await expect.element(page.getByRole('status')).toHaveTextContent('Done.')

  await page.getByRole('button', { name: 'Back to search' }).click()
  await expect.element(page.getByText('results')).toBeVisible()

  const items = [{ id: 5, text: 'A post' }]
  await scriptAnswer({ ...cardOf('sara'), mode: 'pick', items })
  await search.rerender(<Search text="RemovePost @sara" />)
  await scriptAnswer({ ok: false, error: 'needs_lead' })
  await page.getByRole('button', { name: 'A post' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Only a full administrator')
})
