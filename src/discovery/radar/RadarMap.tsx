import type { MapLibreEvent } from 'maplibre-gl'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode, getPerfProfile } from '#/core/device/perfMode'
import type { LngLat } from '#/lib/geo'
import { cn } from '#/ui/kit/cn'
import { MapBackdrop } from '../map/MapBackdrop'
import { MapContext, useMap } from '../map/useMap'
import type { Bounds, RadarFocus } from './radarView'
import '../map/map.css'
import './radar.css'

const INSETS = { top: 96, left: 24, right: 24 }
const FITTED_ZOOM = 13.5
/** At a higher zoom, a person's approximate area would fill the screen. */
const MAX_ZOOM = 15
const MIN_PX = 44
const GESTURES = ['dragPan', 'scrollZoom', 'doubleClickZoom', 'boxZoom', 'touchZoomRotate'] as const

interface RadarMapProps {
  center: LngLat
  initialZoom?: number
  focus: RadarFocus | null
  interactive: boolean
  dimmed?: boolean
  /** Height that a panel covers from below, in px. */
  bottomInset?: number
  /** Called after the user has moved the map. */
  onUserMove?: (center: LngLat, zoom: number, bounds: Bounds) => void
  onZoom?: (zoom: number) => void
  children?: ReactNode
}

export function RadarMap({
  center,
  initialZoom = 13,
  focus,
  interactive,
  dimmed = false,
  bottomInset = 0,
  onUserMove,
  onZoom,
  children,
}: RadarMapProps) {
  const projection = getPerfMode() === 'full' ? 'globe' : 'mercator'
  // Always created as interactive, because otherwise it would have no gestures to enable later.
  const { host, map, ready } = useMap({ center: center, zoom: initialZoom, interactive: true, minZoom: 0, maxZoom: MAX_ZOOM, projection })
  const still = usePrefersReducedMotion()

  useEffect(() => {
    if (!map) return
    for (const gesture of GESTURES) map[gesture][interactive ? 'enable' : 'disable']()
    map.touchZoomRotate.disableRotation()
  }, [map, interactive])

  const reportZoom = useEffectEvent(() => onZoom?.(map!.getZoom()))
  const reportMove = useEffectEvent((event: MapLibreEvent) => {
    // Only movements by the user contain a DOM event.
    if (!('originalEvent' in event && event.originalEvent)) return
    const { lng, lat } = map!.getCenter()
    const [[west, south], [east, north]] = map!.getBounds().toArray()
    onUserMove?.([lng, lat], map!.getZoom(), [west, south, east, north])
  })
  useEffect(() => {
    if (!map) return
    const onZoomEnd = () => reportZoom()
    const onMoveEnd = (event: MapLibreEvent) => reportMove(event)
    map.on('zoomend', onZoomEnd)
    map.on('moveend', onMoveEnd)
    return () => {
      map.off('zoomend', onZoomEnd)
      map.off('moveend', onMoveEnd)
    }
  }, [map])

  const moveCamera = useEffectEvent(({ at, zoom, fit }: RadarFocus) => {
    const { clientWidth, clientHeight } = host.current!
    const padding = { ...INSETS, bottom: bottomInset }
    const move = { duration: still ? 0 : getPerfProfile().cameraDurationShort, essential: true }
    const camera =
      fit && Math.min(clientWidth, clientHeight) >= MIN_PX
        ? map!.cameraForBounds([...fit], { padding, maxZoom: FITTED_ZOOM, absolutePadding: true })
        : undefined
    map!.easeTo({ center: [...at], zoom: zoom ?? map!.getZoom(), ...camera, padding, ...move })
  })
  useEffect(() => {
    if (ready && focus) moveCamera(focus)
  }, [ready, focus])

  return (
    <div
      className={cn('city-ground absolute inset-0 isolate overflow-hidden', !interactive && 'pointer-events-none')}
      data-dimmed={dimmed || undefined}
    >
      <div ref={host} className="radar-map size-full" />
      {map && <MapContext value={map}>{children}</MapContext>}
      <MapBackdrop ready={ready} />
    </div>
  )
}
