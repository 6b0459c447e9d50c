import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { tap } from './finger.testing'
import './nearTap'

const record = vi.fn()
const Key = ({ name, at: [left, top, size], small = true }: { name: string; at: [number, number, number]; small?: boolean }) => (
  <button
    type="button"
    aria-label={name}
    className={small ? 'hit' : ''}
    style={{ position: 'absolute', left, top, width: size, height: size }}
    onPointerDown={() => record(`${name} down`)}
    onClick={() => record(name)}
  />
)
/** Taps at a position and returns the events, up to the click. */
async function heardAt(x: number, y: number): Promise<string | undefined> {
  record.mockClear()
  await tap(new DOMRect(x, y, 0, 0))
  await expect.poll(() => record.mock.lastCall?.[0]).not.toMatch(/down$/)
  return record.mock.calls.map(([name]) => name).join()
}

test('taps close to a small control activate it, but never take away those on another one', async () => {
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only listens
    <div style={{ position: 'fixed', inset: 0 }} onClick={({ target, currentTarget }) => target === currentTarget && record('page')}>
      <Key name="picture" at={[100, 100, 64]} small={false} />
      <Key name="cross" at={[140, 104, 20]} />
      <Key name="dot 1" at={[100, 300, 6]} />
      <Key name="dot 2" at={[112, 300, 6]} />
      <Key name="dot 3" at={[124, 300, 6]} />
      <Key name="far" at={[300, 300, 40]} />
    </div>,
  )
  const taps = {
    'picture down,picture': [
      [132, 132],
      [134, 130],
      [110, 150],
    ],
    'cross down,cross': [
      [150, 114],
      [136, 112],
      [168, 108],
    ],
    'dot 1 down,dot 1': [
      [103, 303],
      [104, 285],
      [85, 303],
    ],
    'dot 2 down,dot 2': [
      [115, 303],
      [116, 318],
    ],
    'dot 3 down,dot 3': [[140, 310]],
    'far down,far': [[298, 320]],
    page: [
      [103, 270],
      [280, 320],
    ],
  }
  for (const [name, places] of Object.entries(taps))
    for (const [x, y] of places as [number, number][]) expect(await heardAt(x, y), `${x}, ${y}`).toBe(name)
})

test('in a row that reacts to taps anywhere, a small control keeps the taps close to it', async () => {
  await render(
    <div style={{ position: 'fixed', inset: '100px 20px auto', height: 80 }}>
      <button type="button" className="after:absolute after:inset-0" onClick={() => record('row')}>
        Mina
      </button>
      <Key name="answer" at={[200, 30, 20]} />
    </div>,
  )
  expect(await heardAt(210, 140)).toBe('answer down,answer')
  expect(await heardAt(160, 140)).toBe('row')
})

test.each([
  ['all', 0, 98],
  ['a part', 115, 117],
])('if a sheet covers %s of a control, taps on the sheet don’t reach it', async (_, top, y) => {
  await render(
    <>
      <Key name="below" at={[100, 100, 20]} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only listens */}
      <div style={{ position: 'fixed', inset: `${top}px 0 0` }} onClick={() => record('sheet')} />
    </>,
  )
  expect(await heardAt(98, y)).toBe('sheet')
})

test('a disabled control on a hidden page takes no touches from the page in front', async () => {
  await render(
    <>
      <div inert style={{ visibility: 'hidden' }}>
        <button type="button" disabled className="hit" style={{ position: 'absolute', left: 100, top: 100, width: 20, height: 20 }} />
      </div>
      <Key name="picture" at={[90, 90, 100]} small={false} />
      <Key name="cross" at={[130, 100, 20]} />
    </>,
  )
  expect(await heardAt(119, 110)).toBe('cross down,cross')
})
