import { clamp } from '#/lib/clamp'
import type { LngLat } from '#/lib/geo'
import type { Person } from '#/people/person'

export interface RadarPin {
  person: Person
  /** The approximate area in which the person is, and its width in metres. */
  at: LngLat
  edge: number
  /** Position of the pin, which is always the same point within the area. */
  pinAt: LngLat
  /** Distance from the user. */
  km: number
  /** Distance from the centre of the search, by which the list is sorted. */
  fromAnchor: number
}

interface Cluster {
  key: string
  at: LngLat
  people: Person[]
}

export const CLUSTER_BELOW_ZOOM = 12.5
const WORLD_PX = 512
/** 72 px in degrees at zoom 0. */
const CELL_DEGREES = (72 * 360) / WORLD_PX

interface Group {
  key: string
  people: Person[]
  lng: number
  lat: number
}

const middleOf = ({ lng, lat, people }: Group): LngLat => [lng / people.length, lat / people.length]

function onScreen([lng, lat]: LngLat, world: number): [x: number, y: number] {
  const phi = (clamp(lat, -85, 85) * Math.PI) / 180
  return [((lng + 180) / 360) * world, (world / 2) * (1 - Math.log(Math.tan(Math.PI / 4 + phi / 2)) / Math.PI)]
}

/** Size of a marker in px. */
const boxOf = ({ people }: Group) => (people.length > 1 ? [96, 48] : [60, 88]) as [number, number]

function doOverlap(one: Group, other: Group, world: number): boolean {
  const [[x, y], [otherX, otherY]] = [onScreen(middleOf(one), world), onScreen(middleOf(other), world)]
  const [[width, height], [otherWidth, otherHeight]] = [boxOf(one), boxOf(other)]
  return Math.abs(x - otherX) < (width + otherWidth) / 2 && Math.abs(y - otherY) < (height + otherHeight) / 2
}

/**
 * Groups people whose pins would overlap at this zoom. The selected person is never grouped. From a certain zoom on, there are no groups.
 */
export function clusterPins(pins: readonly RadarPin[], zoom: number, selectedId: number | null): Cluster[] {
  if (zoom >= CLUSTER_BELOW_ZOOM) return []
  const scale = 2 ** Math.floor(zoom)
  const cell = CELL_DEGREES / scale
  const groups = new Map<string, Group>()
  for (const { person, pinAt } of pins) {
    if (person.id === selectedId) continue
    const key = `${Math.floor(pinAt[0] / cell)},${Math.floor(pinAt[1] / cell)}`
    const group = groups.get(key) ?? { key, people: [], lng: 0, lat: 0 }
    group.people.push(person)
    group.lng += pinAt[0]
    group.lat += pinAt[1]
    groups.set(key, group)
  }
  const clusters: Group[] = []
  for (const group of [...groups.values()].sort((a, b) => b.people.length - a.people.length)) {
    const host = clusters.find((cluster) => doOverlap(cluster, group, WORLD_PX * scale))
    if (!host) clusters.push(group)
    else {
      host.people.push(...group.people)
      host.lng += group.lng
      host.lat += group.lat
    }
  }
  return clusters.map((group) => ({ key: group.key, at: middleOf(group), people: group.people }))
}
