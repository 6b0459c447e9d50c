/*
 * Checks which edges `Scroller` fades, in both text directions. The flags are read as left then
 * right, so `01` means more content on the right only. Measuring waits for a frame, so the results
 * are polled.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { getLocale, setLocale } from '#/core/i18n/locale'
import { Scroller } from './Scroller'

/**
 * Two items take 180 of the 200 px and fit. Six take 540, which leaves 340 px to scroll.
 */
const strip = (items: number) => (
  <Scroller style={{ display: 'flex', width: 200 }}>
    {Array.from({ length: items }, (_, k) => (
      <span key={String(k)} style={{ flex: 'none', width: 90 }}>
        {k}
      </span>
    ))}
  </Scroller>
)

// From right to left, scroll offsets are negative, hence `onward`.
test.for([
  { dir: 'ltr', atStart: '01', atEnd: '10', onward: 1 },
  { dir: 'rtl', atStart: '10', atEnd: '01', onward: -1 },
])('fades the edge beyond which there is more content, in $dir', async ({ dir, atStart, atEnd, onward }) => {
  const { container, rerender } = await render(<div dir={dir}>{strip(2)}</div>)
  const scroller = container.querySelector<HTMLElement>('.scroller')!
  const faded = () => scroller.style.getPropertyValue('--kv-fade-s') + scroller.style.getPropertyValue('--kv-fade-e')
  await expect.poll(() => [faded(), scroller.dataset.fade]).toEqual(['00', 'off'])
  await rerender(<div dir={dir}>{strip(6)}</div>)
  await expect.poll(faded).toBe(atStart)
  scroller.scrollLeft = onward * 100
  await expect.poll(faded).toBe('11')
  // The browser limits this to the end, 340 px away.
  scroller.scrollLeft = onward * 999
  await expect.poll(faded).toBe(atEnd)
})

test('the faded edge changes sides when the text direction changes', async () => {
  const before = getLocale()
  setLocale('en')
  const { container } = await render(strip(6))
  const { style } = container.querySelector<HTMLElement>('.scroller')!
  await expect.poll(() => style.getPropertyValue('--kv-fade-e')).toBe('1')
  // The direction is read once per `watchEdges` call, so the scroller must start watching anew.
  setLocale('fa')
  await expect.poll(() => style.getPropertyValue('--kv-fade-s')).toBe('1')
  setLocale(before)
})
