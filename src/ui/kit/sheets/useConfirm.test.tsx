import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { useConfirm } from './useConfirm'

function Post({ run, answer }: { run?: () => unknown; answer: (yes: boolean) => void }) {
  const [ask, question] = useConfirm()
  return (
    <>
      <button
        type="button"
        onClick={async () => answer(await ask({ title: 'Delete it?', confirm: 'Delete', cancel: 'Keep', danger: true, run }))}
      >
        Open
      </button>
      {question}
    </>
  )
}

const dialog = page.getByRole('dialog')
const press = (name: string) => userEvent.click(page.getByRole('button', { name }))

test('after a yes, nothing closes the sheet until the action has finished', async () => {
  const answer = vi.fn()
  let finish = () => {}
  const work = new Promise<void>((resolve) => {
    finish = resolve
  })
  await render(<Post run={() => work} answer={answer} />)
  await press('Open')
  await press('Delete')
  await expect.element(page.getByRole('button', { name: 'Delete' })).toBeDisabled()
  await userEvent.keyboard('{Escape}')
  await expect.element(dialog).toBeVisible()
  expect(answer).not.toHaveBeenCalled()
  finish()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(answer.mock.calls).toEqual([[true]])
})

test('after a failure, the sheet stays open for another try; closing it counts as a no', async () => {
  const answer = vi.fn()
  const run = vi.fn(async () => false)
  await render(<Post run={run} answer={answer} />)
  await press('Open')
  await press('Delete')
  await expect.element(page.getByRole('button', { name: 'Delete' })).toBeEnabled()
  expect([run.mock.calls.length, answer.mock.calls.length]).toEqual([1, 0])
  await press('Keep')
  await expect.element(dialog).not.toBeInTheDocument()
  expect(answer.mock.calls).toEqual([[false]])
})
