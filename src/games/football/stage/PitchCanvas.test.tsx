/*
 * Tests the pitch in a real browser, from touch or keyboard input to the reported shot. Most tests
 * render it through one helper, which returns mocked handlers and a function that sends touches at
 * pitch coordinates. Shots come from the real simulation, so the tests also depend on its rules
 * and on the classic kick-off positions.
 */
import '#/ui/theme.css'
import { createRef } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { impulseToVector } from '../rules/impulse'
import { simulateShot } from '../rules/simulateShot'
import { BALL, discBodyIndex, kickoffWorld, worldPositions } from '../rules/world'
import { PitchCanvas, type PitchCanvasHandle } from './PitchCanvas'

const KIT = { stadium: 'none', ball: 'none', discA: 'none', discB: 'none', clubA: 'none', clubB: 'none' }
/**
 * The keyboard test simulates its shot from kickoffWorld(), so the rendered positions have to be
 * the same ones.
 */
const KICKOFF = worldPositions(kickoffWorld())

/**
 * The pitch is returned as a function of canAim, so that a test can render it again with the turn
 * over while the handlers and the handle stay the same.
 */
async function renderPitch(side: 'a' | 'b' = 'a') {
  const handle = createRef<PitchCanvasHandle>()
  const handlers = { onShot: vi.fn(), onDrag: vi.fn(), onAim: vi.fn(), onContact: vi.fn() }
  const props = { handle, bodies: KICKOFF, mySide: side, kit: KIT, view: side, ...handlers }
  const pitch = (canAim: boolean) => (
    <div style={{ width: 320, height: 560 }}>
      <PitchCanvas {...props} turn={side} canAim={canAim} />
    </div>
  )
  const screen = await render(pitch(true))
  const canvas = screen.container.querySelector('canvas')!
  const { left, top } = canvas.getBoundingClientRect()
  /** Sends a touch event at a point of the pitch. */
  const sendTouch = (type: string, x: number, y: number) => {
    // The handle converts pitch units to pixels within the canvas, and the canvas's own offset
    // makes them client coordinates. That way, the tests don't depend on how the view is rotated
    // or scaled.
    const at = handle.current!.project(x, y)
    const where = { clientX: left + at.x, clientY: top + at.y, pointerId: 1, bubbles: true }
    canvas.dispatchEvent(new PointerEvent(`pointer${type}`, { ...where, pointerType: 'touch' }))
  }
  // Dispatched events have no active pointer behind them, so the browser's own method would throw
  // for this pointerId.
  canvas.setPointerCapture = () => {}
  return { ...handlers, handle, canvas, sendTouch, pitch, screen }
}

test('a disc that is pulled back and released is shot in the opposite direction, with its index within the side', async () => {
  await page.viewport(400, 700)
  const { sendTouch, onShot, onDrag, onAim } = await renderPitch('b')
  sendTouch('down', 1.2, 0.72)
  sendTouch('move', 1.35, 0.72)
  // The finger moves 0.15 pitch units, half of MAX_DRAG (0.3), hence a pull of 0.5. Disc 2 of side
  // b is body 7, but handlers get the index within the side.
  expect(onAim).toHaveBeenLastCalledWith(expect.objectContaining({ disc: 2, pull: expect.closeTo(0.5, 5) }))
  sendTouch('up', 1.35, 0.72)
  // A precision of -1 accepts values less than 5 away from 0, because the drag is horizontal only
  // up to rounding.
  expect(onShot.mock.calls).toEqual([[2, expect.any(Number), expect.closeTo(0, -1)]])
  // The pull went to the right, so the shot goes left, which is negative.
  expect(onShot.mock.calls[0]![1]).toBeLessThan(-5000)
  expect(onDrag.mock.calls).toEqual([[true], [false]])
  expect(onAim).toHaveBeenLastCalledWith(null)
})

test.each(['a', 'b'] as const)('side %s can shoot by keyboard alone, but only in its turn', async (side) => {
  setLocale('en')
  await loadTexts()
  const { onShot, screen, pitch } = await renderPitch(side)
  const shots = page.getByRole('group', { name: 'Your shots' })
  await expect.element(shots.getByText('The ball is in the middle')).toBeInTheDocument()
  ;(shots.getByRole('button', { name: 'towards the goal, with full strength' }).first().element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  expect(onShot).toHaveBeenCalledOnce()
  const [disc, ix, iy] = onShot.mock.calls[0]!
  // Turns the reported whole shot back into a velocity and simulates it, to prove that the
  // button's promise holds: the first collision involves the ball.
  const { contacts } = simulateShot(kickoffWorld(), discBodyIndex(side, disc), impulseToVector(ix, iy))
  // Side a plays towards larger x, side b towards smaller x.
  expect(Math.sign(ix)).toBe(side === 'a' ? 1 : -1)
  const [first] = contacts
  expect([first!.i, first!.j]).toContain(BALL)
  // The focus has moved from the button to the group. The buttons disappear when the turn ends,
  // and the focus would be lost with them.
  expect(shots.element()).toBe(document.activeElement)
  await screen.rerender(pitch(false))
  expect(shots.getByRole('button').elements()).toEqual([])
})

test.each([
  ['released outside the canvas', ({ sendTouch }) => sendTouch('up', 0.16, 1.8)],
  ['cancelled by the phone', ({ sendTouch }) => sendTouch('cancel', 0.3, 0.5)],
  ['no longer allowed', ({ screen, pitch }) => screen.rerender(pitch(false))],
] as [string, (shown: Awaited<ReturnType<typeof renderPitch>>) => unknown][])('a drag that is %s ends without a shot', async (_, end) => {
  const shown = await renderPitch()
  shown.sendTouch('down', 0.16, 0.5)
  shown.sendTouch('move', 0.3, 0.5)
  // Rendering again is asynchronous, while sending a touch returns nothing; awaiting works for
  // both.
  await end(shown)
  expect(shown.onDrag.mock.calls).toEqual([[true], [false]])
  // A late release must not shoot either, since the drag has already ended.
  shown.sendTouch('up', 0.3, 0.5)
  expect(shown.onShot).not.toHaveBeenCalled()
})

test('a shot plays to its end and reports every collision, and a new one stops it at once', async () => {
  const { handle, onContact } = await renderPitch()
  const shot = simulateShot(kickoffWorld(), 3, { x: 1.2, y: 0.6 })
  const first = handle.current!.play(shot.frames, shot.contacts)
  // Starts without waiting for the first, so that it interrupts it before any collision is
  // reported.
  const second = handle.current!.play(shot.frames, shot.contacts)
  // Would hang here if an interrupted shot left its promise pending.
  await first
  expect(onContact).not.toHaveBeenCalled()
  await second
  expect(onContact).toHaveBeenCalledTimes(shot.contacts.length)
  // A shot without frames or contacts must also finish instead of waiting for a frame that doesn't
  // come.
  await handle.current!.play(new Float64Array())
})

test('the pitch is drawn again after the phone has taken away what its canvases contain', async () => {
  const layers = new Set<HTMLCanvasElement>()
  const { getContext } = HTMLCanvasElement.prototype
  // Records each canvas that asks for a context, including those outside the document. It has to
  // be in place before the pitch is rendered.
  const spy = vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(function (this: HTMLCanvasElement, ...call) {
    layers.add(this)
    return getContext.apply(this, call)
  })
  onTestFinished(() => spy.mockRestore())
  // The images have loaded by now. Otherwise, they would lead to a new drawing, too.
  const { canvas } = await renderPitch()
  const grass = () => [...canvas.getContext('2d')!.getImageData(canvas.width * 0.3, canvas.height * 0.3, 1, 1).data]
  const before = grass()
  // Assigning a canvas's width clears it, even if the value is unchanged, which imitates the loss
  // of its contents.
  for (const layer of layers) Object.assign(layer, { width: layer.width })
  expect(grass()).not.toEqual(before)
  for (const layer of layers) layer.dispatchEvent(new Event('contextrestored'))
  await vi.waitFor(() => expect(grass()).toEqual(before))
})
