/*
 * Runs the `Rive` component with the real engine in a browser, on tiny files built in memory.
 * Spies on the engine's prototype and on `fetch` let the real calls through and record them, so
 * the tests can read input values and count requests, plays and pauses. The records are shared by
 * the tests and cleared after each one, together with the emulated media features.
 */
import { Rive as Animation } from '@rive-app/canvas'
import { afterEach, expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Rive } from './Rive'

const inputsOf = vi.spyOn(Animation.prototype, 'stateMachineInputs')
const play = vi.spyOn(Animation.prototype, 'play')
const pause = vi.spyOn(Animation.prototype, 'pause')
const fetched = vi.spyOn(window, 'fetch')
afterEach(async () => {
  vi.clearAllMocks()
  await cdp().send('Emulation.setEmulatedMedia', { features: [] } as never)
})

/** A minimal file that can be controlled: an empty artboard with the state machine `Die` and its inputs. */
function dieFile(): string {
  // A length comes before the characters: `Die` gives 3, 68, 105, 101. The length counts UTF-16
  // units, so it equals the byte count only for ASCII names.
  const text = (value: string) => [value.length, ...new TextEncoder().encode(value)]
  const float = (value: number) => new Uint8Array(new Float32Array([value]).buffer)
  const bytes = [
    ...new TextEncoder().encode('RIVE'),
    ...[7, 0, 0, 0], // Format 7.0, no id, no unknown properties.
    ...[23, 0], // The backboard. Each object is its type, its properties with values, and a 0.
    ...[1, 7, ...float(100), 8, ...float(100), 0], // An artboard of 100 by 100.
    ...[53, 55, ...text('Die'), 0], // The state machine.
    ...[56, 138, 1, ...text('face'), 0], // A number input.
    ...[59, 138, 1, ...text('ready'), 0], // A boolean input.
  ]
  // Each call gives a new address, so a test never gets a file that an earlier test has loaded.
  return URL.createObjectURL(new Blob([new Uint8Array(bytes)]))
}

/** The current values of the inputs. */
const inputs = () =>
  Object.fromEntries(inputsOf.mock.results.at(-1)?.value?.map(({ name, value }: Record<string, unknown>) => [name, value]) ?? [])
const fetchesOf = (src: string) => fetched.mock.calls.filter(([address]) => String(address) === src).length

test('players of the same file share one request, and set the inputs that they get', async () => {
  const src = dieFile()
  const pair = (face: number) => (
    <>
      <Rive src={src} />
      <Rive src={src} stateMachine="Die" inputs={{ face, other: 1 }} label="die" />
    </>
  )
  // The first player has no state machine and so never asks for inputs; the recorded ones belong
  // to the second. `other` has no match in the file and is ignored, and `ready` keeps its false
  // because no value is passed.
  const screen = await render(pair(4))
  // The engine is loaded on first use.
  await expect.poll(inputs).toEqual({ face: 4, ready: false })
  expect(fetchesOf(src)).toBe(1)
  await screen.rerender(pair(6))
  expect(inputs()).toEqual({ face: 6, ready: false })
})

test('a failed request is repeated at once, and later when the network returns', async () => {
  const src = dieFile()
  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await render(<Rive src={src} stateMachine="Die" inputs={{ face: 2 }} />)
  await expect.poll(inputs).toMatchObject({ face: 2 })
  expect(fetchesOf(src)).toBe(2)
  const other = dieFile()
  // Two failures use up the first request and its immediate repeat, so only the `online` event can
  // bring the file.
  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await render(<Rive src={other} stateMachine="Die" inputs={{ face: 3 }} />)
  await expect.poll(() => fetchesOf(other)).toBe(2)
  dispatchEvent(new Event('online'))
  await expect.poll(inputs).toMatchObject({ face: 3 })
})

test('freezes after its time, also with reduced motion, and a new key plays it again', async () => {
  await cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value: 'reduce' }] } as never)
  const [src, onSettled] = [dieFile(), vi.fn()]
  const die = (key: number) => <Rive src={src} stateMachine="Die" freezeAfter={60} playKey={key} onSettled={onSettled} />
  const screen = await render(die(1))
  // Reduced motion turns off the engine's autoplay, but the freeze timer still starts on load. So
  // `onSettled` comes without any `play`.
  await expect.poll(() => onSettled.mock.calls.length).toBe(1)
  expect(play).not.toHaveBeenCalled()
  await screen.rerender(die(2))
  expect(play).toHaveBeenCalledOnce()
  await expect.poll(() => onSettled.mock.calls.length).toBe(2)
  // One pause for each round: after loading, and after the replay with key 2.
  expect(pause).toHaveBeenCalledTimes(2)
})
