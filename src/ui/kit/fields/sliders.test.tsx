/*
 * Drives both sliders in a real browser, with mouse input sent through the DevTools protocol, and
 * compares what a handle shows with what the caller is told. The tests render a small stateful
 * wrapper or a slider with a fixed value, move a handle with `drag`, and call the function it
 * returns to let go. The state during a drag can therefore be checked apart from the one after
 * release.
 */
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { RangeSlider } from './RangeSlider'
import { Slider } from './Slider'
import { linearScale } from './sliderScale'

/**
 * Stubbed once for the whole file. Only the recorded calls are cleared after each test, so the
 * return value of true stays.
 */
const vibrate = vi.spyOn(navigator, 'vibrate').mockReturnValue(true)
afterEach(() => void vibrate.mockClear())

const scale = linearScale(0, 100)
const handle = (name: string) => page.getByRole('slider', { name })
const shownBy = (name: string) => Number((handle(name).element() as HTMLInputElement).value)

const frame = () => new Promise(requestAnimationFrame)

/** Drags a handle through several values, one per frame. Returns a function that releases it. */
async function drag(name: string, ...values: number[]) {
  // The test page is in a frame that may be scaled down.
  const outer = window.frameElement!.getBoundingClientRect()
  const drawn = outer.width / innerWidth
  const input = handle(name).element() as HTMLInputElement
  const box = input.getBoundingClientRect()
  // Maps a value to a point on the input, with 22 px left free at both ends: if the input is 344
  // px wide, 40 lies at 22 + 300 * 0.4 = 142 px. The frame's offset and scale then turn this into
  // coordinates of the outer page.
  const pointer = (type: string, value: number) =>
    cdp().send('Input.dispatchMouseEvent', {
      type,
      x: outer.x + drawn * (box.x + 22 + ((box.width - 44) * value) / 100),
      y: outer.y + drawn * (box.y + box.height / 2),
      button: 'left',
      buttons: 1,
      clickCount: 1,
    } as never)
  // Pressing at the current value takes hold of the handle where it already is.
  await pointer('mousePressed', input.valueAsNumber)
  for (const value of values) {
    await pointer('mouseMoved', value)
    // Without this wait, several moves could fall into one frame, and the slider might not see
    // each value.
    await frame()
  }
  return () => pointer('mouseReleased', values.at(-1)!)
}

function Age({ onChange }: { onChange: (value: number) => void }) {
  const [age, setAge] = useState(30)
  const choose = (value: number) => {
    onChange(value)
    setAge(value)
  }
  return <Slider label="age" scale={scale} value={age} format={(value) => `${value} years`} onChange={choose} />
}

function Ages() {
  const [[from, to], set] = useState<[number, number]>([20, 60])
  return <RangeSlider labels={['from', 'to']} scale={scale} from={from} to={to} onChange={(low, high) => set([low, high])} />
}

test('a drag shows each step and vibrates, and reports the value once, on release', async () => {
  const onChange = vi.fn()
  await render(<Age onChange={onChange} />)
  const lift = await drag('age', 31, 32, 33, 34, 35, 36, 37, 38, 39, 40)
  await expect.poll(() => shownBy('age')).toBe(40)
  expect(page.getByText('40 years').query()).toBeTruthy()
  expect(vibrate).toHaveBeenCalledTimes(10)
  expect(onChange).not.toHaveBeenCalled()
  await lift()
  await expect.poll(() => onChange.mock.calls).toEqual([[40]])

  ;(handle('age').element() as HTMLElement).focus()
  await userEvent.keyboard('{ArrowRight}')
  expect(onChange).toHaveBeenLastCalledWith(41)
  expect(handle('age').element().getAttribute('aria-valuetext')).toBe('41 years')
})

test('a scroll that begins on a handle changes nothing', async () => {
  const onChange = vi.fn()
  await render(<Age onChange={onChange} />)
  const lift = await drag('age', 60)
  await expect.poll(() => shownBy('age')).toBe(60)
  dispatchEvent(new PointerEvent('pointercancel'))
  // Read without polling: the old value must be back as soon as the event has been dispatched.
  expect(shownBy('age')).toBe(30)
  await lift()
  expect(onChange).not.toHaveBeenCalled()
})

test('a value that the caller doesn’t accept is reset', async () => {
  await render(<Slider label="fixed" scale={scale} value={30} onChange={() => {}} />)
  const lift = await drag('fixed', 60)
  await expect.poll(() => shownBy('fixed')).toBe(60)
  await lift()
  await expect.poll(() => shownBy('fixed')).toBe(30)
})

test('a thumb pushes the other one along, and two thumbs at the end can be separated again', async () => {
  await render(<Ages />)
  // At 80 the lower thumb has passed 60 and takes the upper one along, until both are at 100.
  await (await drag('from', 40, 80, 100))()
  await expect.poll(() => [shownBy('from'), shownBy('to')]).toEqual([100, 100])
  await (await drag('from', 90, 50))()
  await expect.poll(() => [shownBy('from'), shownBy('to')]).toEqual([50, 100])
  await (await drag('to', 70, 30))()
  await expect.poll(() => [shownBy('from'), shownBy('to')]).toEqual([30, 30])
})
