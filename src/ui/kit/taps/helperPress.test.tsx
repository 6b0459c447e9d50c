import { expect, test, vi } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import './helperPress'

/** As Android passes on the press of a screen reader: a mouse without pressure. */
async function press(element: Element): Promise<void> {
  // The test page is in a frame that may be scaled down.
  const frame = window.frameElement!.getBoundingClientRect()
  const drawn = frame.width / innerWidth
  const { x, y, width, height } = element.getBoundingClientRect()
  const at = { x: frame.x + drawn * (x + width / 2), y: frame.y + drawn * (y + height / 2) }
  for (const type of ['mousePressed', 'mouseReleased'] as const)
    await cdp().send('Input.dispatchMouseEvent', { type, ...at, button: 'left', clickCount: 1, force: 0 })
}

test('a screen reader’s press is a click like that of a key, and never a touch. Fields get the focus', async () => {
  const record = vi.fn()
  await render(
    <>
      <button
        type="button"
        onPointerDown={() => record('down')}
        onPointerUp={() => record('up')}
        onClick={({ detail }) => record(`click ${detail}`)}
      >
        <span>hold to speak</span>
      </button>
      <input aria-label="text" />
    </>,
  )
  await press(page.getByText('hold to speak').element())
  await expect.poll(() => record.mock.calls.flat()).toEqual(['click 0'])
  await press(page.getByRole('textbox').element())
  await expect.element(page.getByRole('textbox')).toHaveFocus()
  await page.getByRole('button').click()
  await expect.poll(() => record.mock.calls.flat()).toEqual(['click 0', 'down', 'up', 'click 1'])
})
