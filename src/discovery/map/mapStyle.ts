/*
 * Builds the whole MapLibre style in one call: the palette supplies the colours, `byZoom` and
 * `classIn` supply the expressions, and `layer` ties each entry to the one vector source. The
 * colours are read from the page at the time of the call and then written into the style as fixed
 * values. After a theme change, the map therefore needs a style from a new call.
 */
import type { ExpressionSpecification, FilterSpecification, LayerSpecification, StyleSpecification } from 'maplibre-gl'
import { mapPalette, rootColor } from './mapPalette'
import { TILES, tileSource } from './tileSource'

/** A value that is interpolated by zoom: `byZoom([12, 0.5], [16, 3])`. */
const byZoom = (...stops: [zoom: number, value: number][]): ExpressionSpecification =>
  ['interpolate', ['linear'], ['zoom'], ...stops.flat()] as unknown as ExpressionSpecification

/**
 * Matches features whose `class` is one of the given names. Without `literal`, the renderer would
 * take the array for an expression and its first name for an operator.
 */
const classIn = (...classes: string[]): FilterSpecification => ['in', ['get', 'class'], ['literal', classes]]

/**
 * Roads arrive in separate pieces, and round ends and corners hide the notches where wide pieces
 * meet.
 */
const ROUND = { 'line-cap': 'round', 'line-join': 'round' } as const

/** The map style, without labels. So the renderer needs no fonts, and does nothing while the map is still. */
export function mapStyle(palette = mapPalette()): StyleSpecification {
  // `rest` is a plain object and the result is cast, so the compiler doesn't notice a misspelt or
  // unsuitable paint property here.
  const layer = (from: string, rest: object) => ({ source: TILES, 'source-layer': from, ...rest }) as LayerSpecification
  /** One building in eleven is lit. */
  const building: ExpressionSpecification = [
    'case',
    ['==', ['%', ['to-number', ['id'], 1], 11], 0],
    rootColor('--kv-map-lit', palette.building),
    palette.building,
  ]
  // Layers are painted in this order, later ones on top. The water glow must come before the water
  // fill, which covers the inner half of the blurred line and leaves the shine along the shore.
  // Roads come last, so buildings don't hide them. Where a layer has a `minzoom`, its opacity
  // starts at 0 there, so it fades in instead of popping up: buildings have 0 at zoom 14, 0.375 at
  // 14.75 and 0.75 from 15.5.
  return {
    version: 8,
    sources: { [TILES]: { type: 'vector', url: tileSource() } },
    layers: [
      { id: 'bg', type: 'background', paint: { 'background-color': palette.bg } },
      layer('landuse', { id: 'land', type: 'fill', paint: { 'fill-color': palette.land, 'fill-opacity': 0.85 } }),
      layer('landcover', {
        id: 'park',
        type: 'fill',
        filter: classIn('wood', 'grass', 'park', 'farmland'),
        paint: { 'fill-color': palette.park, 'fill-opacity': 0.9 },
      }),
      layer('park', { id: 'park-named', type: 'fill', paint: { 'fill-color': palette.park, 'fill-opacity': 0.8 } }),
      layer('water', {
        id: 'water-glow',
        type: 'line',
        filter: ['all', classIn('river', 'ocean'), ['!=', ['get', 'intermittent'], 1]],
        paint: {
          'line-color': palette.waterGlow,
          'line-blur': 14,
          'line-opacity': 0.34,
          'line-width': byZoom([9, 6], [13, 16], [16, 26]),
        },
      }),
      layer('water', { id: 'water', type: 'fill', paint: { 'fill-color': palette.water } }),
      layer('waterway', {
        id: 'waterway-glow',
        type: 'line',
        paint: { 'line-color': palette.waterGlow, 'line-blur': 10, 'line-opacity': 0.3, 'line-width': byZoom([11, 4], [16, 18]) },
      }),
      layer('waterway', {
        id: 'waterway',
        type: 'line',
        paint: { 'line-color': palette.water, 'line-width': byZoom([11, 1], [14, 3], [17, 8]) },
      }),
      layer('building', {
        id: 'building',
        type: 'fill',
        minzoom: 14,
        paint: { 'fill-color': building, 'fill-opacity': byZoom([14, 0], [15.5, 0.75]) },
      }),
      layer('transportation', {
        id: 'road-minor',
        type: 'line',
        minzoom: 12,
        filter: classIn('minor', 'service', 'track', 'path', 'pedestrian'),
        layout: ROUND,
        paint: {
          'line-color': palette.road,
          'line-opacity': byZoom([12, 0], [13.5, 0.9]),
          'line-width': byZoom([12, 0.5], [16, 3], [19, 12]),
        },
      }),
      layer('transportation', {
        id: 'road-secondary',
        type: 'line',
        filter: classIn('secondary', 'tertiary'),
        layout: ROUND,
        paint: { 'line-color': palette.road, 'line-width': byZoom([9, 0.6], [13, 2], [16, 6], [19, 20]) },
      }),
      layer('transportation', {
        id: 'road-main',
        type: 'line',
        filter: classIn('motorway', 'trunk', 'primary', 'motorway_link', 'trunk_link'),
        layout: ROUND,
        paint: { 'line-color': palette.roadMain, 'line-width': byZoom([8, 0.8], [12, 2.4], [16, 8], [19, 26]) },
      }),
    ],
  }
}
