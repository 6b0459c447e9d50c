/*
 * Places React content on the map through a portal into a div that a MapLibre marker positions.
 * The div is made once and outlives its markers, whereas a marker lasts as long as its map and
 * anchor. The content appears only once the marker has been added. Place, style and classes then
 * change through effects of their own, without a new marker.
 */
import type { Marker, PositionAnchor } from 'maplibre-gl'
import { type ReactNode, use, useEffect, useEffectEvent, useState } from 'react'
import { createPortal } from 'react-dom'
import type { LngLat } from '#/lib/geo'
import { loadedRenderer } from './mapKeeper'
import { MapContext } from './useMap'

interface MapMarkerProps {
  at: LngLat
  /** The part of the marker that is at the place. */
  anchor?: PositionAnchor
  className?: string
  /** Whether it receives touches. */
  interactive?: boolean
  zIndex?: number
  children?: ReactNode
}

/**
 * `classList` throws on empty names and on names with spaces. Without words, it gets no arguments
 * and changes nothing.
 */
const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean)

/** HTML content at a place of the map. */
export function MapMarker({ at, anchor = 'bottom', className = '', interactive = true, zIndex = 2, children }: MapMarkerProps) {
  const map = use(MapContext)
  const [element] = useState(() => document.createElement('div'))
  const [marker, setMarker] = useState<Marker | null>(null)
  const [lng, lat] = at

  // As an effect event, it reads the latest place without making the effect below depend on it, so
  // a move doesn't rebuild the marker.
  const createMarker = useEffectEvent(() => new (loadedRenderer().Marker)({ element, anchor }).setLngLat([lng, lat]))
  // biome-ignore lint/correctness/useExhaustiveDependencies: another anchor needs another marker
  useEffect(() => {
    if (!map) return
    const made = createMarker()
    const stopListening = () => {
      map.off('styledata', addMarker)
      map.off('idle', addMarker)
    }
    function addMarker() {
      try {
        made.addTo(map!)
        stopListening()
        setMarker(made)
      } catch {
        // The style hasn't loaded yet. The next event tries again.
      }
    }
    map.on('styledata', addMarker)
    map.on('idle', addMarker)
    // Comes after the listeners, because a successful first try removes them at once.
    addMarker()
    return () => {
      stopListening()
      made.remove()
      setMarker(null)
    }
  }, [map, anchor])

  useEffect(() => void marker?.setLngLat([lng, lat]), [marker, lng, lat])
  useEffect(() => {
    Object.assign(element.style, { zIndex, pointerEvents: interactive ? 'auto' : 'none' })
  }, [element, zIndex, interactive])
  // Adds and removes only its own words, because MapLibre keeps classes on the same element.
  useEffect(() => {
    const words = wordsOf(className)
    element.classList.add(...words)
    return () => element.classList.remove(...words)
  }, [element, className])

  return marker && createPortal(children, element)
}
