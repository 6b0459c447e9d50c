import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { type Sanction, useAccountStore } from './accountStore'
import { useSanctionGuard, useSanctionSheet } from './sanctionSheet'

const sanction = (id: number, endsAt: number | null = null): Sanction => ({ id, scope: 'game', reason: 'spam', startsAt: 0, endsAt })
const leave = vi.fn()

function Game({ move }: { move: number }) {
  const blocked = useSanctionGuard('game', leave)
  return <p>{`Move ${move}${blocked ? ', blocked' : ''}`}</p>
}

beforeEach(() => {
  leave.mockClear()
  useSanctionSheet.getState().close()
  useAccountStore.getState().clear()
})

test('a screen closes if a sanction exists, and once for each new one', async () => {
  const { hydrate } = useAccountStore.getState()
  hydrate({ sanctions: [sanction(1, Date.now() + 60_000)] })
  const screen = await render(<Game move={1} />)
  await screen.rerender(<Game move={2} />)
  expect(leave).toHaveBeenCalledTimes(1)
  expect(useSanctionSheet.getState()).toMatchObject({ scope: 'game', sanction: { id: 1 } })

  hydrate({ sanctions: [sanction(1, Date.now() + 60_000), sanction(2)] })
  await expect.poll(() => leave.mock.calls.length).toBe(2)
  expect(useSanctionSheet.getState().sanction?.id).toBe(2)
})

test('a refusal that no tap has caused doesn’t replace the explanation that the user is reading', () => {
  const { open } = useSanctionSheet.getState()
  open('chat', sanction(1), 'app')
  open('post', sanction(2))
  open('game', sanction(3), 'app')
  expect(useSanctionSheet.getState()).toMatchObject({ scope: 'post', sanction: { id: 2 }, by: 'user' })
})

test('an expired sanction disappears at the next render', async () => {
  useAccountStore.getState().hydrate({ sanctions: [sanction(1, Date.now() + 60_000)] })
  const screen = await render(<Game move={1} />)
  await expect.element(screen.getByText('Move 1, blocked')).toBeVisible()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 })
  onTestFinished(() => void vi.useRealTimers())
  await screen.rerender(<Game move={2} />)
  await expect.element(screen.getByText('Move 2', { exact: true })).toBeVisible()
})
