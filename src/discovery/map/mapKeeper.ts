import type { Map as LiveMap, VectorTileSource } from 'maplibre-gl'
import { pauseUntilBack } from '#/core/net/whenBack'
import { whenReturned } from '#/lib/foreground'
import type { LngLat, Tile } from '#/lib/geo'
import { SECOND } from '#/lib/time'
import { rootTheme } from '#/ui/kit/rootTheme'
import { TILES, tileSource } from './tileSource'

export type { LiveMap }

/** At most so many new maps in a row for lost ones. */
export const MAP_REINIT_MAX = 3
/** A map that has lived so long has shown that it can. */
export const MAP_HEALTHY_MS = 30_000
const REINIT_STEP_MS = 400
/** Before tiles that didn't come are asked for again. */
const PAUSE = { first: 2 * SECOND, longest: 60 * SECOND }
/** A smaller box is one that is being folded away. */
const LEAST_PX = 44

export interface MapOptions {
  center: LngLat
  zoom: number
  interactive?: boolean
  minZoom?: number
  maxZoom?: number
  projection?: 'mercator' | 'globe'
  /** It lies behind other things, and needs no more detail than that. */
  background?: boolean
}

interface MapState {
  map: LiveMap | null
  /** Everything in view was drawn once. */
  ready: boolean
}

type Renderer = typeof import('./renderer')

let renderer: Renderer | undefined
/** There once a map is. */
export const loadedRenderer = (): Renderer => renderer!

const NONE: MapState = { map: null, ready: false }
const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

function destroy(map: LiveMap): void {
  try {
    map.remove()
  } catch (error) {
    console.warn('[map] remove failed', messageOf(error))
  }
}

/**
 * Keeps a map alive in an element. Phones take the graphics context away when memory is short or the app is in the background: then a
 * new map takes the lost one's place, but not again and again.
 */
export class MapKeeper {
  readonly #options: MapOptions
  readonly #listeners = new Set<() => void>()
  #state = NONE
  #host: HTMLElement | null = null
  /** Ends with its map: what was begun for an earlier one changes nothing. */
  #life = new AbortController()
  #theme: string | undefined
  #attempts = 0
  /** A new map waits until somebody looks. */
  #deferred = false

  constructor(options: MapOptions) {
    this.#options = options
  }

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  readonly state = () => this.#state

  /** Draws the map in the element until the returned function is called. */
  hold(host: HTMLElement): () => void {
    this.#host = host
    void this.#create()
    let frame = 0
    const sizes = new ResizeObserver(() => {
      frame ||= requestAnimationFrame(() => {
        frame = 0
        this.#resize()
      })
    })
    sizes.observe(host)
    return () => {
      sizes.disconnect()
      cancelAnimationFrame(frame)
      this.#host = null
      this.#dispose()
    }
  }

  /** Somebody looks again: whatever was lost gets a fresh start. */
  watchPage(): () => void {
    return whenReturned(() => {
      if (!(this.#deferred || this.#attempts === MAP_REINIT_MAX)) return
      this.#deferred = false
      this.#attempts = 0
      if (!this.#state.map) void this.#create()
    })
  }

  /** Colours the map as the page is coloured now. */
  restyle(): void {
    const { map } = this.#state
    if (!map || this.#theme === rootTheme()) return
    this.#theme = rootTheme()
    map.setStyle(loadedRenderer().styleFor(this.#options), { diff: true })
  }

  async #create(): Promise<void> {
    this.#dispose()
    const host = this.#host
    if (!host) return
    this.#life = new AbortController()
    const { signal } = this.#life
    try {
      renderer ??= await import('./renderer')
      if (signal.aborted) return
      this.#theme = rootTheme()
      this.#follow(
        renderer.createMap(host, this.#options, () => this.#state.ready),
        signal,
      )
    } catch (error) {
      // No WebGL here, or no way to the renderer's code: what stands in for the map stays.
      host.replaceChildren()
      console.warn('[map]', messageOf(error))
    }
  }

  #follow(map: LiveMap, signal: AbortSignal): void {
    const isWhole = this.#mend(map, signal)
    const look = () => {
      if (!signal.aborted && !this.#state.ready && isWhole()) this.#tell({ map, ready: true })
    }
    map.on('idle', look)
    map.on('load', () => {
      look()
      this.#later(MAP_HEALTHY_MS, signal, () => {
        this.#attempts = 0
      })
    })
    // Before the renderer's own listener, which would wait for the context to come back.
    map.getCanvas().addEventListener('webglcontextlost', (event) => this.#lost(event), { signal, capture: true })
    this.#tell({ map, ready: false })
  }

  /** Asks again for what didn't come, until it does. Gives what tells whether all is there. */
  #mend(map: LiveMap, signal: AbortSignal): () => boolean {
    let pause = PAUSE.first
    let tiles: Tile[] = []
    let isDescribed = true
    const isWhole = () => isDescribed && !tiles.length
    map.on('error', async ({ error, ...event }) => {
      console.warn('[map]', messageOf(error))
      if (!('sourceId' in event) || event.sourceId !== TILES) return
      const asksAlready = !isWhole()
      const tile = 'tile' in event && (event.tile as { tileID: { canonical: Tile } }).tileID.canonical
      if (tile) tiles.push(tile)
      else isDescribed = false
      if (asksAlready) return
      await pauseUntilBack(pause)
      if (signal.aborted) return
      pause = Math.min(PAUSE.longest, 2 * pause)
      const missing = tiles
      tiles = []
      if (isDescribed) return map.refreshTiles(TILES, missing)
      isDescribed = true
      map.getSource<VectorTileSource>(TILES)?.setUrl(tileSource())
    })
    return isWhole
  }

  #lost(event: Event): void {
    event.preventDefault()
    this.#dispose()
    if (this.#attempts === MAP_REINIT_MAX) {
      console.warn(`[map] WebGL context lost — giving up after ${this.#attempts}`)
      return
    }
    this.#attempts++
    if (document.hidden) {
      this.#deferred = true
      console.warn('[map] WebGL context lost — re-init deferred until foreground')
      return
    }
    console.warn(`[map] WebGL context lost — re-init ${this.#attempts}/${MAP_REINIT_MAX}`)
    this.#life = new AbortController()
    this.#later(REINIT_STEP_MS * this.#attempts, this.#life.signal, () => void this.#create())
  }

  #later(ms: number, signal: AbortSignal, run: () => void): void {
    const timer = setTimeout(run, ms)
    signal.addEventListener('abort', () => clearTimeout(timer))
  }

  #dispose(): void {
    this.#life.abort()
    const { map } = this.#state
    if (!map) return
    this.#tell(NONE)
    destroy(map)
  }

  #resize(): void {
    const { map } = this.#state
    if (!map || !this.#host || this.#host.clientWidth < LEAST_PX || this.#host.clientHeight < LEAST_PX) return
    try {
      map.resize()
    } catch {
      // the next change of size tries again
    }
  }

  #tell(state: MapState): void {
    this.#state = state
    for (const changed of this.#listeners) changed()
  }
}
