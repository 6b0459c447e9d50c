import { boundsAround, CELL_SIZE_M, haversineKm, jitterInCell, type LngLat } from '#/lib/geo'
import type { Person } from '#/people/person'
import { type DiscoveryScope, scopeCenter, scopeZoom } from '../deck/discoveryStore'
import type { RadarPin } from './clusterPins'

/** West, south, east, north. */
export type Bounds = readonly [number, number, number, number]

/** A target for the map. Each object moves the map once. */
export interface RadarFocus {
  at: LngLat
  zoom?: number
  fit?: Bounds
}

export interface RadarView {
  /** A different key, from another scope, starts a new view. */
  key: string
  /** The point from which the list is sorted. */
  anchor: LngLat
  /** The visible part of the map after the user last moved it. */
  seen: { center: LngLat; bounds: Bounds | null }
  /** The area of the last search. */
  searched: Bounds | null
  canSearch: boolean
  focus: RadarFocus
  zoom: number
  /** Number of the beam's current rotation; null if it isn't running. */
  sweep: number | null
  selected: { person: Person; from: 'row' | 'map' } | null
  /** The map has already moved to the first results. */
  fitted: boolean
}

const SELECTED_ZOOM = 13
const SEARCH_FROM_KM = 1
const MAX_SWEEPS = 6

export const scopeKeyOf = (scope: DiscoveryScope): string =>
  scope.mode === 'city' ? `city:${scope.cityId}` : scope.mode === 'nearby' ? `near:${scope.at.map((part) => part.toFixed(3))}` : 'country'

export function initialView(scope: DiscoveryScope): RadarView {
  const at = scopeCenter(scope)
  const zoom = scopeZoom(scope)
  return {
    key: scopeKeyOf(scope),
    anchor: at,
    seen: { center: at, bounds: null },
    searched: null,
    canSearch: false,
    focus: { at, zoom },
    zoom,
    sweep: 0,
    selected: null,
    fitted: false,
  }
}

const orderFrom = (anchor: LngLat) => ({ anchor, seen: { center: anchor, bounds: null }, canSearch: false })

export const afterMove = (view: RadarView, center: LngLat, bounds: Bounds): RadarView => ({
  ...view,
  seen: { center, bounds },
  canSearch: haversineKm(view.anchor, center) > SEARCH_FROM_KM,
})

export const searchHere = (view: RadarView): RadarView => ({
  ...view,
  anchor: view.seen.center,
  searched: view.seen.bounds,
  canSearch: false,
  sweep: 0,
})

export const selectPin = (view: RadarView, { person, pinAt }: Pick<RadarPin, 'person' | 'pinAt'>, from: 'row' | 'map'): RadarView => {
  // Set at once, because a map that is still loading reports no zoom.
  const zoom = Math.max(view.zoom, SELECTED_ZOOM)
  return { ...view, zoom, selected: { person, from }, focus: { at: pinAt, zoom } }
}

/** Moves the map so that all places are visible, with a margin in metres, and sorts the list from their middle. */
export function fitPlaces(view: RadarView, places: readonly LngLat[], margin: number): RadarView {
  const fit = boundsAround(places, margin)
  if (!fit) return view
  const at: LngLat = [(fit[0] + fit[2]) / 2, (fit[1] + fit[3]) / 2]
  return { ...view, ...orderFrom(at), focus: { at, fit } }
}

/** Moves the map to the first results, once per scope. */
export const fitFirst = (view: RadarView, pins: readonly RadarPin[]): RadarView => ({
  ...fitPlaces(
    view,
    pins.map(({ at }) => at),
    Math.max(CELL_SIZE_M, ...pins.map(({ edge }) => edge)) / 2,
  ),
  fitted: true,
})

export const recenter = (view: RadarView, at: LngLat): RadarView => ({
  ...view,
  ...orderFrom(at),
  selected: null,
  focus: { at, zoom: SELECTED_ZOOM },
  sweep: 0,
})

/** Starts another rotation of the beam while people are loading, up to a limit. */
export function afterSweep(view: RadarView, searching: boolean): RadarView {
  const next = (view.sweep ?? 0) + 1
  return { ...view, sweep: searching && next < MAX_SWEEPS ? next : null }
}

/** Adds the pins' positions and their distances from the user. */
export const placePins = (people: readonly Person[], from: LngLat): Omit<RadarPin, 'fromAnchor'>[] =>
  people.flatMap((person) => {
    const { at, id, km } = person
    if (!at) return []
    const edge = person.placeM ?? CELL_SIZE_M
    return { person, at, edge, pinAt: jitterInCell(at, id, edge), km: km ?? haversineKm(from, at) }
  })

export const orderPins = (pins: readonly Omit<RadarPin, 'fromAnchor'>[], anchor: LngLat): RadarPin[] =>
  pins.map((pin) => ({ ...pin, fromAnchor: haversineKm(anchor, pin.at) })).sort((a, b) => a.fromAnchor - b.fromAnchor)
