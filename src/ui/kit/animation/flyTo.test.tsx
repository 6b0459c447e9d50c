import { afterEach, expect, test, vi } from 'vitest'
import { flyTo } from './flyTo'

const place = (left: number, size: number) => {
  const element = document.createElement('div')
  element.style.cssText = `position:fixed;left:${left}px;top:0;width:${size}px;height:${size}px`
  document.body.append(element)
  return element
}
afterEach(() => document.body.replaceChildren())

test('the copy is placed over the target, lands once and is removed', async () => {
  const onLand = vi.fn()
  const [from, to] = [place(0, 60), place(200, 30)]
  const fill = vi.fn()
  const flight = flyTo(from, to, fill, { duration: 60, onLand })
  const copy: HTMLElement = fill.mock.calls[0]![0]
  expect(copy.style.left).toBe('200px')
  expect(copy.getBoundingClientRect().width).toBeCloseTo(60, 0)
  await flight
  expect(onLand).toHaveBeenCalledOnce()
  expect(copy.isConnected).toBe(false)
})

test.each([
  ['no target', () => [place(0, 60), null]],
  ['an element without a size', () => [place(0, 60), place(200, 0)]],
  ['a distance of only four px', () => [place(0, 60), place(4, 60)]],
] as const)('with %s, there is no copy', async (_, elements) => {
  const [fill, onLand] = [vi.fn(), vi.fn()]
  const [from, to] = elements()
  await flyTo(from, to, fill, { onLand })
  expect(fill).not.toHaveBeenCalled()
  expect(onLand).not.toHaveBeenCalled()
})
