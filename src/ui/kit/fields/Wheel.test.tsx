/*
 * Drives `Wheel` through a parent that holds its value, as a caller would. The tests set
 * `scrollTop` in multiples of the 44 px row height and poll, because scroll events and the wheel's
 * timers come later.
 */
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Wheel } from './Wheel'

/**
 * Disables the values 10 and 11, which are the rows 9 and 10.
 */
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

test('starts at its value without reporting it, and reports the row that reaches the centre', async () => {
  const { onChange, list } = await showWheel(5)
  expect(list.scrollTop).toBe(4 * 44)
  list.scrollTop = 6 * 44
  await expect.poll(() => onChange.mock.calls).toEqual([[7]])
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent(/^7$/)
})

test('the value that the finger has just chosen doesn’t scroll the wheel', async () => {
  const { onChange, list } = await showWheel(5)
  list.style.scrollSnapType = 'none'
  list.scrollTop = 5 * 44 + 15
  await expect.poll(() => onChange.mock.calls).toEqual([[6]])
  // 235 / 44 rounds to row 5, so 6 is reported. With snapping off, the extra 15 px would vanish if
  // the wheel scrolled to its new value.
  expect(list.scrollTop).toBe(5 * 44 + 15)
})

test('stays on a disabled row for a moment, then rolls to the nearest enabled one', async () => {
  const { onChange, list } = await showWheel(5)
  list.scrollTop = 9 * 44
  // Rows 8 and 10 are equally close to row 9, but the upper one is tried first, and row 10 is
  // disabled too.
  await expect.poll(() => onChange.mock.calls).toEqual([[9]])
  await expect.poll(() => list.scrollTop).toBe(8 * 44)
  expect(onChange).toHaveBeenCalledOnce()
})

test('the arrow keys skip disabled rows', async () => {
  const { onChange, list } = await showWheel(9)
  list.focus()
  await userEvent.keyboard('{ArrowDown}')
  await expect.poll(() => onChange.mock.calls).toEqual([[12]])
})

test('selects no row if the value isn’t among them', async () => {
  const { onChange, list } = await showWheel(99)
  expect(list.scrollTop).toBe(0)
  expect(list.querySelector('[aria-selected="true"]')).toBeNull()
  expect(onChange).not.toHaveBeenCalled()
})

test('a tap on the centre row selects it', async () => {
  // The row is already chosen, so the tap causes no scroll and must report the value directly.
  const { onChange } = await showWheel(5)
  await page.getByRole('option', { name: '5', exact: true }).click()
  await expect.poll(() => onChange.mock.calls).toEqual([[5]])
})
