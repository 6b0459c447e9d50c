import { type ReactNode, use, useLayoutEffect } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { contentShown } from '#/lib/firstContent'
import type { LngLat } from '#/lib/geo'
import { samplePeople } from '#/people/samplePeople'
import { motionValue } from '#/ui/kit/animation/motionValue'
import { useCoverShell } from '#/ui/navigation/navigation'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { DeckMap } from './DeckMap'
import { FuzzCircle } from './FuzzCircle'
import type { LiveMap } from './mapKeeper'
import { PersonPin } from './PersonPin'
import { MapContext } from './useMap'
import '#/ui/theme.css'

const { script } = claimStandIn()
// The map waits until the cards have shown.
contentShown()
const HERE: LngLat = [51.66, 32.64]
const NEAR: LngLat = [51.665, 32.65]
const FAR: LngLat = [51.7, 32.68]
const [someone] = samplePeople()

/** Timeout in ms. The map renders without a GPU, possibly on a busy machine. */
const TIMEOUT = 90_000

let map: LiveMap | null = null
function Watch() {
  const live = use(MapContext)
  useLayoutEffect(() => {
    map = live
    return () => {
      map = null
    }
  }, [live])
  return null
}
const Cover = () => {
  useCoverShell()
  return null
}
const deckInset = motionValue(0)

const deck = (props: Partial<Parameters<typeof DeckMap>[0]> = {}, more?: ReactNode) => (
  <div style={{ position: 'relative', width: 390, height: 700 }}>
    <DeckMap me={null} them={null} fallback={HERE} deckInset={deckInset} {...props}>
      <Watch />
      {props.children}
    </DeckMap>
    {more}
  </div>
)
const waitUntilRemoved = () => vi.waitFor(() => expect(map === null).toBe(true), { timeout: TIMEOUT, interval: 5 })
const waitForMap = () => vi.waitFor(() => expect(map === null).toBe(false), { timeout: TIMEOUT, interval: 5 })
const waitUntilDrawn = () => vi.waitFor(() => expect(map?.loaded()).toBe(true), { timeout: TIMEOUT })
const waitUntilStill = () => vi.waitFor(() => expect(map!.isMoving()).toBe(false), { timeout: TIMEOUT })
const loseContext = () => {
  const gl = map!.getCanvas().getContext('webgl2')!
  const lost = map
  gl.getExtension('WEBGL_lose_context')!.loseContext()
  return lost
}
const setPageHidden = (hidden: boolean) => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  map = null
  deckInset.jump(0)
  vi.restoreAllMocks()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test('an idle map draws no frames', async () => {
  await render(deck({ children: <FuzzCircle at={HERE} /> }))
  await waitUntilDrawn()
  let frames = 0
  map!.on('render', () => frames++)
  const framesMeanwhile = async () => {
    frames = 0
    await new Promise((resolve) => setTimeout(resolve, 1500))
    return frames
  }
  // The last tiles may still fade in.
  await expect.poll(framesMeanwhile, { timeout: TIMEOUT }).toBe(0)
  map!.triggerRepaint()
  await vi.waitFor(() => expect(frames).toBeGreaterThan(0), { timeout: TIMEOUT })
})

test('a lost map is replaced up to three times in a row, and after that only when the user returns', async () => {
  await render(deck())
  for (let time = 1; time <= 3; time++) {
    await waitForMap()
    const before = performance.now()
    const lost = loseContext()
    await waitUntilRemoved()
    await waitForMap()
    expect(map === lost).toBe(false)
    expect(performance.now() - before).toBeGreaterThanOrEqual(400 * time - 5)
  }
  loseContext()
  await waitUntilRemoved()
  await new Promise((resolve) => setTimeout(resolve, 2000))
  expect(map === null).toBe(true)
  setPageHidden(true)
  expect(map === null).toBe(true)
  setPageHidden(false)
  await waitForMap()
})

test('a map that is lost in the background is replaced when the page is visible again', async () => {
  await render(deck())
  await waitForMap()
  setPageHidden(true)
  loseContext()
  await waitUntilRemoved()
  await new Promise((resolve) => setTimeout(resolve, 700))
  expect(map === null).toBe(true)
  setPageHidden(false)
  await waitForMap()
})

test('a screen that covers the tabs removes the map, and closing it creates a new one', async () => {
  const { rerender } = await render(deck())
  await waitUntilDrawn()
  const first = map
  await rerender(deck({}, <Cover />))
  await vi.waitFor(() => expect(document.querySelector('.maplibregl-canvas')).toBeNull(), { timeout: TIMEOUT })
  await rerender(deck())
  await vi.waitFor(() => expect(map?.loaded()).toBe(true), { timeout: TIMEOUT })
  expect(map === first).toBe(false)
})

test('a theme change recolours the map without replacing it, and redraws the area', async () => {
  await render(deck({ children: <FuzzCircle at={HERE} /> }))
  await waitUntilDrawn()
  const first = map
  const ground = () => map!.getPaintProperty('bg', 'background-color')
  const before = ground()
  const area = () => map!.getLayer('kv-fuzz-sel-ring')
  await vi.waitFor(() => expect(area()).toBeDefined(), { timeout: TIMEOUT })
  document.documentElement.dataset.theme = 'dark'
  await vi.waitFor(() => expect(ground()).not.toBe(before), { timeout: TIMEOUT })
  await vi.waitFor(() => expect(area()).toBeDefined(), { timeout: TIMEOUT })
  expect(map === first).toBe(true)
  delete document.documentElement.dataset.theme
})

test('the camera slides to near people, travels to distant ones, and keeps both people in view', async () => {
  const { rerender } = await render(deck({ them: HERE }))
  await waitUntilDrawn()
  expect(map!.getZoom()).toBeCloseTo(14.2)
  map!.jumpTo({ zoom: 13.5 })
  await rerender(deck({ them: NEAR }))
  await vi.waitFor(() => expect(map!.getCenter().lng).toBeCloseTo(NEAR[0], 4), { timeout: TIMEOUT })
  expect(map!.getZoom()).toBeCloseTo(13.5)
  await rerender(deck({ them: FAR }))
  await vi.waitFor(() => expect(map!.getCenter().lng).toBeCloseTo(FAR[0], 4), { timeout: TIMEOUT })
  expect(map!.getZoom()).toBeCloseTo(14.2)

  await rerender(deck({ them: FAR, me: HERE }))
  await vi.waitFor(() => expect(map!.getZoom()).toBeLessThan(14), { timeout: TIMEOUT })
  await waitUntilStill()
  deckInset.set(100)
  const place = (at: LngLat) => map!.project([...at])
  // Between the header and the cards, in the map's element, which extends 7% (49 px) beyond its box.
  const [top, bottom] = [172 + 49, 49 + 700 - 56 - 100]
  for (const { y } of [place(HERE), place(FAR)]) {
    expect(y).toBeGreaterThanOrEqual(top - 1)
    expect(y).toBeLessThanOrEqual(bottom + 1)
  }
  await rerender(deck({ them: HERE, me: HERE }))
  await waitUntilStill()
  expect(map!.getZoom()).toBeLessThanOrEqual(15.4)
})

test('the camera doesn’t move while the map may not draw', async () => {
  let dragged = false
  const isAnimating = () => dragged
  const { rerender } = await render(deck({ them: HERE, isAnimating, cinematic: true }))
  await waitUntilDrawn()
  dragged = true
  await rerender(deck({ them: FAR, isAnimating, cinematic: true }))
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(map!.getCenter().lng).toBeCloseTo(HERE[0], 4)
  dragged = false
  await vi.waitFor(() => expect(map!.getCenter().lng).toBeCloseTo(FAR[0], 4), { timeout: TIMEOUT })
})

test('a pin is at its place, and is a button only if it can be selected', async () => {
  const onSelect = vi.fn()
  const pins = (
    <>
      <PersonPin person={someone!} at={HERE} onSelect={onSelect} />
      <PersonPin person={someone!} at={NEAR} distance="2 km" />
    </>
  )
  const screen = await render(deck({ children: pins }))
  await waitUntilDrawn()
  const button = screen.getByRole('button')
  await expect.element(button).toBeInTheDocument()
  const box = button.element().getBoundingClientRect()
  const canvas = map!.getCanvas().getBoundingClientRect()
  const place = map!.project([...HERE])
  expect(box.left + box.width / 2 - canvas.left).toBeCloseTo(place.x, -0.5)
  ;(button.element() as HTMLElement).click()
  expect(onSelect).toHaveBeenCalledOnce()
  await expect.element(screen.getByRole('img', { name: /2 km/ })).toBeInTheDocument()
})

test('a map without data stays hidden behind the drawn city, and loads when the network returns', async () => {
  const cover = () => getComputedStyle(document.querySelector('.city-art')!.parentElement!).opacity
  const waitForWarning = () => vi.waitFor(() => expect(console.warn).toHaveBeenCalled(), { timeout: TIMEOUT })
  await script('trouble', { on: 'GET /tiles/:z/:x/:y', status: 503 })
  await script('trouble', { on: 'GET /tiles.json', status: 503 })
  // A place that no other test uses, because the browser caches tiles.
  await render(deck({ fallback: [54.5, 33.5] }))
  await waitForWarning()
  expect(cover()).toBe('1')
  vi.mocked(console.warn).mockClear()
  dispatchEvent(new Event('online'))
  // The map's description has loaded now, but a tile is missing.
  await waitForWarning()
  expect(cover()).toBe('1')
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(cover()).toBe('0'), { timeout: TIMEOUT })
})

test('without WebGL the drawn city stays, and the page works', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  const screen = await render(deck({}, <p>cards</p>))
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledWith('[map]', expect.anything()), { timeout: TIMEOUT })
  expect(map === null).toBe(true)
  expect(document.querySelector('.maplibregl-canvas')).toBeNull()
  await expect.element(screen.getByText('cards')).toBeVisible()
  expect(getComputedStyle(document.querySelector('.city-art')!.parentElement!).opacity).toBe('1')
})
