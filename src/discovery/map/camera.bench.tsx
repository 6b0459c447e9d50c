import { use } from 'react'
import { bench, describe, expect, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { motionValue } from '#/ui/kit/animation/motionValue'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { DeckMap } from './DeckMap'
import type { LiveMap } from './mapKeeper'
import { MapContext } from './useMap'

claimStandIn()
let map: LiveMap | null = null
function Watch() {
  map = use(MapContext)
  return null
}

async function renderMap() {
  await render(
    <div style={{ position: 'relative', width: 390, height: 844 }}>
      <DeckMap me={null} them={null} fallback={[51.66, 32.64]} deckInset={motionValue(180)}>
        <Watch />
      </DeckMap>
    </div>,
  )
  await vi.waitFor(() => expect(map?.loaded()).toBe(true), { timeout: 60_000 })
}

describe('the map behind the cards', () => {
  let step = 0
  // Measures one frame's work on the main thread. At 60 frames per second there are 16.7 ms, and a cheap phone is four times slower.
  bench(
    'one frame of a moving camera',
    () => {
      step++
      map!.jumpTo({ center: [51.66 + Math.sin(step / 40) * 0.004, 32.64] })
      map!.redraw()
    },
    { setup: async () => void (map ?? (await renderMap())) },
  )
})
