import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Wheel } from './Wheel'

const days = Array.from({ length: 31 }, (_, k) => ({ value: k + 1, label: String(k + 1), disabled: k === 9 || k === 10 }))

function Day({ first, onChange }: { first: number; onChange: (value: number) => void }) {
  const [day, setDay] = useState(first)
  const choose = (value: number) => {
    onChange(value)
    setDay(value)
  }
  return <Wheel label="day" items={days} value={day} onChange={choose} />
}

async function showWheel(first: number) {
  const onChange = vi.fn()
  await render(<Day first={first} onChange={onChange} />)
  return { onChange, list: page.getByRole('listbox', { name: 'day' }).element() as HTMLElement }
}

test('starts at its value without telling it, and tells the row that comes to the middle', async () => {
  const { onChange, list } = await showWheel(5)
  expect(list.scrollTop).toBe(4 * 44)
  list.scrollTop = 6 * 44
  await expect.poll(() => onChange.mock.calls).toEqual([[7]])
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent(/^7$/)
})

test('the finger is not thrown back by the value that it has just chosen', async () => {
  const { onChange, list } = await showWheel(5)
  list.style.scrollSnapType = 'none'
  list.scrollTop = 5 * 44 + 15
  await expect.poll(() => onChange.mock.calls).toEqual([[6]])
  expect(list.scrollTop).toBe(5 * 44 + 15)
})

test('rests on a disabled row for a moment, then rolls on to the nearest one that can be chosen', async () => {
  const { onChange, list } = await showWheel(5)
  list.scrollTop = 9 * 44
  await expect.poll(() => onChange.mock.calls).toEqual([[9]])
  await expect.poll(() => list.scrollTop).toBe(8 * 44)
  expect(onChange).toHaveBeenCalledOnce()
})

test('the keys step over disabled rows', async () => {
  const { onChange, list } = await showWheel(9)
  list.focus()
  await userEvent.keyboard('{ArrowDown}')
  await expect.poll(() => onChange.mock.calls).toEqual([[12]])
})

test('a value that is not among the rows chooses none', async () => {
  const { onChange, list } = await showWheel(99)
  expect(list.scrollTop).toBe(0)
  expect(list.querySelector('[aria-selected="true"]')).toBeNull()
  expect(onChange).not.toHaveBeenCalled()
})

test('a tap on what stands in the middle chooses it', async () => {
  const { onChange } = await showWheel(5)
  await page.getByRole('option', { name: '5', exact: true }).click()
  await expect.poll(() => onChange.mock.calls).toEqual([[5]])
})
