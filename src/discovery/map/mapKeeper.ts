import type { Map as LiveMap, VectorTileSource } from 'maplibre-gl'
import { onReturnOrReconnect, sleepUntilReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { backoff } from '#/lib/backoff'
import type { LngLat, Tile } from '#/lib/geo'
import { rootTheme } from '#/ui/kit/rootTheme'
import { TILES, tileSource } from './tileSource'

export type { LiveMap }

/** How many times in a row a lost map is replaced. */
export const MAP_REINIT_MAX = 3
/** After this time, a map counts as working, and the count starts again. */
export const MAP_HEALTHY_MS = 30_000
const REINIT_STEP_MS = 400
/** A smaller box is being closed, so the map ignores its size. */
const MIN_PX = 44

export interface MapOptions {
  center: LngLat
  zoom: number
  interactive?: boolean
  minZoom?: number
  maxZoom?: number
  projection?: 'mercator' | 'globe'
  /** The map is a background, so it loads less detail. */
  background?: boolean
}

interface MapState {
  map: LiveMap | null
  /** Everything in view has been drawn once. */
  ready: boolean
}

type Renderer = typeof import('./renderer')

let renderer: Renderer | undefined
/** Only available once there is a map. */
export const loadedRenderer = (): Renderer => renderer!

const NONE: MapState = { map: null, ready: false }
const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

function removeMap(map: LiveMap): void {
  try {
    map.remove()
  } catch (error) {
    console.warn('[map] remove failed', messageOf(error))
  }
}

/**
 * Keeps a map alive in an element. Phones may take the WebGL context away when memory is short or the app is in the background. The lost
 * map is then replaced, but not endlessly.
 */
export class MapKeeper {
  readonly #options: MapOptions
  readonly #listeners = new Set<() => void>()
  #state = NONE
  #host: HTMLElement | null = null
  /** Aborted with its map, so that unfinished work for an earlier map changes nothing. */
  #life = new AbortController()
  #theme: string | undefined
  #attempts = 0
  /** The map was lost in the background or couldn't be made, and is made when the network or the user returns. */
  #deferred = false

  constructor(options: MapOptions) {
    this.#options = options
  }

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  readonly state = () => this.#state

  /** Shows the map in the element. Returns a function that removes it. */
  showIn(host: HTMLElement): () => void {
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

  /** When the network or the user returns, a lost map gets a new start. */
  watchPage(): () => void {
    return onReturnOrReconnect(() => {
      if (!(this.#deferred || this.#attempts === MAP_REINIT_MAX)) return
      this.#deferred = false
      this.#attempts = 0
      if (!this.#state.map) void this.#create()
    })
  }

  /** Applies the current theme's colours to the map. */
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
      // WebGL is unavailable, or the renderer's code failed to load. The placeholder stays.
      host.replaceChildren()
      this.#deferred = true
      console.warn('[map]', messageOf(error))
    }
  }

  #follow(map: LiveMap, signal: AbortSignal): void {
    const isFullyLoaded = this.#mend(map, signal)
    const checkReady = () => {
      if (!signal.aborted && !this.#state.ready && isFullyLoaded()) this.#tell({ map, ready: true })
    }
    map.on('idle', checkReady)
    map.on('load', () => {
      checkReady()
      this.#later(MAP_HEALTHY_MS, signal, () => {
        this.#attempts = 0
      })
    })
    // Captured before the renderer's own listener, which would wait for the context to be restored.
    map.getCanvas().addEventListener('webglcontextlost', (event) => this.#lost(event), { signal, capture: true })
    this.#tell({ map, ready: false })
  }

  /** Requests missing tiles again until they load. Returns a function that tells whether everything has loaded. */
  #mend(map: LiveMap, signal: AbortSignal): () => boolean {
    const pauses = backoff()
    let tiles: Tile[] = []
    let isDescribed = true
    const isFullyLoaded = () => isDescribed && !tiles.length
    map.on('error', async ({ error, ...event }) => {
      console.warn('[map]', messageOf(error))
      if (!('sourceId' in event) || event.sourceId !== TILES) return
      const asksAlready = !isFullyLoaded()
      const tile = 'tile' in event && (event.tile as { tileID: { canonical: Tile } }).tileID.canonical
      if (tile) tiles.push(tile)
      else isDescribed = false
      if (asksAlready) return
      await sleepUntilReconnect(pauses.next())
      if (signal.aborted) return
      const missing = tiles
      tiles = []
      if (isDescribed) return map.refreshTiles(TILES, missing)
      isDescribed = true
      map.getSource<VectorTileSource>(TILES)?.setUrl(tileSource())
    })
    return isFullyLoaded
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
    removeMap(map)
  }

  #resize(): void {
    const { map } = this.#state
    if (!map || !this.#host || this.#host.clientWidth < MIN_PX || this.#host.clientHeight < MIN_PX) return
    try {
      map.resize()
    } catch {
      // the next resize tries again
    }
  }

  #tell(state: MapState): void {
    this.#state = state
    for (const changed of this.#listeners) changed()
  }
}
